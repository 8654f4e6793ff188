import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2025-10-15';

/** A reading for each way to fill the gaps `{}`, with one list for each gap. */
const each = (sql: string, ...gaps: string[][]): string[] =>
  gaps.reduce<string[]>(
    (all, values) => all.flatMap((one) => values.map((value) => one.replace('{}', () => value))),
    [sql]
  );

/** Long lists: an answer may tell all rows, or the first 5. */
const long = (...readings: string[]): string[] => readings.flatMap((sql) => [sql, `${sql} LIMIT 5`]);

/* theatre */

const SALES = `FROM tickets t JOIN bookings b ON b.id = t.booking_id JOIN performances f ON f.id = b.performance_id JOIN productions p ON p.id = f.production_id`;
/** What was given back isn't sold; what is only reserved may count or not. */
const SOLD = [`b.status = 'paid'`, `b.status IN ('paid', 'reserved')`];
/** When a ticket was sold, or for which day. */
const TICKET_DATE = ['b.booked_at', 'f.starts_at'];
/** A booking that came in did come in, even if it was cancelled later. */
const BOOKED = ['true', `status IN ('paid', 'reserved')`, `status = 'paid'`, `status <> 'cancelled'`];

/* tool_library */

const LOANS = `FROM loan l JOIN tool t ON t.tool_id = l.tool_id JOIN member m ON m.member_id = l.member_id`;
/** A cancelled loan never took place. */
const LENT = `l.status <> 'cancelled'`;

/* vineyard */

const LINES = `FROM inv_ln l JOIN inv_hd h ON h.inv_no = l.inv_no JOIN tbl_wn w ON w.wn_cd = l.wn_cd JOIN tbl_cust c ON c.cust_no = h.cust_no`;
/** Cancelled and deleted invoices aren't sales. */
const VALID = `h.st <> 'C' AND h.del_flg <> 'X'`;
const NET = 'l.qty * l.prc * (1 - l.dsc_pct / 100)';
/** What an invoice comes to, with the shipping and without. */
const INVOICES = each(
  `(SELECT h.*, (SELECT sum(${NET}) FROM inv_ln l WHERE l.inv_no = h.inv_no) + {} AS amount FROM inv_hd h WHERE ${VALID}) i`,
  ['0', 'h.shp_amt']
);
/** Deleted customers are none of the best; or they are, for what they bought. */
const CUSTOMERS = ['true', `c.del_flg <> 'X'`];

