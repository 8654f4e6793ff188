import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-10-14';
const TOP = 'fetch first 1 rows with ties';

// The law office.
const between = (column: string, first: string, next: string) =>
  `${column}>='${first}' and ${column}<'${next}'`;
/** Which invoices count: all, those that weren't cancelled, those that went out and stand. */
const VALID = ['true', "i.status<>'cancelled'", "i.status in ('sent','paid')"];
/** Before and after tax. */
const BILLED = ['total_amount', 'net_amount'];
const billed = (reading: (amount: string, valid: string) => string) =>
  VALID.flatMap((valid) => BILLED.map((amount) => reading(amount, valid)));
const BILL =
  'from invoice i join matter m on m.matter_id=i.matter_id join practice_area a on a.practice_area_id=m.practice_area_id join client c on c.client_id=m.client_id';
const PAID = `${BILL} join payment p on p.invoice_id=i.invoice_id`;
const WORK = 'from time_entry t join employee e on e.employee_id=t.employee_id';
const LEAD =
  'from matter m join employee e on e.employee_id=m.lead_lawyer_id join client c on c.client_id=m.client_id';

// The steel trader.
const LINES = 'from ordlin join ordhdr on ohno=olno join itmmas on itno=olitm join cusmas on cuno=ohcus';
const INVOICES = 'from invhdr join cusmas on cuno=ihcus';
/** What a code means. */
const code = (type: string, column: string) => `join codtab on cttyp='${type}' and ctcod=${column}`;
/** A number as a date. */
const day = (column: string) => `to_date(lpad(${column}::text,6,'0'),'YYMMDD')`;
const ORDERED = ['true', "ohsts<>'9'", "ohsts='3'"];
/** What was sold, from the orders' lines: money or weight. */
const sold = (
  reading: (sum: string, kept: string) => string,
  sums = ['sum(olamt)', 'sum(olkg)', 'sum(olkg)/1000']
) => ORDERED.flatMap((kept) => sums.map((sum) => reading(sum, kept)));
/** What was sold, from the invoices: with or without tax and credit notes. */
const invoiced = (reading: (sum: string, kept: string) => string) =>
  ['true', "ihtyp='I'"].flatMap((kept) => ['sum(ihnet)', 'sum(ihtot)'].map((sum) => reading(sum, kept)));

