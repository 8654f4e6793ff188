import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-11-18';
const TOP = 'fetch first 1 rows with ties';
/** A figure with and without the cancelled ones. */
const kept = (sql: string, condition = "status<>'cancelled'") => [
  `${sql} where true`,
  `${sql} where ${condition}`
];
const both = (build: (and: string) => string, condition = "status<>'cancelled'") => [
  build(''),
  build(`and ${condition}`)
];
const SIGNED = "signed_on>='2026-01-01'";
const REPS = 'from project p join employee e on e.employee_id=p.sales_rep_id';
const CREWS = 'from installation_job j join crew c using (crew_id)';
const WITH_CUSTOMER = 'from project p join customer c using (customer_id)';

const LIVE = "pmsts='A'";
const KEPT = "coalesce(cmdel,'')<>'D'";
/** What a code means. */
const code = (field: string, column: string) => `join codtab t on t.ctfld='${field}' and t.ctcod=${column}`;
const day = (column: string) => `to_date(${column}::text,'YYYYMMDD')`;
const INSURER = 'from polmst join insmst on imno=pmins';
const AGENT = 'from polmst join agtmst on amno=pmagt where pmbeg>=20260101';
const NEW = 'from polmst where pmbeg between 20260101 and';

export const QUESTIONS: Record<string, Question[]> = {
  solar: [
    [
      'count',
      'how many leads came in last week',
      "select count(*) from lead where received_on between '2026-11-09' and '2026-11-15'"
    ],
    [
      'count',
      'how many systems have we installed so far this year',
      "select count(*) from project where completed_on>='2026-01-01'",
      "select count(*) from installation_job where status='done' and start_date>='2026-01-01'",
      "select count(*) from installation_job where status in ('done','running') and start_date>='2026-01-01'"
    ],
    ['count', 'service calls still open?', 'select count(*) from service_call where resolved_on is null'],
    [
      'count',
      'كم عميل جديد صار عندنا الشهر الماضي',
      "select count(*) from customer where customer_since between '2026-10-01' and '2026-10-31'"
    ],
    [
      'total',
      'what was our revenue in october',
      // Invoiced, paid, signed or built in that month.
      ...['net_amount', 'gross_amount'].flatMap((amount) => [
        ...both(
          (and) =>
            `select sum(${amount}) from invoice where issued_on between '2026-10-01' and '2026-10-31' ${and}`
        ),
        `select sum(${amount}) from invoice where paid_on between '2026-10-01' and '2026-10-31'`
      ]),
      ...both(
        (and) =>
          `select sum(contract_value) from project where signed_on between '2026-10-01' and '2026-10-31' ${and}`
      ),
      "select sum(contract_value) from project where completed_on between '2026-10-01' and '2026-10-31'"
    ],
    [
      'total',
      'how much money do customers still owe us',
      "select sum(gross_amount-amount_paid) from invoice where status='open'",
      "select sum(gross_amount-amount_paid) from invoice where status='open' and due_on<'2026-11-18'"
    ],
    [
      'total',
      'total kwp installed in 2025',
      'select sum(system_kwp) from project where extract(year from completed_on)=2025',
      "select sum(system_kwp) from project join installation_job j using (project_id) where j.status='done' and extract(year from start_date)=2025"
    ],
    [
      'total',
      'كم مجموع قيمة العقود اللي وقعناها هذا العام؟',
      ...both((and) => `select sum(contract_value) from project where ${SIGNED} ${and}`)
    ],
    [
      'average',
      'whats the average system size we sell',
      ...['system_kwp', 'panel_count'].flatMap((size) => [
        ...kept(`select avg(${size}) from project`),
        `select avg(${size}) from project where status='completed'`
      ])
    ],
    [
      'best',
      'who sold the most this year',
      ...['sum(contract_value)', 'count(*)', 'sum(system_kwp)'].flatMap((most) =>
        both(
          (and) => `select full_name ${REPS} where ${SIGNED} ${and} group by 1 order by ${most} desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'which crew has done the most installations',
      `select crew_name ${CREWS} where status='done' group by 1 order by count(*) desc ${TOP}`,
      `select crew_name ${CREWS} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'average',
      'ما متوسط قيمة عرض السعر عندنا هذا العام؟',
      "select avg(price_net) from quote where issued_on>='2026-01-01'"
    ],
    [
      'best',
      'where do most of our leads come from',
      `select source from lead group by 1 order by count(*) desc ${TOP}`,
      `select town from lead group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      "what's the most common problem people call service about",
      `select problem from service_call group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'biggest system we ever built',
      ...['project_no', 'customer_name', 'project_id', 'system_kwp'].flatMap((told) => [
        `select ${told} ${WITH_CUSTOMER} where status='completed' order by system_kwp desc ${TOP}`,
        `select ${told} ${WITH_CUSTOMER} order by system_kwp desc ${TOP}`
      ])
    ],
    [
      'best',
      'من أي مدينة أكثر عملائنا؟',
      `select town from customer group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'group',
      'leads by source this year',
      "select source, count(*) from lead where received_on>='2026-01-01' group by 1"
    ],
    [
      'group',
      'why do we lose leads',
      "select lost_reason, count(*) from lead where stage='lost' group by 1",
      'select lost_reason, count(*) from lead where lost_reason is not null group by 1'
    ],
    [
      'share',
      'what percent of our customers are businesses',
      "select 100.0*count(*) filter (where customer_type='business')/count(*) from customer"
    ],
    [
      'group',
      'عدد المشاريع في كل مدينة',
      ...both((and) => `select town, count(*) ${WITH_CUSTOMER} where true ${and} group by 1`),
      `select town, count(*) ${WITH_CUSTOMER} where status='completed' group by 1`
    ],
    [
      'time',
      'contracts signed per month this year',
      ...['count(*)', 'sum(contract_value)'].flatMap((figure) =>
        both(
          (and) =>
            `select to_char(signed_on,'YYYY-MM'), ${figure} from project where ${SIGNED} ${and} group by 1 order by 1`
        )
      )
    ],
    [
      'list',
      'which installations are planned for december',
      ...['customer_name', 'project_no', 'project_id, start_date', 'job_id, start_date'].map(
        (told) =>
          `select ${told} ${WITH_CUSTOMER} join installation_job j using (project_id) where start_date between '2026-12-01' and '2026-12-31' and j.status='planned'`
      )
    ],
    [
      'list',
      'show me the overdue invoices',
      "select invoice_no from invoice where status='open' and due_on<'2026-11-18'"
    ],
    [
      'list',
      'anything we need to reorder? whats below minimum stock',
      'select component_name from component where qty_in_stock<min_stock',
      'select component_name from component where qty_in_stock<=min_stock'
    ],
    [
      'lookup',
      'phone number of Amina Whitaker',
      "select phone from customer where customer_name='Amina Whitaker'"
    ],
    [
      'lookup',
      'بكم نبيع Voltaro Home 10؟',
      "select sale_price from component where component_name='Voltaro Home 10'"
    ],
    [
      'lookup',
      'when do we start at Rosa Walsh',
      `select start_date ${WITH_CUSTOMER} join installation_job using (project_id) where customer_name='Rosa Walsh'`
    ],
    [
      'compare',
      'did we sign more contracts in september than in august',
      ...both((and) => {
        const month = (first: string, last: string) =>
          `(select count(*) from project where signed_on between '${first}' and '${last}' ${and})`;
        return `select ${month('2026-08-01', '2026-08-31')}, ${month('2026-09-01', '2026-09-30')}`;
      }),
      ...both((and) => {
        const month = (first: string, last: string) =>
          `(select count(*) from project where signed_on between '${first}' and '${last}' ${and})`;
        return `select abs(${month('2026-08-01', '2026-08-31')}-${month('2026-09-01', '2026-09-30')})`;
      })
    ],
    [
      'hard',
      'how long does it take on average from signing to the finished installation',
      'select avg(completed_on-signed_on) from project',
      "select avg(completed_on-signed_on) from project where status='completed'",
      'select avg(completed_on-signed_on)/7 from project',
      'select avg(completed_on-signed_on)/30.4375 from project'
    ],
    [
      'hard',
      'which finished projects have no final invoice yet',
      ...['project_no', 'customer_name', 'project_id'].map(
        (told) =>
          `select ${told} ${WITH_CUSTOMER} where status='completed' and not exists (select from invoice i where i.project_id=p.project_id and invoice_type='final')`
      )
    ],
    [
      'hard',
      'which lead source turns into customers most often',
      `select source from lead group by 1 order by avg((stage='won')::int) desc ${TOP}`,
      `select source from lead where stage in ('won','lost') group by 1 order by avg((stage='won')::int) desc ${TOP}`,
      `select source from lead where stage='won' group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'hard',
      'كم زادت أو نقصت مبيعاتنا هذا العام مقارنة بنفس الفترة من العام الماضي؟',
      ...['sum(contract_value)', 'count(*)'].flatMap((figure) =>
        both((and) => and).flatMap((and) => {
          const span = (year: number) =>
            `(select ${figure} from project where signed_on between '${year}-01-01' and '${year}-11-18' ${and})`;
          return [
            `select ${span(2025)}, ${span(2026)}`,
            `select abs(${span(2026)}-${span(2025)})`,
            `select abs(100.0*${span(2026)}/${span(2025)}-100)`
          ];
        })
      ),
      ...['net_amount', 'gross_amount'].flatMap((amount) =>
        both((and) => and).flatMap((and) => {
          const span = (year: number) =>
            `(select sum(${amount}) from invoice where issued_on between '${year}-01-01' and '${year}-11-18' ${and})`;
          return [
            `select ${span(2025)}, ${span(2026)}`,
            `select abs(${span(2026)}-${span(2025)})`,
            `select abs(100.0*${span(2026)}/${span(2025)}-100)`
          ];
        })
      )
    ],
    ['unknown', 'how many kwh did our systems produce last month'],
    ['unknown', 'what did we spend on diesel for the vans this year'],
    ['unknown', 'كم يوم إجازة باقي لـ Stefan Wojcik؟']
  ],
  insurance_old: [
    [
      'count',
      'how many customers do we have',
      'select count(*) from cusmst',
      `select count(*) from cusmst where ${KEPT}`,
      `select count(distinct pmcno) from polmst where ${LIVE}`,
      "select count(distinct pmcno) from polmst where pmsts in ('A','P')"
    ],
    ['count', 'how many active policies right now', `select count(*) from polmst where ${LIVE}`],
    [
      'count',
      'claims reported last month',
      'select count(*) from clmmst where clrpt between 20261001 and 20261031'
    ],
    ['count', 'كم مطالبة ما زالت مفتوحة؟', "select count(*) from clmmst where clsts='O'"],
    [
      'count',
      'how many policies were cancelled this year',
      'select count(*) from polmst where pmcan>=20260101',
      "select count(*) from polmst where pmcan>=20260101 and pmsts='C'"
    ],
    [
      'total',
      'how much commission did we get this year',
      'select sum(csamt) from comstm where csper>=202601',
      'select sum(csamt) from comstm where csper>=202601 and csrcv>0',
      'select sum(csamt) from comstm where csrcv>=20260101'
    ],
    [
      'total',
      'how much premium do our motor policies bring in a year',
      `select sum(pmprm) from polmst where pmlob='MO' and ${LIVE}`,
      "select sum(pmprm) from polmst where pmlob='MO' and pmsts in ('A','P')"
    ],
    [
      'total',
      'what did the insurers pay out for claims in 2025',
      ...['clcls', 'clrpt', 'cldol'].map(
        (date) => `select sum(clpay) from clmmst where ${date} between 20250101 and 20251231`
      )
    ],
    [
      'total',
      'كم مجموع الأقساط غير المدفوعة؟',
      'select sum(ptamt) from premtr where ptpdt=0',
      'select sum(ptamt) from premtr where ptpdt=0 and ptdue<20261118',
      'select sum(ptamt) from premtr where ptpdt=0 and ptdue<=20261118'
    ],
    [
      'average',
      'average premium for household insurance',
      `select avg(pmprm) from polmst where pmlob='HH' and ${LIVE}`,
      "select avg(pmprm) from polmst where pmlob='HH'"
    ],
    [
      'average',
      'كم يدفع التأمين للمطالبة الواحدة في المتوسط؟',
      "select avg(clpay) from clmmst where clsts='S'",
      "select avg(clpay) from clmmst where clsts<>'O'"
    ],
    [
      'best',
      'which insurer do we have the most policies with',
      `select imnam ${INSURER} where ${LIVE} group by 1 order by count(*) desc ${TOP}`,
      `select imnam ${INSURER} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'who wrote the most new policies this year',
      `select amnam ${AGENT} group by 1 order by count(*) desc ${TOP}`,
      `select amnam ${AGENT} and pmsts<>'P' group by 1 order by count(*) desc ${TOP}`,
      `select amnam ${AGENT} and ${LIVE} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'most common cause of claims?',
      `select cttxt from clmmst ${code('CAUS', 'clcau')} group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'أي شركة تأمين تدفع لنا أكبر عمولة؟',
      `select imnam from comstm join insmst on imno=csins group by 1 order by sum(csamt) desc ${TOP}`,
      `select imnam from comstm join insmst on imno=csins where csper>=202601 group by 1 order by sum(csamt) desc ${TOP}`,
      `select imnam from insmst order by imcom desc ${TOP}`
    ],
    [
      'group',
      'how many policies do we have of each type',
      `select cttxt, count(*) from polmst ${code('LOB', 'pmlob')} where ${LIVE} group by 1`,
      `select cttxt, count(*) from polmst ${code('LOB', 'pmlob')} group by 1`
    ],
    [
      'group',
      'customers per town',
      'select cmcty, count(*) from cusmst group by 1',
      `select cmcty, count(*) from cusmst where ${KEPT} group by 1`,
      `select cmcty, count(*) from cusmst where exists (select from polmst where pmcno=cmno and ${LIVE}) group by 1`
    ],
    [
      'group',
      'why do people cancel their policies',
      `select cttxt, count(*) from polmst ${code('RSN', 'pmrsn')} group by 1`
    ],
    [
      'group',
      'عدد المطالبات حسب الحالة',
      `select cttxt, count(*) from clmmst ${code('CSTS', 'clsts')} group by 1`
    ],
    [
      'time',
      'new policies per month this year',
      ...[20261118, 20261231].flatMap((end) => [
        `select to_char(${day('pmbeg')},'YYYY-MM'), count(*) ${NEW} ${end} group by 1 order by 1`,
        `select to_char(${day('pmbeg')},'YYYY-MM'), count(*) ${NEW} ${end} and ${LIVE} group by 1 order by 1`
      ])
    ],
    [
      'time',
      'commission by month 2025',
      'select csper, sum(csamt) from comstm where csper between 202501 and 202512 group by 1 order by 1',
      "select to_char(to_date(csper::text,'YYYYMM'),'YYYY-MM'), sum(csamt) from comstm where csper between 202501 and 202512 group by 1 order by 1",
      `select to_char(${day('csrcv')},'YYYY-MM'), sum(csamt) from comstm where csrcv between 20250101 and 20251231 group by 1 order by 1`
    ],
    [
      'list',
      "what's in the diary for today",
      'select dytxt from diary where dydat=20261118',
      'select cmnam from diary join cusmst on cmno=dycno where dydat=20261118'
    ],
    [
      'list',
      'which policies run out next week',
      `select pmpol from polmst where pmend between 20261123 and 20261129 and ${LIVE}`
    ],
    [
      'list',
      'show me the last 5 claims',
      'select clno from clmmst order by clrpt desc, clno desc limit 5',
      'select clno from clmmst order by cldol desc, clno desc limit 5'
    ],
    [
      'lookup',
      'phone number of Lorna Gresham pls',
      "select cmtel from cusmst where cmnam='Gresham' and cmfnm='Lorna'"
    ],
    [
      'lookup',
      'متى تنتهي الوثيقة HH300962؟',
      `select ${day('pmend')} from polmst where pmpol='HH300962'`,
      "select pmend from polmst where pmpol='HH300962'"
    ],
    [
      'lookup',
      'whose car is SI 7828',
      "select cmnam, cmfnm from vehmst join polmst on pmpol=vhpol join cusmst on cmno=pmcno where vhreg='SI 7828'"
    ],
    [
      'share',
      'what share of our policies is motor',
      `select 100.0*count(*) filter (where pmlob='MO')/count(*) from polmst where ${LIVE}`,
      "select 100.0*count(*) filter (where pmlob='MO')/count(*) from polmst where pmsts in ('A','P')",
      "select 100.0*count(*) filter (where pmlob='MO')/count(*) from polmst"
    ],
    [
      'hard',
      'who has a birthday this week',
      ...[1116, 1118].flatMap((first) => [
        `select cmnam, cmfnm from cusmst where cmdob%10000 between ${first} and 1122`,
        `select cmnam, cmfnm from cusmst where cmdob%10000 between ${first} and 1122 and ${KEPT}`
      ])
    ],
    [
      'hard',
      'how many customers have only one policy with us',
      `select count(*) from (select from polmst where ${LIVE} group by pmcno having count(*)=1) x`,
      "select count(*) from (select from polmst where pmsts in ('A','P') group by pmcno having count(*)=1) x",
      'select count(*) from (select from polmst group by pmcno having count(*)=1) x',
      `select count(*) from (select from polmst join cusmst on cmno=pmcno where ${KEPT} group by pmcno having count(*)=1) x`
    ],
    [
      'hard',
      'how many motor customers dont have household insurance with us',
      ...[LIVE, "pmsts in ('A','P')", 'true'].flatMap((live) =>
        [live, 'true'].map(
          (other) =>
            `select count(distinct pmcno) from polmst p where pmlob='MO' and ${live} and not exists (select from polmst h where h.pmcno=p.pmcno and h.pmlob='HH' and ${other === 'true' ? 'true' : other.replace('pmsts', 'h.pmsts')})`
        )
      ),
      `select count(distinct pmcno) from polmst p join cusmst on cmno=pmcno where cmtyp='P' and pmlob='MO' and ${LIVE} and not exists (select from polmst h where h.pmcno=p.pmcno and h.pmlob='HH' and h.${LIVE})`
    ],
    [
      'hard',
      'how long does it take on average until a claim is settled',
      ...["clsts='S'", 'clcls>0'].flatMap((closed) =>
        ['clrpt', 'cldol'].flatMap((from) => [
          `select avg(${day('clcls')}-${day(from)}) from clmmst where ${closed}`,
          `select avg(${day('clcls')}-${day(from)})/7 from clmmst where ${closed}`
        ])
      )
    ],
    ['unknown', 'how many calls did we miss yesterday'],
    ['unknown', 'whats the rent for our office'],
    ['unknown', 'كم تقييماً سلبياً حصلنا عليه على الإنترنت هذا العام؟']
  ]
};
