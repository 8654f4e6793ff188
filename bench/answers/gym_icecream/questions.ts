import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-07-15';
const TOP = 'fetch first 1 rows with ties';

/** The same reading with each of these conditions. */
const each = (conditions: string[], reading: (kept: string) => string): string[] => conditions.map(reading);

// The maker of ice cream.
const VOIDED = ['', 'and not voided'];
const CANCELLED = ['', "and status<>'cancelled'"];
const REJECTED = ['', 'and not rejected'];
const LINES = 'from order_line l join flavour f using (flavour_id) join customer_order o using (order_id)';
const ORDERS = 'from customer_order o join customer c using (customer_id)';
const SALES = 'from sale s join parlour p using (parlour_id)';
const ITEMS = 'from sale_item i join sale s using (sale_id) join menu_item m using (item_id)';

// The studios.
const NAME = '"firstName", "lastName"';
/** Members of any time, and those with a membership now. */
const CURRENT = [
  '',
  `and m."id" in (select "memberId" from "Membership" where "status"='ACTIVE')`,
  `and m."id" in (select "memberId" from "Membership" where "status"<>'ENDED')`
];
const CLASSES = 'from "ClassSession" s join "Course" c on c."id"=s."courseId"';
const BOOKINGS = `from "Booking" b join "ClassSession" s on s."id"=b."classSessionId" join "Course" c on c."id"=s."courseId"`;
const TRAININGS = 'from "PersonalTraining" t join "Employee" e on e."id"=t."trainerId"';

