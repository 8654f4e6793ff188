import type { Question } from '../../answers.ts';

/** Today, for the one who asks. */
export const TODAY = '2026-03-11';
const TOP = 'fetch first 1 rows with ties';
/** From one day up to another, without the latter. */
const during = (column: string, from: string, to: string) => `${column}>='${from}' and ${column}<'${to}'`;
const SALE =
  'from "DailySale" s join "Product" p on p.id=s."productId" join "Branch" b on b.id=s."branchId" where';
const WASTE = 'from "Waste" w join "Product" p on p.id=w."productId" where';
const ORDER = 'from "SupplierOrder" o join "Supplier" s on s.id=o."supplierId" where';
const sold = (from: string, to: string) => during('"saleDate"', from, to);
const STAYS = `("leftOn" is null or "leftOn">'2026-03-11')`;
const MONTH = (column: string) => `to_char(${column},'YYYY-MM')`;
/** The month of a date that is a number. */
const YM = (column: string) => `to_char(to_date(${column}::text,'YYYYMMDD'),'YYYY-MM')`;
const TRT = "from dt_trt t join dt_trc c using (tc_cd) join dt_stf f using (sf_cd) where tr_del='N'";
const LAST_YEAR = (column: string) => `${column} between 20250101 and 20251231`;
export const QUESTIONS: Record<string, Question[]> = {
  bakery: [
    ['count', 'how many people work for us right now', `select count(*) from "Employee" where ${STAYS}`],
    [
      'total',
      'what did we take yesterday',
      `select sum(revenue) from "DailySale" where "saleDate"='2026-03-10'`
    ],
    [
      'total',
      'takings for riverside last month',
      `select sum(revenue) ${SALE} b.name='Riverside' and ${sold('2026-02-01', '2026-03-01')}`
    ],
    [
      'total',
      'how many croissants did we sell in february?',
      `select sum(quantity) ${SALE} p.name like '%Croissant' and ${sold('2026-02-01', '2026-03-01')}`,
      `select p.name, sum(quantity) ${SALE} p.name like '%Croissant' and ${sold('2026-02-01', '2026-03-01')} group by 1`
    ],
    [
      'total',
      'how much did waste cost us last quarter',
      `select sum(cost) from "Waste" where ${during('"wastedOn"', '2025-10-01', '2026-01-01')}`
    ],
    ['total', 'بكم بعنا اليوم؟', `select sum(revenue) from "DailySale" where "saleDate"='2026-03-11'`],
    [
      'average',
      'average hourly wage of our bakers',
      `select avg("hourlyWage") from "Employee" where role='Baker' and ${STAYS}`,
      `select avg("hourlyWage") from "Employee" where role='Baker'`,
      `select avg("hourlyWage") from "Employee" where role in ('Baker','Pastry chef') and ${STAYS}`
    ],
    [
      'average',
      'كم متوسط قيمة طلبيات الموردين هذه السنة؟',
      `select avg("totalCost") from "SupplierOrder" where "orderedOn">='2026-01-01'`,
      `select avg("totalCost") from "SupplierOrder" where "orderedOn">='2026-01-01' and status<>'cancelled'`,
      `select avg("totalCost") from "SupplierOrder" where "orderedOn">='2026-01-01' and status='delivered'`,
      `select s.name, avg("totalCost") ${ORDER} "orderedOn">='2026-01-01' group by 1`,
      `select s.name, avg("totalCost") ${ORDER} "orderedOn">='2026-01-01' and status<>'cancelled' group by 1`
    ],
    [
      'best',
      "what's our best seller this year",
      `select p.name ${SALE} ${sold('2026-01-01', '2027-01-01')} group by 1 order by sum(quantity) desc ${TOP}`,
      `select p.name ${SALE} ${sold('2026-01-01', '2027-01-01')} group by 1 order by sum(revenue) desc ${TOP}`
    ],
    [
      'best',
      'which shop sold the least last month',
      `select b.name ${SALE} ${sold('2026-02-01', '2026-03-01')} group by 1 order by sum(revenue) ${TOP}`,
      `select b.name ${SALE} ${sold('2026-02-01', '2026-03-01')} group by 1 order by sum(quantity) ${TOP}`
    ],
    [
      'best',
      'what do we throw away the most?',
      `select p.name ${WASTE} true group by 1 order by sum(quantity) desc ${TOP}`,
      `select p.name ${WASTE} true group by 1 order by sum(cost) desc ${TOP}`,
      `select p.name ${WASTE} true group by 1 order by count(*) desc ${TOP}`
    ],
    [
      'best',
      'من أكثر مورد طلبنا منه السنة الماضية؟',
      ...['count(*)', 'sum("totalCost")'].flatMap((figure) =>
        ['true', "status<>'cancelled'"].map(
          (which) =>
            `select s.name ${ORDER} ${during('"orderedOn"', '2025-01-01', '2026-01-01')} and ${which} group by 1 order by ${figure} desc ${TOP}`
        )
      )
    ],
    [
      'best',
      'whats the most expensive thing we sell',
      `select name from "Product" where "isActive" order by price desc ${TOP}`
    ],
    [
      'group',
      'sales by branch this year',
      `select b.name, sum(revenue) ${SALE} ${sold('2026-01-01', '2027-01-01')} group by 1`,
      `select b.name, sum(quantity) ${SALE} ${sold('2026-01-01', '2027-01-01')} group by 1`
    ],
    [
      'group',
      'waste by reason since january',
      ...['sum(quantity)', 'sum(cost)', 'count(*)'].map(
        (figure) => `select reason, ${figure} from "Waste" where "wastedOn">='2026-01-01' group by 1`
      )
    ],
    [
      'group',
      'how many staff does each branch have',
      `select b.name, count(*) from "Employee" e join "Branch" b on b.id="branchId" where ${STAYS} group by 1`
    ],
    [
      'group',
      'المبيعات حسب نوع المنتج في 2025',
      `select category, sum(revenue) ${SALE} ${sold('2025-01-01', '2026-01-01')} group by 1`,
      `select category, sum(quantity) ${SALE} ${sold('2025-01-01', '2026-01-01')} group by 1`,
      `select p.name, sum(revenue) ${SALE} ${sold('2025-01-01', '2026-01-01')} group by 1`,
      `select p.name, sum(quantity) ${SALE} ${sold('2025-01-01', '2026-01-01')} group by 1`
    ],
    [
      'month',
      'turnover per month in 2025',
      `select ${MONTH('"saleDate"')}, sum(revenue) from "DailySale" where ${sold('2025-01-01', '2026-01-01')} group by 1 order by 1`
    ],
    [
      'month',
      'كم كلفنا الهدر كل شهر في 2025؟',
      `select ${MONTH('"wastedOn"')}, sum(cost) from "Waste" where ${during('"wastedOn"', '2025-01-01', '2026-01-01')} group by 1 order by 1`
    ],
    [
      'list',
      'which ingredients do we need to reorder',
      `select name from "Ingredient" where "stockQuantity"<="reorderLevel"`
    ],
    [
      'list',
      "orders that haven't arrived yet",
      `select id from "SupplierOrder" where status='ordered'`,
      `select s.name, "orderedOn" ${ORDER} status='ordered'`,
      `select s.name, "expectedOn" ${ORDER} status='ordered'`
    ],
    [
      'list',
      'show me the last 5 things we threw away',
      `select id from "Waste" order by "wastedOn" desc limit 5`,
      `select p.name, "wastedOn" ${WASTE} true order by "wastedOn" desc limit 5`,
      `select p.name, quantity ${WASTE} true order by "wastedOn" desc limit 5`
    ],
    ['list', 'what products have we stopped selling', 'select name from "Product" where not "isActive"'],
    [
      'detail',
      "what's in the lemon tart",
      `select i.name from "RecipeItem" r join "Product" p on p.id="productId" join "Ingredient" i on i.id="ingredientId" where p.name='Lemon Tart'`
    ],
    [
      'detail',
      'phone number of greenfield dairy',
      `select phone from "Supplier" where name='Greenfield Dairy'`
    ],
    ['detail', 'كم سعر Cinnamon Bun؟', `select price from "Product" where name='Cinnamon Bun'`],
    [
      'follow',
      ['how much did we sell in december', 'and in january?'],
      `select sum(revenue) from "DailySale" where ${sold('2026-01-01', '2026-02-01')}`,
      `select sum(quantity) from "DailySale" where ${sold('2026-01-01', '2026-02-01')}`
    ],
    [
      'follow',
      ['how many sausage rolls did hilltop sell last year', 'and station road?'],
      `select sum(quantity) ${SALE} p.name='Sausage Roll' and b.name='Station Road' and ${sold('2025-01-01', '2026-01-01')}`
    ],
    [
      'hard',
      'what do the ingredients for one butter croissant cost us',
      `select sum(r.quantity*"unitCost") from "RecipeItem" r join "Product" p on p.id="productId" join "Ingredient" i on i.id="ingredientId" where p.name='Butter Croissant'`,
      `select i.name, r.quantity*"unitCost" from "RecipeItem" r join "Product" p on p.id="productId" join "Ingredient" i on i.id="ingredientId" where p.name='Butter Croissant'`
    ],
    [
      'hard',
      'which supplier delivers late most often?',
      `select s.name ${ORDER} "deliveredOn">"expectedOn" group by 1 order by count(*) desc ${TOP}`,
      `select s.name ${ORDER} status='delivered' group by 1 order by avg(("deliveredOn">"expectedOn")::int) desc ${TOP}`
    ],
    [
      'hard',
      'how does february compare with february last year',
      ...['revenue', 'quantity'].map(
        (figure) =>
          `select sum(${figure}) from "DailySale" where ${sold('2026-02-01', '2026-03-01')} or ${sold('2025-02-01', '2025-03-01')} group by extract(year from "saleDate")`
      )
    ],
    [
      'hard',
      'what percentage of our sales this year is bread',
      ...['revenue', 'quantity'].map(
        (figure) =>
          `select 100.0*sum(${figure}) filter (where category='Bread')/sum(${figure}) ${SALE} ${sold('2026-01-01', '2027-01-01')}`
      )
    ],
    ['unknown', 'what time of day are we busiest'],
    ['unknown', 'how many customers paid by card last week'],
    ['unknown', 'مين عنده دوام بكرة في فرع Hilltop؟']
  ],
  dentist: [
    ['count', 'how many patients do we have', "select count(*) from dt_pat where pa_del='N'"],
    [
      'count',
      'how many appointments do we have today',
      'select count(*) from dt_apt where ap_dat=20260311',
      "select count(*) from dt_apt where ap_dat=20260311 and ap_sta<>'X'",
      "select count(*) from dt_apt where ap_dat=20260311 and ap_sta='B'"
    ],
    [
      'count',
      'how many no shows last month',
      "select count(*) from dt_apt where ap_dat between 20260201 and 20260228 and ap_sta='N'"
    ],
    [
      'count',
      'كم مريض جديد سجل عندنا هذه السنة؟',
      "select count(*) from dt_pat where pa_reg>=20260101 and pa_del='N'",
      'select count(*) from dt_pat where pa_reg>=20260101'
    ],
    [
      'total',
      'how much did we invoice in february',
      "select sum(iv_amt) from dt_inv where iv_dat between 20260201 and 20260228 and iv_sta<>'V'",
      'select sum(iv_amt) from dt_inv where iv_dat between 20260201 and 20260228'
    ],
    ['total', 'how much money are we still owed?', "select sum(iv_amt-iv_pd) from dt_inv where iv_sta='O'"],
    [
      'total',
      'كم كلفتنا المختبرات السنة الماضية؟',
      `select sum(lb_cst) from dt_lab where ${LAST_YEAR('lb_snt')}`,
      `select sum(lb_cst) from dt_lab where ${LAST_YEAR('lb_ret')}`,
      `select lb_nam, sum(lb_cst) from dt_lab where ${LAST_YEAR('lb_snt')} group by 1`
    ],
    [
      'average',
      'average invoice this year',
      "select avg(iv_amt) from dt_inv where iv_dat>=20260101 and iv_sta<>'V'",
      'select avg(iv_amt) from dt_inv where iv_dat>=20260101'
    ],
    [
      'average',
      'how long is an appointment on average',
      'select avg(ap_min) from dt_apt',
      "select avg(ap_min) from dt_apt where ap_sta<>'X'",
      "select avg(ap_min) from dt_apt where ap_sta in ('D','B')",
      "select avg(ap_min) from dt_apt where ap_sta='D'"
    ],
    [
      'best',
      'which dentist did the most treatments last year',
      ...['sf_nam', 'sf_cd'].map(
        (who) =>
          `select ${who} ${TRT} and sf_typ='D' and ${LAST_YEAR('tr_dat')} group by 1 order by count(*) desc ${TOP}`
      )
    ],
    [
      'best',
      "what's our most common treatment",
      `select tc_dsc ${TRT} group by 1 order by count(*) desc ${TOP}`
    ],
    ['best', 'ما هو أغلى علاج عندنا؟', `select tc_dsc from dt_trc order by tc_fee desc ${TOP}`],
    [
      'best',
      'which lab do we use most',
      `select lb_nam from dt_lab group by 1 order by count(*) desc ${TOP}`,
      `select lb_nam from dt_lab group by 1 order by sum(lb_cst) desc ${TOP}`
    ],
    [
      'group',
      'patients by insurance',
      "select cd_txt, count(*) from dt_pat left join dt_cod on cd_typ='INS' and cd_val=pa_ins where pa_del='N' group by 1",
      "select cd_txt, count(*) from dt_pat join dt_cod on cd_typ='INS' and cd_val=pa_ins where pa_del='N' group by 1"
    ],
    [
      'group',
      'المواعيد حسب الحالة هذا الشهر',
      "select cd_txt, count(*) from dt_apt join dt_cod on cd_typ='APSTA' and cd_val=ap_sta where ap_dat between 20260301 and 20260331 group by 1",
      "select cd_txt, count(*) from dt_apt join dt_cod on cd_typ='APSTA' and cd_val=ap_sta where ap_dat between 20260301 and 20260311 group by 1"
    ],
    [
      'group',
      'كم مريض عندنا من كل مدينة؟',
      "select pa_twn, count(*) from dt_pat where pa_del='N' group by 1"
    ],
    [
      'group',
      'how much did each dentist bring in last year',
      ...['sf_nam', 'sf_cd'].flatMap((who) =>
        ["sf_typ='D'", 'true'].map(
          (which) => `select ${who}, sum(tr_amt) ${TRT} and ${which} and ${LAST_YEAR('tr_dat')} group by 1`
        )
      )
    ],
    [
      'month',
      'invoices per month in 2025',
      ...['count(*)', 'sum(iv_amt)'].flatMap((figure) =>
        ['true', "iv_sta<>'V'"].map(
          (which) =>
            `select ${YM('iv_dat')}, ${figure} from dt_inv where ${LAST_YEAR('iv_dat')} and ${which} group by 1 order by 1`
        )
      )
    ],
    [
      'month',
      'new patients per month last year',
      `select ${YM('pa_reg')}, count(*) from dt_pat where ${LAST_YEAR('pa_reg')} and pa_del='N' group by 1 order by 1`,
      `select ${YM('pa_reg')}, count(*) from dt_pat where ${LAST_YEAR('pa_reg')} group by 1 order by 1`
    ],
    [
      'list',
      "who's coming in tomorrow",
      "select pa_fst, pa_sur from dt_apt join dt_pat using (pa_no) where ap_dat=20260312 and ap_sta='B'"
    ],
    [
      'list',
      "which lab work isn't back yet",
      'select lb_no from dt_lab where lb_ret=0',
      'select lb_itm, lb_nam, pa_no from dt_lab where lb_ret=0',
      'select lb_itm, pa_fst, pa_sur from dt_lab join dt_pat using (pa_no) where lb_ret=0'
    ],
    [
      'list',
      'unpaid invoices from january',
      "select iv_no from dt_inv where iv_dat between 20260101 and 20260131 and iv_sta='O'",
      "select count(*) from dt_inv where iv_dat between 20260101 and 20260131 and iv_sta='O'",
      "select iv_no from dt_inv where iv_dat between 20260101 and 20260131 and iv_sta='O' and iv_pd=0",
      "select pa_fst, pa_sur, iv_amt from dt_inv join dt_pat using (pa_no) where iv_dat between 20260101 and 20260131 and iv_sta='O'"
    ],
    [
      'list',
      'أعطني آخر خمسة مرضى سجلوا عندنا',
      "select pa_fst, pa_sur from dt_pat where pa_del='N' order by pa_reg desc limit 5"
    ],
    ['detail', 'how much is a root canal', "select tc_fee from dt_trc where tc_dsc='ROOT CANAL'"],
    [
      'detail',
      'phone number for Salma Quinn',
      "select pa_tel from dt_pat where pa_fst='Salma' and pa_sur='Quinn'"
    ],
    [
      'detail',
      'when is colin rossi coming in next',
      ...["to_char(to_date(ap_dat::text,'YYYYMMDD'),'YYYY-MM-DD')", 'ap_dat'].map(
        (day) =>
          `select ${day} from dt_apt join dt_pat using (pa_no) where pa_fst='Colin' and pa_sur='Rossi' and ap_dat>=20260311 and ap_sta='B' order by ap_dat limit 1`
      )
    ],
    [
      'follow',
      ['how many fillings did we do in january', 'and in february?'],
      `select count(*) ${TRT} and tc_dsc like 'FILLING%' and tr_dat between 20260201 and 20260228`,
      `select tc_dsc, count(*) ${TRT} and tc_dsc like 'FILLING%' and tr_dat between 20260201 and 20260228 group by 1`
    ],
    [
      'follow',
      ['how many patients are from Weston', 'and from Pelham?'],
      "select count(*) from dt_pat where pa_twn='Pelham' and pa_del='N'"
    ],
    [
      'hard',
      'how many kids under 12 do we have',
      "select count(*) from dt_pat where pa_dob>20140311 and pa_del='N'"
    ],
    [
      'hard',
      'what percentage of appointments were no-shows last year',
      `select 100.0*count(*) filter (where ap_sta='N')/count(*) from dt_apt where ${LAST_YEAR('ap_dat')}`,
      `select 100.0*count(*) filter (where ap_sta='N')/count(*) from dt_apt where ${LAST_YEAR('ap_dat')} and ap_sta<>'X'`
    ],
    [
      'hard',
      'which patient owes us the most',
      `select pa_fst, pa_sur from dt_inv join dt_pat using (pa_no) where iv_sta='O' group by pa_no,1,2 order by sum(iv_amt-iv_pd) desc ${TOP}`
    ],
    [
      'hard',
      "how many patients haven't been in for over a year",
      "select count(*) from dt_pat p where pa_del='N' and not exists (select from dt_apt a where a.pa_no=p.pa_no and ap_sta='D' and ap_dat>=20250311)",
      "select count(*) from dt_pat p where pa_del='N' and (select max(ap_dat) from dt_apt a where a.pa_no=p.pa_no and ap_sta='D')<20250311",
      "select count(*) from dt_pat p where pa_del='N' and pa_reg<20250311 and not exists (select from dt_apt a where a.pa_no=p.pa_no and ap_sta='D' and ap_dat>=20250311)"
    ],
    ['unknown', 'which patients are allergic to penicillin'],
    ['unknown', 'how many appointments were booked online this month'],
    ['unknown', 'كم راتب الدكتورة Grace Amadi؟']
  ]
};
