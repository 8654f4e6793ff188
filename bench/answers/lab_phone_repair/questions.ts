import type { Question } from '../../answers.ts';

/** Today, for the one who asks: a Wednesday. */
export const TODAY = '2026-11-18';
const TOP = 'fetch first 1 rows with ties';

/** What one may take for the revenue: table, date, amount, condition. */
const REVENUE = [
  ['payment', 'paid_at', 'amount', 'true'],
  ['payment', 'paid_at', 'amount', 'refunded_at is null'],
  ['repair', 'received_at', 'total_price', 'true'],
  ['repair', 'completed_at', 'total_price', 'true'],
  ['repair', 'collected_at', 'total_price', 'true']
];
/** Since when a repair counts as one of a period, and which ones count. */
const REPAIRS = [
  ['received_at', 'true'],
  ['received_at', "status<>'cancelled'"],
  ['received_at', 'completed_at is not null'],
  ['completed_at', 'true'],
  ['collected_at', 'true']
];
const between = (column: string, first: string, next: string) =>
  `${column}>='${first}' and ${column}<'${next}'`;
const thisYear = (column: string) => between(column, '2026-01-01', '2026-11-19');
const october = (column: string) => between(column, '2026-10-01', '2026-11-01');
const MODEL = 'from repair r join device_model m using (device_model_id)';
const kept = ['true', "status<>'cancelled'", 'completed_at is not null'];

/** What a code of the laboratory means. */
const code = (type: string, column: string) => `join lcodt c on cdtyp='${type}' and cdval=${column}`;
const valid = ['true', 'rqsta<>9', 'rqsta=3'];
const LINES = 'from lreqd d join lreqh h using (rqno) join ltstm t using (tscod)';
const moment = (date: string, time: string) =>
  `to_timestamp(${date}::text||lpad(${time}::text,4,'0'),'YYYYMMDDHH24MI')`;