export const QUESTIONS: Record<string, Question[]> = {
  lawfirm: [
    [
      'count',
      'how many open matters do we have right now',
      "select count(*) from matter where status='open'",
      "select count(*) from matter where status<>'closed'"
    ],
    [
      'count',
      'new clients this year?',
      "select count(*) from client where client_since>='2026-01-01'",
      "select count(*) from (select 1 from matter group by client_id having min(opened_on)>='2026-01-01') x",
      "select name from client where client_since>='2026-01-01'"
    ],
    [
      'count',
      'كم قضية ربحنا العام الماضي؟',
      `select count(*) from matter where outcome='won' and ${between('closed_on', '2025-01-01', '2026-01-01')}`
    ],
    [
      'list',
      'what hearings do we have next week',
      `select scheduled_at from hearing where ${between('scheduled_at', '2026-10-19', '2026-10-26')}`,
      `select scheduled_at from hearing where ${between('scheduled_at', '2026-10-19', '2026-10-26')} and status<>'cancelled'`
    ],
    [
      'total',
      'how many hours did nadia do last month',
      `select sum(hours) ${WORK} where name='Nadia Karim' and ${between('work_date', '2026-09-01', '2026-10-01')}`
    ],
    [
      'total',
      'how much did we invoice in september',
      ...billed(
        (amount, valid) =>
          `select sum(${amount}) from invoice i where ${between('issue_date', '2026-09-01', '2026-10-01')} and ${valid}`
      )
    ],
    [
      'total',
      'كم دفع لنا العملاء هذا الشهر؟',
      "select sum(amount) from payment where received_on>='2026-10-01'"
    ],
    [
      'average',
      'average invoice amount',
      ...billed((amount, valid) => `select avg(${amount}) from invoice i where ${valid}`)
    ],
    [
      'average',
      "what's our average hourly rate",
      ...['true', 'end_date is null'].flatMap((kept) => [
        `select avg(hourly_rate) from employee where ${kept}`,
        `select avg(hourly_rate) from employee where position<>'Paralegal' and ${kept}`
      ]),
      ...['true', 'billable'].flatMap((kept) => [
        `select avg(rate) from time_entry where ${kept}`,
        `select sum(hours*rate)/sum(hours) from time_entry where ${kept}`
      ])
    ],
    [
      'best',
      'who billed the most hours this year',
      `select name ${WORK} where billable and work_date>='2026-01-01' group by 1 order by sum(hours) desc ${TOP}`,
      `select name ${WORK} where work_date>='2026-01-01' group by 1 order by sum(hours) desc ${TOP}`,
      `select name ${WORK} where invoice_id is not null and work_date>='2026-01-01' group by 1 order by sum(hours) desc ${TOP}`,
      `select name ${WORK} join invoice i on i.invoice_id=t.invoice_id where issue_date>='2026-01-01' group by 1 order by sum(hours) desc ${TOP}`
    ],
    [
      'best',
      "who's our biggest client",
      ...billed(
        (amount, valid) =>
          `select c.name ${BILL} where ${valid} group by 1 order by sum(${amount}) desc ${TOP}`
      ),
      `select c.name ${PAID} group by 1 order by sum(p.amount) desc ${TOP}`,
      `select c.name from time_entry t join matter m on m.matter_id=t.matter_id join client c on c.client_id=m.client_id group by 1 order by sum(hours) desc ${TOP}`
    ],
    [
      'best',
      'أي محامٍ لديه أكبر عدد من القضايا المفتوحة؟',
      `select e.name ${LEAD} where status='open' group by 1 order by count(*) desc ${TOP}`,
      `select e.name ${LEAD} where status<>'closed' group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'which court are we at most often',
      ...['true', "status='held'", "status<>'cancelled'", "scheduled_at<'2026-10-14 10:00'"].map(
        (kept) =>
          `select name from hearing h join court c on c.court_id=h.court_id where ${kept} group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'group',
      'كم قضية مفتوحة لدينا في كل مجال؟',
      ...["status='open'", "status<>'closed'"].map(
        (kept) =>
          `select title, count(*) from matter m join practice_area a on a.practice_area_id=m.practice_area_id where ${kept} group by 1`
      )
    ],
    [
      'group',
      'revenue per practice area this year',
      ...billed(
        (amount, valid) =>
          `select title, sum(${amount}) ${BILL} where issue_date>='2026-01-01' and ${valid} group by 1`
      ),
      `select title, sum(p.amount) ${PAID} where received_on>='2026-01-01' group by 1`
    ],
    [
      'group',
      'expenses by category this year',
      "select category, sum(amount) from disbursement where paid_on>='2026-01-01' group by 1"
    ],
    [
      'group',
      'hours per person last week',
      `select name, sum(hours) ${WORK} where ${between('work_date', '2026-10-05', '2026-10-12')} group by 1`,
      `select name, sum(hours) ${WORK} where billable and ${between('work_date', '2026-10-05', '2026-10-12')} group by 1`
    ],
    [
      'time',
      'invoices per month this year',
      ...VALID.map(
        (valid) =>
          `select to_char(issue_date,'YYYY-MM'), count(*) from invoice i where issue_date>='2026-01-01' and ${valid} group by 1 order by 1`
      ),
      ...billed(
        (amount, valid) =>
          `select to_char(issue_date,'YYYY-MM'), sum(${amount}) from invoice i where issue_date>='2026-01-01' and ${valid} group by 1 order by 1`
      )
    ],
    [
      'list',
      'which invoices are overdue',
      "select invoice_number from invoice where status='sent' and due_date<'2026-10-14' order by due_date",
      "select invoice_number from invoice where status='sent' and due_date<='2026-10-14' order by due_date"
    ],
    [
      'list',
      'deadlines this week',
      ...['2026-10-12', '2026-10-14', '2026-10-15'].flatMap((first) =>
        ['true', 'completed_on is null'].map(
          (kept) =>
            `select description, due_on from deadline where ${between('due_on', first, '2026-10-19')} and ${kept} order by due_on`
        )
      )
    ],
    [
      'list',
      'ما الجلسات التي لدينا غداً؟',
      `select scheduled_at from hearing where ${between('scheduled_at', '2026-10-15', '2026-10-16')}`,
      `select scheduled_at from hearing where ${between('scheduled_at', '2026-10-15', '2026-10-16')} and status<>'cancelled'`
    ],
    [
      'lookup',
      'phone number of harbourline dental',
      "select phone from client where name='Harbourline Dental'"
    ],
    [
      'lookup',
      "when did we open emily rowntree's case",
      `select opened_on ${LEAD} where c.name='Emily Rowntree'`
    ],
    [
      'lookup',
      "who's handling the Stonebridge Interiors case",
      `select distinct e.name ${LEAD} where c.name='Stonebridge Interiors'`
    ],
    [
      'share',
      'how much of our time is not billable',
      'select 100.0*sum(hours) filter (where not billable)/sum(hours) from time_entry',
      'select sum(hours) from time_entry where not billable'
    ],
    [
      'compare',
      'did we bring in more money in september than in august',
      ...[
        ['received_on', 'sum(amount) from payment'],
        ...billed((amount, valid) => `sum(${amount}) from invoice i where ${valid} and`).map((sum) => [
          'issue_date',
          sum
        ])
      ].flatMap(([date, sum]) => {
        const month = (first: string, next: string) =>
          `(select ${sum.endsWith('and') ? sum : `${sum} where`} ${between(date, first, next)})`;
        const [august, september] = [month('2026-08-01', '2026-09-01'), month('2026-09-01', '2026-10-01')];
        return [`select ${september}, ${august}`, `select abs(${september}-${august})`];
      })
    ],
    [
      'count',
      'how many fixed fee jobs did we take on this year',
      "select count(*) from matter where fee_type='fixed' and opened_on>='2026-01-01'"
    ],
    [
      'list',
      'clients where we have no email',
      'select name from client where email is null',
      'select name from client where email is null and not archived'
    ],
    [
      'hard',
      'how much money is still outstanding after part payments',
      ...["i.status='sent'", "i.status='sent' and due_date<'2026-10-14'", "i.status in ('sent','draft')"].map(
        (kept) =>
          `select sum(total_amount-coalesce((select sum(amount) from payment p where p.invoice_id=i.invoice_id),0)) from invoice i where ${kept}`
      )
    ],
    [
      'hard',
      'how long does it take on average until an invoice is paid',
      'select avg(received_on-issue_date) from payment p join invoice i on i.invoice_id=p.invoice_id',
      "select avg(received_on-issue_date) from payment p join invoice i on i.invoice_id=p.invoice_id where status='paid'",
      "select avg(d-issue_date) from invoice i join (select invoice_id, max(received_on) d from payment group by 1) p on p.invoice_id=i.invoice_id where status='paid'",
      'select avg(d-issue_date) from invoice i join (select invoice_id, max(received_on) d from payment group by 1) p on p.invoice_id=i.invoice_id',
      'select avg(d-issue_date) from invoice i join (select invoice_id, min(received_on) d from payment group by 1) p on p.invoice_id=i.invoice_id'
    ],
    [
      'hard',
      "which clients haven't given us a new case in the last two years",
      ...['true', 'not archived'].flatMap((kept) =>
        [
          'true',
          "client_since<'2024-10-14'",
          'exists (select from matter m where m.client_id=c.client_id)'
        ].map(
          (known) =>
            `select name from client c where not exists (select from matter m where m.client_id=c.client_id and opened_on>='2024-10-14') and ${kept} and ${known}`
        )
      )
    ],
    [
      'hard',
      'ما قيمة ساعات العمل التي لم نصدر بها فواتير بعد؟',
      ...['t.invoice_id is null', "(t.invoice_id is null or i.status='draft')"].flatMap((open) =>
        ['true', "fee_type='hourly'"].map(
          (kept) =>
            `select sum(hours*rate) from time_entry t join matter m on m.matter_id=t.matter_id left join invoice i on i.invoice_id=t.invoice_id where billable and ${open} and ${kept}`
        )
      )
    ],
    ['unknown', 'how many clients found us through google'],
    ['unknown', 'how many holidays does priya have left'],
    ['unknown', 'كم ندفع إيجاراً للمكتب؟']
  ],
  steel: [
    [
      'count',
      'how many customers do we have',
      'select count(*) from cusmas',
      "select count(*) from cusmas where cudel<>'D'"
    ],
    [
      'count',
      'how many orders are still open',
      "select count(*) from ordhdr where ohsts='1'",
      "select count(*) from ordhdr where ohsts in ('1','2')"
    ],
    ['count', 'كم طلبية أُلغيت هذا العام؟', "select count(*) from ordhdr where ohsts='9' and ohdat>=260101"],
    [
      'total',
      'how many tons did we sell last month',
      ...sold(
        (sum, kept) => `select ${sum} ${LINES} where ohdat between 260901 and 260930 and ${kept}`,
        ['sum(olkg)/1000', 'sum(olkg)']
      ),
      ...['sum(olkg)/1000', 'sum(olkg)'].flatMap((sum) => [
        `select ${sum} ${LINES} where ohdlv between 260901 and 260930 and ohsts='3'`,
        `select ${sum} ${LINES} join invhdr on ihord=ohno and ihtyp='I' where ihdat between 260901 and 260930`
      ])
    ],
    [
      'total',
      'turnover september',
      ...invoiced(
        (sum, kept) => `select ${sum} from invhdr where ihdat between 260901 and 260930 and ${kept}`
      ),
      ...sold(
        (sum, kept) => `select ${sum} ${LINES} where ohdat between 260901 and 260930 and ${kept}`,
        ['sum(olamt)']
      )
    ],
    [
      'total',
      'كم طناً لدينا في المخزون؟',
      ...['sum(sbkg)/1000', 'sum(sbkg)'].flatMap((sum) => [
        `select ${sum} from stkbal`,
        `select ${sum} from stkbal join itmmas on itno=sbitm where itdel<>'D'`
      ])
    ],
    [
      'average',
      "what's an order worth on average",
      ...sold((sum, kept) => `select ${sum}/count(distinct ohno) ${LINES} where ${kept}`, ['sum(olamt)']),
      "select avg(ihnet) from invhdr where ihtyp='I'",
      "select avg(ihtot) from invhdr where ihtyp='I'"
    ],
    [
      'best',
      'best customer this year',
      ...['cunam', 'cuno'].flatMap((who) => [
        ...invoiced(
          (sum, kept) =>
            `select ${who} ${INVOICES} where ihdat>=260101 and ${kept} group by 1 order by ${sum} desc ${TOP}`
        ),
        ...sold(
          (sum, kept) =>
            `select ${who} ${LINES} where ohdat>=260101 and ${kept} group by 1 order by ${sum} desc ${TOP}`,
          ['sum(olamt)', 'sum(olkg)', 'count(distinct ohno)']
        )
      ])
    ],
    [
      'best',
      'what do we sell most of',
      ...['itdsc', 'itno', 'cttxt'].flatMap((what) =>
        sold(
          (sum, kept) =>
            `select ${what} ${LINES} ${code('GRP', 'itgrp')} where ${kept} group by 1 order by ${sum} desc ${TOP}`,
          ['sum(olkg)', 'sum(olamt)', 'count(*)']
        )
      )
    ],
    [
      'best',
      'من أكبر مورّد لنا؟',
      ...['sunam', 'suno'].flatMap((who) =>
        ['true', "posts<>'9'", "posts='3'"].flatMap((kept) =>
          ['sum(poamt)', 'sum(pokg)', 'count(*)'].map(
            (sum) =>
              `select ${who} from purord join supmas on suno=posup where ${kept} group by 1 order by ${sum} desc ${TOP}`
          )
        )
      )
    ],
    [
      'best',
      'which warehouse has the most steel',
      `select cttxt from stkbal ${code('WHS', 'sbwhs')} group by 1 order by sum(sbkg) desc ${TOP}`,
      `select sbwhs from stkbal group by 1 order by sum(sbkg) desc ${TOP}`
    ],
    [
      'group',
      'sales by salesman this year',
      ...['ohslm', 'cuslm'].flatMap((salesman) => [
        ...sold(
          (sum, kept) =>
            `select smnam, ${sum} ${LINES} join slsman on smno=${salesman} where ohdat>=260101 and ${kept} group by 1`,
          ['sum(olamt)', 'sum(olkg)', 'sum(olkg)/1000', 'count(distinct ohno)']
        ),
        ...invoiced(
          (sum, kept) =>
            `select smnam, ${sum} ${INVOICES} join ordhdr on ohno=ihord join slsman on smno=${salesman} where ihdat>=260101 and ${kept} group by 1`
        )
      ])
    ],
    [
      'group',
      'customers per region',
      `select cttxt, count(*) from cusmas ${code('RGN', 'curgn')} group by 1`,
      `select cttxt, count(*) from cusmas ${code('RGN', 'curgn')} where cudel<>'D' group by 1`
    ],
    [
      'group',
      'stock by product group',
      ...['sum(sbkg)', 'sum(sbkg)/1000'].flatMap((sum) =>
        ['true', "itdel<>'D'"].map(
          (kept) =>
            `select cttxt, ${sum} from stkbal join itmmas on itno=sbitm ${code('GRP', 'itgrp')} where ${kept} group by 1`
        )
      )
    ],
    [
      'group',
      'المبيعات حسب مجموعة الأصناف هذا العام',
      ...sold(
        (sum, kept) =>
          `select cttxt, ${sum} ${LINES} ${code('GRP', 'itgrp')} where ohdat>=260101 and ${kept} group by 1`
      )
    ],
    [
      'time',
      'sales per month this year',
      ...invoiced(
        (sum, kept) =>
          `select to_char(${day('ihdat')},'YYYY-MM'), ${sum} from invhdr where ihdat>=260101 and ${kept} group by 1 order by 1`
      ),
      ...sold(
        (sum, kept) =>
          `select to_char(${day('ohdat')},'YYYY-MM'), ${sum} ${LINES} where ohdat>=260101 and ${kept} group by 1 order by 1`,
        ['sum(olamt)', 'sum(olkg)', 'sum(olkg)/1000', 'count(distinct ohno)']
      )
    ],
    [
      'list',
      'what stock is below minimum',
      ...['itdsc', 'itno'].flatMap((what) =>
        ['true', "itdel<>'D'"].flatMap((kept) => [
          `select ${what} from stkbal join itmmas on itno=sbitm where sbkg<sbmin and ${kept}`,
          `select distinct ${what} from stkbal join itmmas on itno=sbitm where sbkg<sbmin and ${kept}`
        ])
      )
    ],
    [
      'list',
      'which purchase orders are still to come in',
      "select pono from purord where posts='1' order by poeta",
      "select itdsc, sunam from purord join itmmas on itno=poitm join supmas on suno=posup where posts='1' order by poeta"
    ],
    [
      'list',
      'orders that came in on monday',
      'select ohno from ordhdr where ohdat=261012',
      'select cunam from ordhdr join cusmas on cuno=ohcus where ohdat=261012',
      'select count(*) from ordhdr where ohdat=261012'
    ],
    ['lookup', 'price of rebar 12mm', "select itprc from itmmas where itno='RB12'"],
    [
      'lookup',
      'how much beam 203x133x25 have we got',
      "select sum(sbkg) from stkbal where sbitm='BM203'",
      "select sum(sbkg)/1000 from stkbal where sbitm='BM203'",
      `select cttxt, sbkg from stkbal ${code('WHS', 'sbwhs')} where sbitm='BM203'`,
      "select sbwhs, sbkg from stkbal where sbitm='BM203'"
    ],
    ['lookup', "tariq mehmood's number", "select smtel from slsman where smnam='TARIQ MEHMOOD'"],
    [
      'lookup',
      'ما حد الائتمان للعميل Bradwell Construction؟',
      "select cucrl from cusmas where cunam='BRADWELL CONSTRUCTION AND SON'"
    ],
    [
      'total',
      'how much does durkin construction owe us',
      `select sum(ihtot) ${INVOICES} where cunam='DURKIN CONSTRUCTION' and ihpdt=0`
    ],
    [
      'count',
      'how many invoices are overdue',
      'select count(*) from invhdr where ihpdt=0 and ihdue<261014',
      'select count(*) from invhdr where ihpdt=0 and ihdue<=261014'
    ],
    [
      'total',
      'credit notes this year',
      "select count(*) from invhdr where ihtyp='C' and ihdat>=260101",
      "select abs(sum(ihtot)) from invhdr where ihtyp='C' and ihdat>=260101",
      "select abs(sum(ihnet)) from invhdr where ihtyp='C' and ihdat>=260101",
      "select ihno from invhdr where ihtyp='C' and ihdat>=260101"
    ],
    [
      'compare',
      'did we sell more in q3 than in q2',
      ...[
        ...invoiced((sum, kept) => `${sum} from invhdr where ${kept} and ihdat`),
        ...sold(
          (sum, kept) => `${sum} ${LINES} where ${kept} and ohdat`,
          ['sum(olamt)', 'sum(olkg)', 'sum(olkg)/1000', 'count(distinct ohno)']
        )
      ].flatMap((sum) => {
        const [q2, q3] = [
          `(select ${sum} between 260401 and 260630)`,
          `(select ${sum} between 260701 and 260930)`
        ];
        return [`select ${q3}, ${q2}`, `select abs(${q3}-${q2})`];
      })
    ],
    [
      'share',
      'what share of our sales is stainless',
      ...['true', 'ohdat>=260101'].flatMap((when) =>
        sold(
          (sum, kept) =>
            `select 100.0*${sum} filter (where itgrp='SS')/${sum} ${LINES} where ${when} and ${kept}`,
          ['sum(olamt)', 'sum(olkg)']
        )
      )
    ],
    [
      'hard',
      'which customers are over their credit limit',
      ...['cunam', 'cuno'].flatMap((who) =>
        ['true', "cudel<>'D'"].flatMap((kept) => [
          `select ${who} ${INVOICES} where ihpdt=0 and ${kept} group by cuno, cunam, cucrl having sum(ihtot)>cucrl`,
          `select ${who} from cusmas where ${kept} and cucrl<coalesce((select sum(ihtot) from invhdr where ihcus=cuno and ihpdt=0),0)+coalesce((select sum(olamt) from ordhdr join ordlin on olno=ohno where ohcus=cuno and ohsts in ('1','2')),0)`
        ])
      )
    ],
    [
      'hard',
      'how many days late are our suppliers on average',
      `select avg(${day('porcv')}-${day('poeta')}) from purord where porcv>0`,
      `select avg(greatest(0,${day('porcv')}-${day('poeta')})) from purord where porcv>0`,
      `select avg(${day('porcv')}-${day('poeta')}) from purord where porcv>poeta`
    ],
    [
      'hard',
      'what margin do we make on beams',
      ...ORDERED.flatMap((kept) => [
        `select 100*(1-sum(olkg*itcst/1000)/sum(olamt)) ${LINES} where itgrp='BM' and ${kept}`,
        `select 100*(sum(olamt)/sum(olkg*itcst/1000)-1) ${LINES} where itgrp='BM' and ${kept}`,
        `select sum(olamt-olkg*itcst/1000) ${LINES} where itgrp='BM' and ${kept}`,
        `select avg(olprc-itcst) ${LINES} where itgrp='BM' and ${kept}`
      ]),
      "select avg(itprc-itcst) from itmmas where itgrp='BM'",
      "select 100*avg((itprc-itcst)/itprc) from itmmas where itgrp='BM'",
      "select 100*avg((itprc-itcst)/itcst) from itmmas where itgrp='BM'",
      "select 100*(1-sum(itcst)/sum(itprc)) from itmmas where itgrp='BM'",
      "select itdsc, itprc-itcst from itmmas where itgrp='BM'"
    ],
    [
      'hard',
      'كم عميلاً لم يطلب منا شيئاً منذ ستة أشهر؟',
      ...['true', "cudel<>'D'"].flatMap((kept) =>
        ['true', "ohsts<>'9'"].flatMap((valid) =>
          ['true', 'cuno in (select ohcus from ordhdr)', `${day('cuopn')}<'2026-04-14'`].map(
            (known) =>
              `select count(*) from cusmas where not exists (select from ordhdr where ohcus=cuno and ohdat>=260414 and ${valid}) and ${kept} and ${known}`
          )
        )
      )
    ],
    ['unknown', 'what will rebar cost next month'],
    ['unknown', 'which lorry took the last load to hull'],
    ['unknown', 'كم عاملاً يعمل في المستودع؟']
  ]
};