export const QUESTIONS: Record<string, Question[]> = {
  theatre: [
    [
      'count',
      'how many productions are there this season',
      `SELECT count(*) FROM productions WHERE season_id = 5`
    ],
    [
      'lookup',
      'how many seats does the great hall have?',
      `SELECT seats FROM venues WHERE name = 'Great Hall'`
    ],
    ['count', 'كم عرضا الغي حتى الان؟', `SELECT count(*) FROM performances WHERE status = 'cancelled'`],
    [
      'period',
      'how many bookings did we get last month',
      ...each(
        `SELECT count(*) FROM bookings WHERE booked_at >= '2025-09-01' AND booked_at < '2025-10-01' AND {}`,
        BOOKED
      )
    ],
    [
      'total',
      'total ticket revenue this year please',
      ...each(
        `SELECT sum(t.quantity * t.unit_price) ${SALES} WHERE {} AND extract(year FROM {}) = 2025`,
        SOLD,
        TICKET_DATE
      )
    ],
    [
      'average',
      'whats the average running time of our comedys',
      `SELECT avg(running_minutes) FROM productions WHERE genre = 'comedy'`
    ],
    [
      'best',
      'which show sold the most tickets ever',
      ...each(`SELECT p.title ${SALES} WHERE {} GROUP BY {} ORDER BY sum(t.quantity) DESC LIMIT 1`, SOLD, [
        'p.id',
        'p.title'
      ])
    ],
    [
      'best',
      'top 5 productions by revenue',
      ...each(
        `SELECT p.title ${SALES} WHERE {} GROUP BY {} ORDER BY sum(t.quantity * t.unit_price) DESC LIMIT 5`,
        SOLD,
        ['p.id', 'p.title']
      )
    ],
    [
      'by month',
      'how many bookings came in per month in the last quarter of 2024',
      ...each(
        `SELECT {}, count(*) FROM bookings WHERE booked_at >= '2024-10-01' AND booked_at < '2025-01-01' AND {} GROUP BY 1 ORDER BY 1`,
        [`date_trunc('month', booked_at)::date`, `to_char(booked_at, 'YYYY-MM')`],
        BOOKED
      )
    ],
    [
      'by group',
      'how much money did each genre bring in?',
      ...each(
        `SELECT p.genre, sum(t.quantity * t.unit_price) ${SALES} WHERE {} GROUP BY 1 ORDER BY 2 DESC`,
        SOLD
      )
    ],
    [
      'best',
      'ما هي أطول مسرحية عندنا؟',
      `SELECT title FROM productions ORDER BY running_minutes DESC LIMIT 1`
    ],
    [
      'lookup',
      'من أخرج مسرحية The Salt Road؟',
      `SELECT d.full_name FROM productions p JOIN people d ON d.id = p.director_id WHERE p.title = 'The Salt Road'`
    ],
    [
      'list',
      'who plays in low tide?',
      ...each(
        `SELECT a.full_name FROM castings c JOIN people a ON a.id = c.person_id JOIN productions p ON p.id = c.production_id WHERE p.title = 'Low Tide' AND {} ORDER BY 1`,
        ['true', 'NOT c.understudy']
      )
    ],
    [
      'when',
      'when is the next performance',
      `SELECT min(starts_at) FROM performances WHERE status = 'scheduled' AND starts_at >= '2025-10-15'`
    ],
    [
      'missing',
      'which productions dont have a director yet',
      `SELECT title FROM productions WHERE director_id IS NULL`
    ],
    [
      'missing',
      'how many patrons have never booked anything?',
      ...each(
        `SELECT count(*) FROM patrons p WHERE NOT EXISTS (SELECT FROM bookings b WHERE b.patron_id = p.id AND {})`,
        ['true', ...SOLD]
      )
    ],
    [
      'follow-up',
      ['كم تذكرة بعنا هذا العام؟', 'والعام الماضي؟'],
      ...each(`SELECT sum(t.quantity) ${SALES} WHERE {} AND extract(year FROM {}) = 2024`, SOLD, TICKET_DATE)
    ],
    [
      'follow-up',
      ['how many new patrons did we get this year', 'and last year?'],
      `SELECT count(*) FROM patrons WHERE extract(year FROM created_at) = 2024`
    ],
    [
      'comparison',
      'do people book more on the website or by phone?',
      ...each(
        `SELECT channel, count(*) FROM bookings WHERE channel IN ('website', 'phone') AND {} GROUP BY 1 ORDER BY 2 DESC`,
        BOOKED
      ),
      `SELECT channel FROM bookings WHERE channel IN ('website', 'phone') GROUP BY 1 ORDER BY count(*) DESC LIMIT 1`
    ],
    [
      'count',
      'how many subscribers do we have this season',
      `SELECT count(*) FROM subscriptions WHERE season_id = 5 AND cancelled_on IS NULL`
    ],
    ['count', 'كم اشتراكا تم الغاؤه', `SELECT count(*) FROM subscriptions WHERE cancelled_on IS NOT NULL`],
    [
      'lookup',
      'what does a youth ticket cost now',
      `SELECT current_price FROM price_bands WHERE name = 'Youth'`
    ],
    [
      'lookup',
      'what did a seat in the stalls cost in 2022?',
      `SELECT h.price FROM price_history h JOIN price_bands b ON b.id = h.price_band_id WHERE b.name = 'Stalls' AND h.valid_from <= '2022-12-31' ORDER BY h.valid_from DESC LIMIT 1`
    ],
    [
      'list',
      "list all our children's shows",
      `SELECT title FROM productions WHERE genre = 'children' ORDER BY opening_night`,
      `SELECT DISTINCT title FROM productions WHERE genre = 'children' ORDER BY 1`
    ],
    [
      'list',
      'ما هي القاعات التي يمكن دخولها بدون درج؟',
      `SELECT name FROM venues WHERE step_free ORDER BY id`
    ],
    [
      'best',
      'which 3 customers spent the most on tickets this year',
      ...each(
        `SELECT c.first_name, c.last_name ${SALES} JOIN patrons c ON c.id = b.patron_id WHERE {} AND extract(year FROM {}) = 2025 GROUP BY c.id ORDER BY sum(t.quantity * t.unit_price) DESC LIMIT 3`,
        SOLD,
        TICKET_DATE
      )
    ],
    [
      'filter',
      'how many people from orlebridge get the newsletter',
      `SELECT count(*) FROM patrons WHERE town = 'Orlebridge' AND newsletter`
    ],
    [
      'count',
      'كم ممثلاً يعمل معنا حالياً؟',
      `SELECT count(*) FROM people WHERE profession = 'actor' AND left_on IS NULL`
    ],
    [
      'who',
      'which actor joined us this year?',
      `SELECT full_name FROM people WHERE profession = 'actor' AND joined_on >= '2025-01-01'`
    ],
    [
      'missing',
      'is there an actor who has never been cast?',
      `SELECT full_name FROM people a WHERE profession = 'actor' AND NOT EXISTS (SELECT FROM castings c WHERE c.person_id = a.id)`
    ],
    [
      'best',
      'أي موسم حقق أعلى إيرادات من التذاكر؟',
      ...each(
        `SELECT s.name ${SALES} JOIN seasons s ON s.id = p.season_id WHERE {} GROUP BY s.id ORDER BY sum(t.quantity * t.unit_price) DESC LIMIT 1`,
        SOLD
      )
    ],
    [
      'average',
      'ما متوسط ميزانية المسرحيات الموسيقية؟',
      `SELECT avg(budget) FROM productions WHERE genre = 'musical'`
    ],
    [
      'by group',
      'لو سمحت اعطني ايرادات التذاكر حسب القاعة',
      ...each(
        `SELECT v.name, sum(t.quantity * t.unit_price) ${SALES} JOIN venues v ON v.id = p.venue_id WHERE {} GROUP BY 1 ORDER BY 2 DESC`,
        SOLD
      )
    ],
    [
      'period',
      'كم عرضاً لدينا في ديسمبر القادم؟',
      ...each(
        `SELECT count(*) FROM performances WHERE starts_at >= '2025-12-01' AND starts_at < '2026-01-01' AND {}`,
        ['true', `status <> 'cancelled'`]
      )
    ],
    [
      'period',
      'how many performances have we played since 2023?',
      `SELECT count(*) FROM performances WHERE status = 'played' AND starts_at >= '2023-01-01'`
    ],
    ['unknown', 'how old are our patrons on average'],
    ['unknown', 'how many of the people who booked actually turned up last friday?'],
    ['unknown', 'what did the papers write about low tide'],
    ['unknown', 'كم ربحنا من المقصف في الاستراحة؟'],
    ['unknown', 'كم ندفع للممثلين في الشهر؟']
  ],

  tool_library: [
    ['count', 'how many members do we have', `SELECT count(*) FROM member WHERE left_on IS NULL`],
    ['count', 'how many tools are out on loan right now?', `SELECT count(*) FROM loan WHERE status = 'out'`],
    [
      'follow-up',
      ["what's out at the moment?", 'and which of those are late?'],
      ...long(`SELECT t.name ${LOANS} WHERE l.status = 'out' AND l.due_on < '2025-10-15' ORDER BY l.due_on`)
    ],
    [
      'best',
      'whats the most popular tool',
      ...each(
        `SELECT {} ${LOANS} WHERE ${LENT} GROUP BY 1 ORDER BY {} DESC LIMIT 1`,
        ['t.name', `regexp_replace(t.name, ' no\\. \\d+$', '')`],
        ['count(*)', 'sum(l.days)']
      )
    ],
    [
      'by group',
      'loans per branch please',
      ...each(
        `SELECT b.name, count(*) ${LOANS} JOIN branch b ON b.branch_id = {} WHERE {} GROUP BY 1 ORDER BY 2 DESC`,
        ['t.branch_id', 'm.home_branch_id'],
        [LENT, 'true']
      )
    ],
    [
      'period',
      'how many tools were borrowed last month',
      ...each(
        `SELECT count({}) FROM loan l WHERE ${LENT} AND borrowed_on >= '2025-09-01' AND borrowed_on < '2025-10-01'`,
        ['*', 'DISTINCT tool_id']
      )
    ],
    [
      'total',
      'how much did we earn with loans this year?',
      ...each(
        `SELECT sum(l.days * l.daily_fee) FROM loan l WHERE {} AND extract(year FROM {}) = 2025`,
        [LENT, `l.status = 'returned'`],
        ['l.borrowed_on', 'l.returned_on']
      )
    ],
    [
      'average',
      'how many days does a loan last on average',
      ...each(
        `SELECT avg({}) FROM loan l WHERE {}`,
        ['l.days', 'l.returned_on - l.borrowed_on'],
        [LENT, `l.status = 'returned'`]
      )
    ],
    [
      'best',
      'which tool was the most expensive to buy?',
      `SELECT name FROM tool WHERE purchase_price IS NOT NULL ORDER BY purchase_price DESC LIMIT 1`
    ],
    [
      'missing',
      'are there any tools that nobody has ever borrowed?',
      ...long(
        ...each(
          `SELECT name FROM tool t WHERE NOT EXISTS (SELECT FROM loan l WHERE l.tool_id = t.tool_id AND {}) AND {} ORDER BY 1`,
          ['true', LENT],
          ['true', 't.retired_on IS NULL']
        )
      )
    ],
    [
      'count',
      'how many drills do we have?',
      `SELECT count(*) FROM tool t JOIN category c USING (category_id) WHERE c.name = 'Drills' AND t.retired_on IS NULL`
    ],
    [
      'filter',
      'how many tools are brokn',
      ...each(`SELECT count(*) FROM tool WHERE condition = 'broken' AND {}`, ['true', 'retired_on IS NULL'])
    ],
    [
      'best',
      'who has borrowed something most often?',
      ...each(`SELECT m.name ${LOANS} WHERE {} GROUP BY m.member_id ORDER BY count(*) DESC LIMIT 1`, [
        LENT,
        'true'
      ])
    ],
    [
      'best',
      'who has brought us the most new members?',
      `SELECT r.name FROM member m JOIN member r ON r.member_id = m.referred_by GROUP BY r.member_id ORDER BY count(*) DESC LIMIT 1`
    ],
    [
      'by month',
      'new members by month this year',
      ...long(
        ...each(`SELECT {}, count(*) FROM member WHERE joined_on >= '2025-01-01' GROUP BY 1 ORDER BY 1`, [
          `date_trunc('month', joined_on)::date`,
          `to_char(joined_on, 'YYYY-MM')`
        ])
      )
    ],
    [
      'total',
      'what did we spend on repairs last year',
      ...each(`SELECT sum(parts_cost) FROM repair WHERE extract(year FROM {}) = 2024`, [
        'finished_on',
        'reported_on'
      ])
    ],
    [
      'missing',
      'which tools are still waiting for their repair to be finished?',
      `SELECT t.name FROM repair r JOIN tool t USING (tool_id) WHERE r.finished_on IS NULL ORDER BY r.reported_on`
    ],
    [
      'best',
      'what breaks most often, I mean which fault',
      `SELECT fault FROM repair GROUP BY 1 ORDER BY count(*) DESC LIMIT 1`
    ],
    [
      'when',
      'when is the next workshop?',
      `SELECT min(held_on) FROM workshop WHERE held_on >= '2025-10-15' AND NOT cancelled`
    ],
    [
      'best',
      'which workshop had the most sign-ups',
      `SELECT w.title FROM workshop w JOIN workshop_signup s USING (workshop_id) GROUP BY w.workshop_id ORDER BY count(*) DESC LIMIT 1`,
      `SELECT w.title FROM workshop w JOIN workshop_signup s USING (workshop_id) GROUP BY w.title ORDER BY count(*) DESC LIMIT 1`
    ],
    [
      'period',
      'how much did we get in donations in march?',
      `SELECT sum(amount) FROM payment WHERE kind = 'donation' AND paid_on >= '2025-03-01' AND paid_on < '2025-04-01'`
    ],
    [
      'comparison',
      'did we lend more tools in 2024 or in 2023?',
      `SELECT extract(year FROM borrowed_on)::int, count(*) FROM loan l WHERE ${LENT} AND borrowed_on >= '2023-01-01' AND borrowed_on < '2025-01-01' GROUP BY 1 ORDER BY 1`,
      `SELECT extract(year FROM borrowed_on)::int FROM loan l WHERE ${LENT} AND borrowed_on >= '2023-01-01' AND borrowed_on < '2025-01-01' GROUP BY 1 ORDER BY count(*) DESC LIMIT 1`
    ],
    [
      'count',
      'كم عضواً جديداً انضم إلينا هذا العام؟',
      `SELECT count(*) FROM member WHERE joined_on >= '2025-01-01'`
    ],
    [
      'who',
      'من الذي تأخر في إرجاع الأدوات ولم يعدها بعد؟',
      ...long(
        ...each(
          `SELECT m.name ${LOANS} WHERE l.status IN ({}) AND l.due_on < '2025-10-15' ORDER BY l.due_on`,
          [`'out'`, `'out', 'lost'`]
        )
      )
    ],
    [
      'total',
      'كم أنفقنا على شراء الأدوات في 2024؟',
      `SELECT sum(purchase_price) FROM tool WHERE extract(year FROM acquired_on) = 2024`
    ],
    [
      'average',
      'ما متوسط الأجرة اليومية للمناشير؟',
      ...each(
        `SELECT avg(daily_fee) FROM tool t JOIN category c USING (category_id) WHERE c.name = 'Saws' AND {}`,
        ['true', 't.retired_on IS NULL']
      )
    ],
    [
      'list',
      'من هم المتطوعون النشطون في فرع Mill Lane؟',
      `SELECT v.name FROM volunteer v JOIN branch b USING (branch_id) WHERE b.name = 'Mill Lane' AND v.active ORDER BY v.volunteer_id`
    ],
    [
      'count',
      'كم أداة حصلنا عليها كتبرع؟',
      ...each(`SELECT count(*) FROM tool WHERE donated AND {}`, ['true', 'retired_on IS NULL'])
    ],
    [
      'by month',
      'عدد الاعارات حسب الشهر في 2025 من فضلك',
      ...long(
        ...each(
          `SELECT {}, count(*) FROM loan l WHERE {} AND borrowed_on >= '2025-01-01' GROUP BY 1 ORDER BY 1`,
          [`date_trunc('month', borrowed_on)::date`, `to_char(borrowed_on, 'YYYY-MM')`],
          [LENT, 'true']
        )
      )
    ],
    [
      'period',
      'كم جمعنا من غرامات التأخير الشهر الماضي؟',
      `SELECT sum(amount) FROM payment WHERE kind = 'late fee' AND paid_on >= '2025-09-01' AND paid_on < '2025-10-01'`
    ],
    [
      'follow-up',
      ['كم إعارة كانت في أغسطس؟', 'وفي يوليو؟'],
      ...each(
        `SELECT count(*) FROM loan l WHERE {} AND borrowed_on >= '2025-07-01' AND borrowed_on < '2025-08-01'`,
        [LENT, 'true']
      )
    ],
    [
      'missing',
      'كم عضواً لم يستعر شيئاً قط؟',
      ...each(
        `SELECT count(*) FROM member m WHERE NOT EXISTS (SELECT FROM loan l WHERE l.member_id = m.member_id AND {}) AND {}`,
        ['true', LENT],
        ['true', 'm.left_on IS NULL']
      )
    ],
    ['unknown', 'how heavy is the scaffold tower'],
    ['unknown', 'how many of our members are over 65?'],
    ['unknown', 'what rent do we pay for the mill lane branch?'],
    ['unknown', 'how happy are members with the carpet cleaner'],
    ['unknown', 'كم ساعة عمل المتطوعون هذا الشهر؟']
  ],

  vineyard: [
    ['count', 'how many customers do we have?', `SELECT count(*) FROM tbl_cust WHERE del_flg <> 'X'`],
    [
      'follow-up',
      ['how many customers do we have?', 'and how many of them are restaurants?'],
      `SELECT count(*) FROM tbl_cust WHERE del_flg <> 'X' AND cust_typ = 'RS'`
    ],
    [
      'total',
      'what was our turnover last year',
      ...INVOICES.map((i) => `SELECT sum(amount) FROM ${i} WHERE inv_dt / 10000 = 2024`)
    ],
    [
      'best',
      'which wine sells best?',
      ...each(
        `SELECT w.dsc ${LINES} WHERE ${VALID} GROUP BY {} ORDER BY sum({}) DESC LIMIT 1`,
        ['w.wn_cd', 'w.dsc'],
        ['l.qty', NET]
      )
    ],
    [
      'total',
      'how many bottles of founders sparkling are left',
      `SELECT sum(s.btl) FROM stk s JOIN tbl_wn w USING (wn_cd) WHERE w.dsc = 'Founders Sparkling'`
    ],
    [
      'missing',
      'how many invoices havent been paid yet?',
      `SELECT count(*) FROM inv_hd h WHERE ${VALID} AND pd_dt = 0`
    ],
    [
      'total',
      'how much money do customers still owe us',
      ...INVOICES.map((i) => `SELECT sum(amount) FROM ${i} WHERE pd_dt = 0`)
    ],
    [
      'filter',
      'how many invoices are overdue',
      `SELECT count(*) FROM inv_hd h WHERE ${VALID} AND pd_dt = 0 AND due_dt < 20251015`
    ],
    [
      'best',
      'our 5 best customers this year by turnover',
      ...INVOICES.flatMap((i) =>
        each(
          `SELECT c.cust_nm FROM ${i} JOIN tbl_cust c USING (cust_no) WHERE i.inv_dt / 10000 = 2025 AND {} GROUP BY c.cust_no ORDER BY sum(i.amount) DESC LIMIT 5`,
          CUSTOMERS
        )
      )
    ],
    [
      'by month',
      'turnover per month this year',
      ...long(
        ...INVOICES.flatMap((i) =>
          each(`SELECT {}, sum(amount) FROM ${i} WHERE inv_dt / 10000 = 2025 GROUP BY 1 ORDER BY 1`, [
            `date_trunc('month', to_date(inv_dt::text, 'YYYYMMDD'))::date`,
            `to_char(to_date(inv_dt::text, 'YYYYMMDD'), 'YYYY-MM')`,
            'inv_dt / 100'
          ])
        )
      )
    ],
    ['total', 'how many hectares do we farm altogether', `SELECT sum(ha) FROM plt`],
    [
      'by group',
      'kilos harvested per year',
      ...long(`SELECT right(hrv_dt, 4), sum(kg) FROM hrv GROUP BY 1 ORDER BY 1`)
    ],
    ['list', 'which tanks are empty?', `SELECT tnk_no FROM tnk WHERE lvl_l = 0 ORDER BY 1`],
    [
      'list',
      'which organic wines can people buy from us',
      `SELECT dsc FROM tbl_wn WHERE org = 'Y' AND act = 'Y' ORDER BY 1`
    ],
    [
      'average',
      'average list price of our white wines',
      `SELECT avg(lst_prc) FROM tbl_wn WHERE col_cd = 'W' AND act = 'Y'`
    ],
    [
      'best',
      'which is our most expensive wine',
      `SELECT dsc FROM tbl_wn WHERE act = 'Y' ORDER BY lst_prc DESC LIMIT 1`
    ],
    [
      'best',
      'which sales rep brought in the most this year?',
      ...INVOICES.map(
        (i) =>
          `SELECT r.rep_nm FROM ${i} JOIN tbl_cust c USING (cust_no) JOIN tbl_rep r USING (rep_no) WHERE i.inv_dt / 10000 = 2025 GROUP BY r.rep_no ORDER BY sum(i.amount) DESC LIMIT 1`
      )
    ],
    ['who', 'which reps dont work for us any more', `SELECT rep_nm FROM tbl_rep WHERE end_dt <> 0`],
    [
      'missing',
      'how many customers never bought anything?',
      ...each(
        `SELECT count(*) FROM tbl_cust c WHERE NOT EXISTS (SELECT FROM inv_hd h WHERE h.cust_no = c.cust_no AND {}) AND {}`,
        ['true', VALID],
        CUSTOMERS
      )
    ],
    ['filter', 'how many harvests had hail damage', `SELECT count(*) FROM hrv WHERE rmk = 'hail damage'`],
    [
      'comparison',
      'do we sell more red or more white?',
      ...each(
        `SELECT {}, sum({}) ${LINES} JOIN tbl_cd d ON d.cd_typ = 'COL' AND d.cd = w.col_cd WHERE ${VALID} AND w.col_cd IN ('R', 'W') GROUP BY 1 ORDER BY 2 DESC`,
        ['d.txt', 'w.col_cd'],
        ['l.qty', NET]
      ),
      `SELECT d.txt ${LINES} JOIN tbl_cd d ON d.cd_typ = 'COL' AND d.cd = w.col_cd WHERE ${VALID} AND w.col_cd IN ('R', 'W') GROUP BY 1 ORDER BY sum(l.qty) DESC LIMIT 1`
    ],
    [
      'total',
      'كم كيلوغراماً من العنب قطفنا هذا العام؟',
      `SELECT sum(kg) FROM hrv WHERE right(hrv_dt, 4) = '2025'`
    ],
    ['best', 'ما هو أقدم كرم عندنا؟', `SELECT plt_nm FROM plt ORDER BY pln_yr LIMIT 1`],
    ['total', 'كم لتراً من النبيذ في الخزانات الآن؟', `SELECT sum(lvl_l) FROM tnk`],
    [
      'filter',
      'كم زبوناً لدينا في الخارج؟',
      `SELECT count(*) FROM tbl_cust WHERE del_flg <> 'X' AND rgn_cd = 'A'`
    ],
    ['average', 'ما متوسط قيمة الفاتورة؟', ...INVOICES.map((i) => `SELECT avg(amount) FROM ${i}`)],
    [
      'best',
      'من هم أفضل ثلاثة زبائن في 2024 من حيث قيمة المشتريات؟',
      ...INVOICES.flatMap((i) =>
        each(
          `SELECT c.cust_nm FROM ${i} JOIN tbl_cust c USING (cust_no) WHERE i.inv_dt / 10000 = 2024 AND {} GROUP BY c.cust_no ORDER BY sum(i.amount) DESC LIMIT 3`,
          CUSTOMERS
        )
      )
    ],
    [
      'when',
      'متى تم تنظيف الخزان رقم 5 آخر مرة؟',
      `SELECT to_date(cln_dt::text, 'YYYYMMDD') FROM tnk WHERE tnk_no = 5`,
      `SELECT cln_dt FROM tnk WHERE tnk_no = 5`
    ],
    [
      'filter',
      'كم زجاجة نبيذ أحمر بعنا في 2024؟',
      `SELECT sum(l.qty) ${LINES} WHERE ${VALID} AND w.col_cd = 'R' AND h.inv_dt / 10000 = 2024`
    ],
    [
      'follow-up',
      ['كم فاتورة أصدرنا هذا العام؟', 'والعام الماضي؟'],
      ...each(`SELECT count(*) FROM inv_hd h WHERE inv_dt / 10000 = 2024 AND {}`, [VALID, `h.del_flg <> 'X'`])
    ],
    [
      'best',
      'أي كرم أعطى أكبر محصول هذا العام؟',
      ...each(
        `SELECT p.plt_nm FROM hrv JOIN plt p USING (plt_no) WHERE right(hrv_dt, 4) = '2025' GROUP BY p.plt_no ORDER BY {} DESC LIMIT 1`,
        ['sum(kg)', 'sum(kg) / p.ha']
      )
    ],
    [
      'period',
      'كم زبوناً جديداً كسبنا منذ 2023؟',
      ...each(`SELECT count(*) FROM tbl_cust c WHERE crt_dt >= 20230101 AND {}`, CUSTOMERS)
    ],
    ['unknown', 'how much alcohol is in the mistwood'],
    ['unknown', 'how much did it rain in august?'],
    ['unknown', 'what do we pay the pickers per hour'],
    ['unknown', 'كم زائراً جاء إلى جلسات التذوق الشهر الماضي؟']
  ]
};