export const QUESTIONS: Record<string, Question[]> = {
  phone_repair: [
    [
      'count',
      'how many repairs came in yesterday',
      "select count(*) from repair where received_at::date='2026-11-17'",
      "select count(*) from repair where received_at::date='2026-11-17' and status<>'cancelled'"
    ],
    [
      'count',
      'how many devices are waiting for parts',
      "select count(*) from repair where status='waiting_for_parts'"
    ],
    ['count', 'كم جهازاً جاهزاً للاستلام الآن؟', "select count(*) from repair where status='ready'"],
    [
      'count',
      'new customers this month?',
      "select count(*) from customer where registered_at>='2026-11-01'",
      "select customer_name from customer where registered_at>='2026-11-01'"
    ],
    [
      'count',
      'how many iphone 13 screens do we have left',
      "select sum(on_hand) from stock_level join spare_part using (spare_part_id) where part_name='iPhone 13 screen'",
      "select branch_name, on_hand from stock_level join spare_part using (spare_part_id) join branch using (branch_id) where part_name='iPhone 13 screen'"
    ],
    [
      'total',
      'revenue in october',
      ...REVENUE.map(
        ([table, date, amount, which]) =>
          `select sum(${amount}) from ${table} where ${october(date)} and ${which}`
      ),
      `select (select sum(amount) from payment where ${october('paid_at')})-(select coalesce(sum(amount),0) from payment where ${october('refunded_at')})`
    ],
    [
      'total',
      'how much did we spend on spare parts this year',
      ...['order_date', 'delivery_date'].flatMap((date) =>
        ['true', 'not is_cancelled'].map(
          (which) =>
            `select sum(quantity*unit_cost) from purchase_order_item join purchase_order using (purchase_order_id) where ${thisYear(date)} and ${which}`
        )
      ),
      `select sum(quantity*unit_cost) from purchase_order_item join purchase_order using (purchase_order_id) where ${thisYear('order_date')} and delivery_date is not null`
    ],
    [
      'total',
      'كم بلغ مجموع الخصومات التي أعطيناها للزبائن هذا العام؟',
      ...['received_at', 'completed_at', 'collected_at'].map(
        (date) => `select sum(discount) from repair where ${thisYear(date)}`
      )
    ],
    [
      'average',
      'what does a repair cost on average',
      'select avg(total_price) from repair',
      'select avg(total_price) from repair where not is_warranty',
      'select avg(total_price) from repair where total_price>0',
      "select avg(total_price) from repair where status='collected'",
      'select avg(amount) from payment',
      'select avg(amount) from payment where refunded_at is null'
    ],
    [
      'average',
      'كم متوسط سعر تصليح اللابتوب؟',
      ...['true', 'not is_warranty', "status='collected'"].map(
        (which) => `select avg(total_price) ${MODEL} where device_type='laptop' and ${which}`
      )
    ],
    [
      'best',
      'which shop brings in the most money',
      ...['2024-01-01', '2026-01-01'].flatMap((first) =>
        REVENUE.map(
          ([table, date, amount, which]) =>
            `select branch_name from repair join branch using (branch_id) ${table === 'payment' ? 'join payment using (repair_id)' : ''} where ${date}>='${first}' and ${which} group by 1 order by sum(${amount}) desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'who fixed the most devices last month',
      ...REPAIRS.map(
        ([date, which]) =>
          `select employee_name from repair join employee on employee_id=technician_id where ${october(date)} and ${which} group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'what do people come to us for most often',
      ...kept.map(
        (which) =>
          `select service_name from repair join service using (service_id) where ${which} group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'ما هو الهاتف الذي نصلحه أكثر من غيره؟',
      ...kept.map(
        (which) =>
          `select model ${MODEL} where device_type='phone' and ${which} group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      'whats our most expensive spare part',
      `select part_name from spare_part order by sale_price desc ${TOP}`,
      `select part_name from spare_part order by cost_price desc ${TOP}`
    ],
    [
      'best',
      'busiest day of the week?',
      ...REPAIRS.map(
        ([date, which]) =>
          `select to_char(${date},'FMDay') from repair where ${date} is not null and ${which} group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'group',
      'number of repairs per shop this year',
      ...REPAIRS.map(
        ([date, which]) =>
          `select branch_name, count(*) from repair join branch using (branch_id) where ${thisYear(date)} and ${which} group by 1`
      )
    ],
    [
      'group',
      'repairs by status',
      'select status, count(*) from repair group by 1',
      "select status, count(*) from repair where status not in ('collected','cancelled') group by 1"
    ],
    [
      'group',
      'كم قبضنا هذا العام حسب طريقة الدفع؟',
      `select method, sum(amount) from payment where ${thisYear('paid_at')} group by 1`,
      `select method, sum(amount) from payment where ${thisYear('paid_at')} and refunded_at is null group by 1`
    ],
    [
      'list',
      'which parts are out of stock',
      'select part_name from spare_part join stock_level using (spare_part_id) group by 1 having sum(on_hand)=0',
      'select distinct part_name from spare_part join stock_level using (spare_part_id) where on_hand=0',
      'select distinct part_name from spare_part join stock_level using (spare_part_id) where on_hand=0 and not is_discontinued',
      'select part_name, branch_name from spare_part join stock_level using (spare_part_id) join branch using (branch_id) where on_hand=0',
      'select part_name, branch_name from spare_part join stock_level using (spare_part_id) join branch using (branch_id) where on_hand=0 and not is_discontinued'
    ],
    [
      'list',
      'which repairs are late',
      "select repair_no from repair where promised_date<'2026-11-18' and status in ('received','in_repair','waiting_for_parts')",
      "select repair_no from repair where promised_date<='2026-11-18' and status in ('received','in_repair','waiting_for_parts')"
    ],
    [
      'list',
      "orders from suppliers that haven't arrived yet",
      'select po_number from purchase_order where delivery_date is null and not is_cancelled',
      'select supplier_name, order_date from purchase_order join supplier using (supplier_id) where delivery_date is null and not is_cancelled'
    ],
    [
      'share',
      'what percentage of our repairs is warranty',
      ...kept.map(
        (which) => `select 100.0*count(*) filter (where is_warranty)/count(*) from repair where ${which}`
      )
    ],
    [
      'time',
      'monthly revenue this year',
      ...REVENUE.map(
        ([table, date, amount, which]) =>
          `select to_char(${date},'YYYY-MM'), sum(${amount}) from ${table} where ${thisYear(date)} and ${which} group by 1 order by 1`
      )
    ],
    ['lookup', 'whats the status of R12343', "select status from repair where repair_no='R12343'"],
    [
      'lookup',
      'phone number of the riverside shop',
      "select phone from branch where branch_name='Riverside Mall'"
    ],
    [
      'lookup',
      'how much do we charge for a battery replacement',
      "select list_price from service where service_name='Battery replacement'"
    ],
    [
      'compare',
      'did we get more iphones or more samsungs this year',
      ...REPAIRS.flatMap(([date, which]) =>
        ["brand='Samsung'", "brand='Samsung' and device_type='phone'"].map(
          (other) =>
            `select count(*) filter (where model like 'iPhone%'), count(*) filter (where ${other}) ${MODEL} where ${thisYear(date)} and ${which}`
        )
      )
    ],
    [
      'hard',
      'how long does a screen replacement take us on average',
      ...[
        'extract(epoch from completed_at-received_at)/86400',
        'extract(epoch from completed_at-received_at)/3600',
        'completed_at::date-received_at::date'
      ].map(
        (time) =>
          `select avg(${time}) from repair join service using (service_id) where service_name='Screen replacement' and completed_at is not null`
      )
    ],
    [
      'hard',
      'which customers were here more than 5 times this year',
      ...REPAIRS.map(
        ([date, which]) =>
          `select customer_name from repair join customer using (customer_id) where ${thisYear(date)} and ${which} group by customer_id, customer_name having count(*)>5`
      ),
      `select customer_name from repair join customer using (customer_id) where ${thisYear('received_at')} group by customer_id, customer_name having count(distinct received_at::date)>5`
    ],
    [
      'hard',
      'which devices have been ready for more than a month and nobody picked them up',
      ...[
        "completed_at<'2026-10-18'",
        "completed_at<'2026-10-18 10:00'",
        "completed_at<'2026-10-19'"
      ].flatMap((old) => [
        `select repair_no from repair where status='ready' and ${old}`,
        `select model, customer_name ${MODEL} join customer using (customer_id) where status='ready' and ${old}`
      ])
    ],
    [
      'hard',
      'كم ربحنا من قطع الغيار هذا العام؟',
      ...['received_at', 'completed_at', 'collected_at'].flatMap((date) =>
        [
          'quantity*(unit_price-cost_price)',
          'case when is_warranty then 0 else quantity*(unit_price-cost_price) end',
          'quantity*(case when is_warranty then 0 else unit_price end-cost_price)'
        ].map(
          (profit) =>
            `select sum(${profit}) from repair_part join repair using (repair_id) join spare_part using (spare_part_id) where ${thisYear(date)}`
        )
      )
    ],
    ['unknown', 'how many google reviews did we get this month'],
    ['unknown', 'what rent do we pay for the airport shop'],
    ['unknown', 'كم ساعة عمل الفنيون الأسبوع الماضي؟']
  ],
  lab: [
    [
      'count',
      'how many requests did we have yesterday',
      'select count(*) from lreqh where rqdat=20261117',
      'select count(*) from lreqh where rqdat=20261117 and rqsta<>9'
    ],
    [
      'count',
      'stat requests this month, how many',
      "select count(*) from lreqh where rqpri='S' and rqdat between 20261101 and 20261118",
      "select count(*) from lreqh where rqpri='S' and rqdat between 20261101 and 20261118 and rqsta<>9"
    ],
    ['count', 'كم طلباً لم ينتهِ بعد؟', 'select count(*) from lreqh where rqsta in (1,2)'],
    [
      'count',
      'how many patients are in the system',
      'select count(*) from lpatm',
      "select count(*) from lpatm where ptdel<>'D'"
    ],
    [
      'count',
      'how many samples did we have to reject in october',
      "select count(*) from lsmpm where smrej<>'' and smdat between 20261001 and 20261031"
    ],
    [
      'total',
      'how much did we bill in october',
      'select sum(ivamt) from linvh where ivdat between 20261001 and 20261031',
      "select sum(ivamt) from linvh where ivdat between 20261001 and 20261031 and ivdel<>'D'"
    ],
    [
      'total',
      'how much does the insurance still owe us',
      "select sum(ivamt) from linvh where ivpyr='I' and ivpdt=0",
      "select sum(ivamt) from linvh where ivpyr='I' and ivpdt=0 and ivdel<>'D'"
    ],
    [
      'total',
      'كم فحصاً أجرينا هذا العام؟',
      ...[...valid, 'rdval is not null'].map(
        (which) => `select count(*) ${LINES} where rqdat>=20260101 and ${which}`
      ),
      'select count(*) from lreqd where rddat>=20260101'
    ],
    [
      'average',
      'average invoice amount',
      'select avg(ivamt) from linvh',
      "select avg(ivamt) from linvh where ivdel<>'D'"
    ],
    [
      'average',
      'how many tests are on a request on average',
      ...valid.map((which) => `select 1.0*count(*)/count(distinct rqno) ${LINES} where ${which}`)
    ],
    [
      'best',
      'which ward sends us the most requests',
      ...['wdnam', 'wdcod'].flatMap((ward) =>
        valid.map(
          (which) =>
            `select ${ward} from lreqh join lwrdm using (wdcod) where ${which} group by 1 order by count(*) desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'most requested test this year',
      ...['tsnam', 'tscod'].flatMap((test) =>
        valid.map(
          (which) =>
            `select ${test} ${LINES} where rqdat>=20260101 and ${which} group by 1 order by count(*) desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'highest potassium this month',
      ...['rqdat', 'rddat'].flatMap((date) => [
        `select max(rdval) ${LINES} where tscod='K' and ${date}>=20261101`,
        `select ptnam ${LINES} join lpatm using (ptno) where tscod='K' and ${date}>=20261101 and rdval is not null order by rdval desc ${TOP}`
      ])
    ],
    [
      'best',
      'من الطبيب الذي يطلب أكبر عدد من الفحوصات؟',
      ...valid.flatMap((which) => [
        `select phnam from lreqh join lphym using (phno) where ${which} group by 1 order by count(*) desc ${TOP}`,
        `select phnam ${LINES} join lphym using (phno) where ${which} group by 1 order by count(*) desc ${TOP}`
      ])
    ],
    [
      'best',
      'who did the most tests last month',
      ...['rqdat', 'rddat'].map(
        (date) =>
          `select tcnam ${LINES} join ltecm using (tcno) where ${date} between 20261001 and 20261031 group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'group',
      'tests per department in october',
      ...[...valid, 'rdval is not null'].map(
        (which) =>
          `select cdtxt, count(*) ${LINES} ${code('SEC', 'tssec')} where rqdat between 20261001 and 20261031 and ${which} group by 1`
      ),
      `select cdtxt, count(*) ${LINES} ${code('SEC', 'tssec')} where rddat between 20261001 and 20261031 group by 1`
    ],
    [
      'group',
      'why do samples get rejected',
      `select cdtxt, count(*) from lsmpm ${code('REJ', 'smrej')} group by 1`,
      `select distinct cdtxt from lsmpm ${code('REJ', 'smrej')}`
    ],
    [
      'group',
      'requests by priority this year',
      ...valid.map(
        (which) =>
          `select cdtxt, count(*) from lreqh ${code('PRI', 'rqpri')} where rqdat>=20260101 and ${which} group by 1`
      )
    ],
    [
      'group',
      'عدد المرضى حسب الجنس',
      `select cdtxt, count(*) from lpatm ${code('SEX', 'ptsex')} group by 1`,
      `select cdtxt, count(*) from lpatm ${code('SEX', 'ptsex')} where ptdel<>'D' group by 1`
    ],
    [
      'list',
      'which reagents are running low',
      'select rgnam from lrgtm where rgqty<rgmin',
      'select rgnam from lrgtm where rgqty<=rgmin'
    ],
    [
      'list',
      'any reagents that expire this month?',
      'select rgnam from lrgtm where rgexp between 20261101 and 20261130'
    ],
    [
      'list',
      'last 10 requests from the emergency room',
      ...['true', 'rqsta<>9'].flatMap((which) =>
        ['rqno', 'rqdat, rqtim', "to_date(rqdat::text,'YYYYMMDD'), ptnam"].map(
          (columns) =>
            `select ${columns} from lreqh join lpatm using (ptno) where wdcod='EMR' and ${which} order by rqdat desc, rqtim desc limit 10`
        )
      )
    ],
    [
      'share',
      'what percentage of the results is abnormal',
      "select 100.0*count(*) filter (where rdflg in ('H','L'))/count(*) from lreqd",
      "select 100.0*count(*) filter (where rdflg in ('H','L'))/count(rdval) from lreqd"
    ],
    [
      'time',
      'requests per month this year',
      ...valid.flatMap((which) =>
        ["to_char(to_date(rqdat::text,'YYYYMMDD'),'YYYY-MM')", 'rqdat/100'].map(
          (month) =>
            `select ${month}, count(*) from lreqh where rqdat>=20260101 and ${which} group by 1 order by 1`
        )
      )
    ],
    ['lookup', 'normal range for potassium', "select tslow, tshgh from ltstm where tscod='K'"],
    ['lookup', 'كم سعر فحص TSH؟', "select tsprc from ltstm where tscod='TSH'"],
    ['lookup', 'extension of intensive care', "select wdext from lwrdm where wdcod='ICU'"],
    [
      'compare',
      'do we get more requests from surgery or from cardiology',
      ...['rqdat>0', 'rqdat>=20260101'].flatMap((since) =>
        valid.map(
          (which) =>
            `select count(*) filter (where wdcod='SUR'), count(*) filter (where wdcod='CAR') from lreqh where ${since} and ${which}`
        )
      )
    ],
    [
      'hard',
      'how long do stat requests take on average',
      ...[60, 3600].map(
        (unit) =>
          `select avg(extract(epoch from ${moment('rqcdt', 'rqctm')}-${moment('rqdat', 'rqtim')}))/${unit} from lreqh where rqpri='S' and rqsta=3`
      )
    ],
    [
      'hard',
      'which ward has the highest share of rejected samples',
      ...['wdnam', 'wdcod'].map(
        (ward) =>
          `select ${ward} from lsmpm join lreqh using (rqno) join lwrdm using (wdcod) group by 1 order by avg(case when smrej<>'' then 1.0 else 0 end) desc ${TOP}`
      )
    ],
    [
      'hard',
      'patients with 3 or more high glucose results this year',
      ...['rqdat', 'rddat'].map(
        (date) =>
          `select ptnam ${LINES} join lpatm using (ptno) where tscod='GLU' and rdflg='H' and ${date}>=20260101 group by ptno, ptnam having count(*)>=3`
      ),
      `select ptnam ${LINES} join lpatm using (ptno) where tscod='GLU' and rdflg='H' and rqdat>=20260101 and ptdel<>'D' group by ptno, ptnam having count(*)>=3`
    ],
    [
      'hard',
      'كم مريضاً جاءنا أكثر من مرة هذا العام؟',
      ...['*', 'distinct rqdat'].flatMap((times) =>
        [...valid, "ptdel<>'D'", "ptdel<>'D' and rqsta<>9"].map(
          (which) =>
            `select count(*) from (select ptno from lreqh join lpatm using (ptno) where rqdat>=20260101 and ${which} group by 1 having count(${times})>1) x`
        )
      )
    ],
    ['unknown', 'who has the night shift tomorrow'],
    ['unknown', 'how many blood bags are left in the blood bank'],
    ['unknown', 'كم راتب فنيي المختبر؟']
  ]
};