export const QUESTIONS: Record<string, Question[]> = {
  icecream: [
    [
      'count',
      'how many parlours do we have',
      'select count(*) from parlour where closed is null',
      'select count(*) from parlour'
    ],
    [
      'count',
      'how many orders came in yesterday',
      ...each(
        CANCELLED,
        (kept) => `select count(*) from customer_order where order_date='2026-07-14' ${kept}`
      )
    ],
    [
      'count',
      'كم عميلاً جديداً انضم إلينا هذا العام؟',
      "select count(*) from customer where customer_since>='2026-01-01'",
      "select count(*) from customer where customer_since>='2026-01-01' and not inactive"
    ],
    [
      'count',
      'how many vegan flavours do we make',
      'select count(*) from flavour where vegan and discontinued is null',
      'select count(*) from flavour where vegan'
    ],
    [
      'total',
      'how much did the parlours take in june',
      ...each(
        VOIDED,
        (kept) => `select sum(total) from sale where sold_at>='2026-06-01' and sold_at<'2026-07-01' ${kept}`
      )
    ],
    [
      'total',
      'litres of vanilla produced this year',
      ...each(
        REJECTED,
        (kept) =>
          `select sum(litres) from batch join flavour using (flavour_id) where flavour_name='Vanilla' and produced>='2026-01-01' ${kept}`
      )
    ],
    [
      'total',
      'كم لتراً من الآيس كريم أنتجنا الشهر الماضي؟',
      ...each(
        REJECTED,
        (kept) => `select sum(litres) from batch where produced between '2026-06-01' and '2026-06-30' ${kept}`
      )
    ],
    [
      'total',
      'how much do customers still owe us?',
      'select sum(amount) from invoice where paid_date is null',
      "select sum(amount) from invoice where paid_date is null and due_date<'2026-07-15'"
    ],
    [
      'average',
      "what's an average wholesale order worth",
      ...each(CANCELLED, (kept) => `select avg(net_total) from customer_order where true ${kept}`),
      ...each(CANCELLED, (kept) => `select avg(net_total+vat) from customer_order where true ${kept}`)
    ],
    [
      'average',
      'average sale at the harbour parlour',
      ...each(VOIDED, (kept) => `select avg(total) ${SALES} where parlour_name='Harbour' ${kept}`)
    ],
    [
      'best',
      'best selling flavour?',
      ...['true', "order_date>='2026-01-01'", 'discontinued is null'].flatMap((when) =>
        ['sum(litres)', 'count(*)', 'sum(litres*l.price_per_litre)'].flatMap((size) =>
          each(
            CANCELLED,
            (kept) =>
              `select flavour_name ${LINES} where ${when} ${kept} group by 1 order by ${size} desc ${TOP}`
          )
        )
      )
    ],
    [
      'best',
      'which parlour made the most money last month',
      ...each(
        VOIDED,
        (kept) =>
          `select parlour_name ${SALES} where sold_at>='2026-06-01' and sold_at<'2026-07-01' ${kept} group by 1 order by sum(total) desc ${TOP}`
      )
    ],
    [
      'best',
      'who is our biggest customer',
      ...['true', "order_date>='2026-01-01'", "order_date>='2025-07-15'"].flatMap((when) =>
        ['sum(net_total)', 'count(*)'].flatMap((size) =>
          each(
            CANCELLED,
            (kept) => `select company ${ORDERS} where ${when} ${kept} group by 1 order by ${size} desc ${TOP}`
          )
        )
      ),
      ...each(
        CANCELLED,
        (kept) =>
          `select company ${ORDERS} join order_line l using (order_id) where true ${kept} group by 1 order by sum(litres) desc ${TOP}`
      )
    ],
    [
      'best',
      'ما أكثر صنف مبيعاً في المحلات هذا الصيف؟',
      ...["sold_at>='2026-06-01'", "sold_at>='2026-06-21'"].flatMap((when) =>
        ['sum(quantity)', 'count(*)', 'sum(amount)'].flatMap((size) =>
          each(
            VOIDED,
            (kept) =>
              `select item_name ${ITEMS} where ${when} ${kept} group by 1 order by ${size} desc ${TOP}`
          )
        )
      )
    ],
    [
      'group',
      'takings per parlour this year',
      ...each(
        VOIDED,
        (kept) => `select parlour_name, sum(total) ${SALES} where sold_at>='2026-01-01' ${kept} group by 1`
      )
    ],
    [
      'group',
      'how many customers of each type do we have',
      'select customer_type, count(*) from customer group by 1',
      'select customer_type, count(*) from customer where not inactive group by 1'
    ],
    [
      'group',
      'parlour sales month by month this year',
      ...['sum(total)', 'count(*)'].flatMap((size) =>
        each(
          VOIDED,
          (kept) =>
            `select to_char(sold_at,'YYYY-MM'), ${size} from sale where sold_at>='2026-01-01' ${kept} group by 1 order by 1`
        )
      )
    ],
    [
      'group',
      'كم موظفاً يعمل في كل محل؟',
      'select parlour_name, count(*) from employee join parlour using (parlour_id) where finished is null group by 1'
    ],
    [
      'list',
      'which ingredients are running low',
      'select ingredient_name from ingredient where in_stock<minimum_stock',
      'select ingredient_name from ingredient where in_stock<=minimum_stock'
    ],
    [
      'list',
      'show me the overdue invoices',
      "select invoice_no from invoice where paid_date is null and due_date<'2026-07-15'",
      "select invoice_no from invoice where paid_date is null and due_date<='2026-07-15'",
      `select company, amount ${ORDERS} join invoice i using (order_id) where paid_date is null and due_date<'2026-07-15'`
    ],
    [
      'list',
      'who gets a delivery tomorrow',
      ...each(CANCELLED, (kept) => `select company ${ORDERS} where delivery_date='2026-07-16' ${kept}`)
    ],
    ['lookup', 'phone number of hotel bellevue', "select phone from customer where company='Hotel Bellevue'"],
    ['lookup', 'how much is a banana split', "select price from menu_item where item_name='Banana Split'"],
    [
      'time',
      'when did we last make pistachio',
      ...each(
        REJECTED,
        (kept) =>
          `select max(produced) from batch join flavour using (flavour_id) where flavour_name='Pistachio' ${kept}`
      )
    ],
    ['time', 'متى افتتحنا محل Riverside؟', "select opened from parlour where parlour_name='Riverside'"],
    [
      'share',
      'what percentage of parlour sales is paid by card',
      ...['count(*)', 'sum(total)'].flatMap((size) =>
        each(
          VOIDED,
          (kept) => `select 100.0*${size} filter (where payment='card')/${size} from sale where true ${kept}`
        )
      )
    ],
    [
      'compare',
      'did the parlours sell more in june than in may',
      ...['sum(total)', 'count(*)'].flatMap((size) =>
        VOIDED.flatMap((kept) => {
          const [may, june] = [5, 6].map(
            (month) =>
              `(select ${size} from sale where sold_at>='2026-0${month}-01' and sold_at<'2026-0${month + 1}-01' ${kept})`
          );
          return [`select ${may}, ${june}`, `select abs(${june}-${may})`];
        })
      )
    ],
    [
      'total',
      ['how many litres of mango sorbet did we sell in june', 'and lemon?'],
      ...['order_date', 'delivery_date'].flatMap((date) =>
        each(
          CANCELLED,
          (kept) =>
            `select sum(litres) ${LINES} where flavour_name='Lemon Sorbet' and ${date} between '2026-06-01' and '2026-06-30' ${kept}`
        )
      )
    ],
    [
      'hard',
      'which customers bought from us last year but not this year',
      ...['', 'and not inactive'].flatMap((who) =>
        each(CANCELLED, (kept) => {
          const ordered = (when: string) =>
            `exists (select from customer_order o where o.customer_id=c.customer_id and ${when} ${kept})`;
          return `select company from customer c where ${ordered("order_date between '2025-01-01' and '2025-12-31'")} and not ${ordered("order_date>='2026-01-01'")} ${who}`;
        })
      )
    ],
    [
      'hard',
      'how long do customers take to pay on average',
      'select avg(paid_date-invoice_date) from invoice'
    ],
    [
      'hard',
      'is wholesale up or down on the same time last year',
      ...[
        'sum(net_total)',
        'sum(net_total+vat)',
        'sum((select sum(litres) from order_line l where l.order_id=o.order_id))',
        'count(*)'
      ].flatMap((size) =>
        CANCELLED.flatMap((kept) =>
          ['01-01', '07-01'].flatMap((first) =>
            ['07-14', '07-15'].flatMap((until) => {
              const [last, now] = [2025, 2026].map(
                (year) =>
                  `(select ${size} from customer_order o where order_date between '${year}-${first}' and '${year}-${until}' ${kept})`
              );
              return [`select ${last}, ${now}`, `select abs(100.0*(${now}-${last})/${last})`];
            })
          )
        )
      )
    ],
    [
      'hard',
      'ما نسبة الفواتير التي دُفعت متأخرة في 2025؟',
      ...['invoice_date', 'due_date', 'paid_date'].flatMap((date) => {
        const bills = `from invoice where extract(year from ${date})=2025`;
        return [
          `select 100.0*count(*) filter (where paid_date>due_date)/count(*) ${bills}`,
          `select 100.0*count(*) filter (where paid_date>due_date)/count(paid_date) ${bills}`,
          `select 100.0*count(*) filter (where paid_date>due_date or paid_date is null)/count(*) ${bills}`
        ];
      })
    ],
    ['unknown', 'how many sick days did the staff take this year'],
    ['unknown', 'what rent do we pay for the station parlour'],
    ['unknown', 'كم بلغت فاتورة الكهرباء الشهر الماضي؟']
  ],
  gym: [
    [
      'count',
      'how many active members do we have',
      `select count(distinct "memberId") from "Membership" where "status"='ACTIVE'`,
      `select count(distinct "memberId") from "Membership" where "status"<>'ENDED'`,
      `select count(distinct "memberId") from "Membership" where "status"='ACTIVE' and "startDate"<='2026-07-15'`,
      `select count(distinct "memberId") from "Membership" where "startDate"<='2026-07-15' and ("endDate" is null or "endDate">='2026-07-15')`
    ],
    [
      'count',
      'new members this month?',
      `select count(*) from "Member" where "createdAt">='2026-07-01'`,
      `select count(*) from "Membership" where "startDate">='2026-07-01'`,
      `select count(*) from "Membership" where "startDate" between '2026-07-01' and '2026-07-15'`
    ],
    [
      'count',
      'how many people cancelled their membership in june',
      `select count(*) from "Membership" where "canceledAt">='2026-06-01' and "canceledAt"<'2026-07-01'`,
      `select count(*) from "Membership" where "endDate" between '2026-06-01' and '2026-06-30'`
    ],
    [
      'count',
      'كم زيارة سجّلنا أمس؟',
      `select count(*) from "CheckIn" where "checkedInAt">='2026-07-14' and "checkedInAt"<'2026-07-15'`
    ],
    [
      'count',
      'how many are booked in for zumba tonight',
      `select count(*) ${BOOKINGS} where "title"='Zumba' and "startsAt"::date='2026-07-15' and b."status"='BOOKED'`
    ],
    [
      'total',
      ['how much did we collect in membership fees in may', 'and in june?'],
      ...[`='PAID'`, ` in ('PAID','REFUNDED')`].flatMap((status) =>
        ['paidAt', 'dueDate'].map(
          (date) =>
            `select sum("amount") from "Payment" where "status"${status} and "${date}">='2026-06-01' and "${date}"<'2026-07-01'`
        )
      )
    ],
    [
      'total',
      'كم بلغت إيرادات التدريب الشخصي هذا العام؟',
      `select sum("price") from "PersonalTraining" where "startsAt">='2026-01-01' and "status"='done'`,
      `select sum("price") from "PersonalTraining" where "startsAt">='2026-01-01' and "status"<>'canceled'`
    ],
    [
      'total',
      'how much money are we still waiting for from members',
      `select sum("amount") from "Payment" where "status" in ('PENDING','FAILED')`,
      `select sum("amount") from "Payment" where "status"='PENDING'`,
      `select sum("amount") from "Payment" where "paidAt" is null and "dueDate"<'2026-07-15'`
    ],
    [
      'average',
      'average age of our members',
      ...[
        `extract(year from age(date '2026-07-15',"birthDate"))`,
        `(date '2026-07-15'-"birthDate")/365.25`,
        `(date '2026-07-15'-"birthDate")/365.0`,
        `2026-extract(year from "birthDate")`
      ].flatMap((age) => each(CURRENT, (kept) => `select avg(${age}) from "Member" m where true ${kept}`))
    ],
    [
      'average',
      'how many visits a day did we have on average in june',
      `select count(*)/30.0 from "CheckIn" where "checkedInAt">='2026-06-01' and "checkedInAt"<'2026-07-01'`
    ],
    [
      'best',
      'which studio is the busiest',
      ...['2025-01-01', '2026-01-01', '2026-06-15', '2026-07-01'].map(
        (since) =>
          `select "name" from "CheckIn" v join "Studio" s on s."id"=v."studioId" where "checkedInAt">='${since}' group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'whats our most popular class',
      ...['true', `b."status"<>'CANCELED'`, `b."status"='ATTENDED'`].flatMap((kept) =>
        ['count(*)', '1.0*count(*)/count(distinct s."id")'].map(
          (size) => `select "title" ${BOOKINGS} where ${kept} group by 1 order by ${size} desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'which trainer did the most personal training this year',
      ...[`"status"='done'`, `"status"<>'canceled'`, 'true'].flatMap((kept) =>
        ['count(*)', 'sum("price")'].map(
          (size) =>
            `select ${NAME} ${TRAININGS} where "startsAt">='2026-01-01' and ${kept} group by e."id" order by ${size} desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'من أكثر عضو زارنا هذا العام؟',
      `select ${NAME} from "CheckIn" v join "Member" m on m."id"=v."memberId" where "checkedInAt">='2026-01-01' group by m."id" order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'what time of day do most people come in',
      `select extract(hour from "checkedInAt") from "CheckIn" group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'members per studio',
      ...each(
        CURRENT,
        (kept) =>
          `select "name", count(*) from "Member" m join "Studio" s on s."id"=m."homeStudioId" where true ${kept} group by 1`
      )
    ],
    [
      'group',
      'how many people are on each plan',
      ...[`"status"='ACTIVE'`, `"status"<>'ENDED'`].flatMap((kept) =>
        ['*', 'distinct "memberId"'].map(
          (who) =>
            `select "name", count(${who}) from "Membership" m join "Plan" p on p."id"=m."planId" where ${kept} group by 1`
        )
      )
    ],
    [
      'group',
      'sign ups by month this year',
      `select to_char("createdAt",'YYYY-MM'), count(*) from "Member" where "createdAt">='2026-01-01' group by 1 order by 1`,
      `select to_char("startDate",'YYYY-MM'), count(*) from "Membership" where "startDate">='2026-01-01' group by 1 order by 1`
    ],
    [
      'group',
      'كم حصة قدّم كل مدرب في يونيو؟',
      ...['', 'and not "isCanceled"'].map(
        (kept) =>
          `select ${NAME}, count(*) from "ClassSession" s join "Employee" e on e."id"=s."trainerId" where "startsAt">='2026-06-01' and "startsAt"<'2026-07-01' ${kept} group by e."id"`
      )
    ],
    [
      'list',
      'which machines are broken',
      `select e."name", s."name" from "Equipment" e join "Studio" s on s."id"=e."studioId" where "condition"='broken'`,
      `select "name" from "Equipment" where "condition"='broken'`
    ],
    [
      'list',
      'what classes are on tomorrow',
      `select "title" ${CLASSES} where "startsAt"::date='2026-07-16'`,
      `select "title" ${CLASSES} where "startsAt"::date='2026-07-16' and not "isCanceled"`
    ],
    [
      'list',
      'whose payment failed this month',
      `select ${NAME} from "Payment" p join "Membership" ms on ms."id"=p."membershipId" join "Member" m on m."id"=ms."memberId" where p."status"='FAILED' and "dueDate">='2026-07-01'`
    ],
    [
      'list',
      'ما الحصص التي أُلغيت هذا الشهر؟',
      `select "title", "startsAt" ${CLASSES} where "isCanceled" and "startsAt">='2026-07-01' and "startsAt"<'2026-08-01'`,
      `select "title", "startsAt" ${CLASSES} where "isCanceled" and "startsAt">='2026-07-01' and "startsAt"<'2026-07-15 10:00'`
    ],
    [
      'lookup',
      'email of sophie ahmed',
      `select "email" from "Member" where "firstName"='Sophie' and "lastName"='Ahmed'`
    ],
    ['lookup', 'what does premium cost a month', `select "monthlyFee" from "Plan" where "name"='Premium'`],
    [
      'time',
      'since when does Mei Chen work here',
      `select "hiredOn" from "Employee" where "firstName"='Mei' and "lastName"='Chen'`
    ],
    [
      'share',
      'what percentage of our members are women',
      ...['count(*)', 'count("gender")'].flatMap((whole) =>
        each(
          CURRENT,
          (kept) =>
            `select 100.0*count(*) filter (where "gender"='female')/${whole} from "Member" m where true ${kept}`
        )
      )
    ],
    [
      'compare',
      'did we have more visits this june than last june',
      ...(() => {
        const [last, now] = [2025, 2026].map(
          (year) =>
            `(select count(*) from "CheckIn" where "checkedInAt">='${year}-06-01' and "checkedInAt"<'${year}-07-01')`
        );
        return [`select ${last}, ${now}`, `select abs(${now}-${last})`];
      })()
    ],
    [
      'hard',
      "how many members are still paying but haven't been in for 2 months",
      ...[
        `"status"='ACTIVE'`,
        `"status"='ACTIVE' and "startDate"<'2026-05-15'`,
        ...['2026-06-01', '2026-06-15', '2026-07-01'].map(
          (since) =>
            `exists (select from "Payment" p where p."membershipId"=s."id" and p."status"='PAID' and "paidAt">='${since}')`
        )
      ].flatMap((paying) =>
        ['', 'and exists (select from "CheckIn" v where v."memberId"=m."id")'].map(
          (kept) =>
            `select count(*) from "Member" m where exists (select from "Membership" s where s."memberId"=m."id" and ${paying}) and not exists (select from "CheckIn" v where v."memberId"=m."id" and "checkedInAt">='2026-05-15') ${kept}`
        )
      )
    ],
    [
      'hard',
      'how full are our classes on average',
      ...[
        [`b."status"<>'CANCELED'`, '2099-01-01'],
        [`b."status"<>'CANCELED'`, '2026-07-15 10:00'],
        [`b."status"='ATTENDED'`, '2026-07-15 10:00']
      ].flatMap(([kept, until]) => {
        const classes = `from (select "capacity" c, (select count(*) from "Booking" b where b."classSessionId"=s."id" and ${kept}) n from "ClassSession" s where not "isCanceled" and "startsAt"<'${until}') x`;
        return [
          `select 100.0*avg(1.0*n/c) ${classes}`,
          `select 100.0*sum(n)/sum(c) ${classes}`,
          `select avg(n) ${classes}`
        ];
      })
    ],
    [
      'hard',
      'how long do people stay with us before they quit',
      ...[`"status"='ENDED'`, '"endDate" is not null'].flatMap((kept) =>
        ['"endDate"', '"canceledAt"::date'].flatMap((end) =>
          ['1', '30', '30.4375', '365.25'].map(
            (days) => `select avg(${end}-"startDate")/${days} from "Membership" where ${kept}`
          )
        )
      )
    ],
    [
      'hard',
      'كم عضواً تركنا ثم عاد إلينا؟',
      'select count(distinct a."memberId") from "Membership" a join "Membership" b on b."memberId"=a."memberId" and b."startDate">a."endDate"'
    ],
    ['unknown', 'how much did we spend on advertising last month'],
    ['unknown', 'how many towels did we lose this year'],
    ['unknown', 'كم شكوى وصلتنا من الأعضاء هذا الشهر؟']
  ]
};
