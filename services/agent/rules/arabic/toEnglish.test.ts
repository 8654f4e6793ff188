import { expect, it } from 'vitest';
import { readSchema } from '../../catalogue.ts';
import { toEnglish } from './toEnglish.ts';
import { readQuestion } from '../mentions.ts';
import { understand } from '../understanding/understand.ts';

const TABLES = {
  customers: 'id integer,name text,city text,birth_date date,registered_on date',
  employees: 'id integer,name text,salary numeric,daily_fee numeric,hired_on date',
  products: 'id integer,name text,type text,price numeric,is_active boolean',
  orders:
    'id integer,customer_id integer,employee_id integer,cancel_reason text,ordered_at timestamp,shipped_at timestamp|null,total numeric',
  order_items: 'id integer,order_id integer,product_id integer,quantity integer,unit_price numeric'
};

const schema = readSchema({
  provider: 'postgres',
  databases: [
    {
      name: 'shop',
      collections: Object.entries(TABLES).map(([name, columns]) => ({
        name,
        schema: {
          fields: columns.split(',').map((column) => {
            const [field, type] = column.split(' ');
            return { name: field, types: type.split('|') };
          })
        }
      }))
    }
  ]
});

const read = (question: string) => {
  const mentions = readQuestion(toEnglish(question).text, schema, '2026-01-15');
  return understand(mentions, schema, '2026-01-15');
};

it.each([
  ['كم زبون سجل عندنا السنة الماضية؟', 'how many customers registered last year'],
  ['كم زبوناً سجّلوا في شهر 7', 'how many customers registered in july'],
  ['الزباين اللي تسجلوا هالسنة', 'customers who registered this year'],
  ['كم عدد العملاء لدينا؟', 'how many customers do we have'],
  ['كم عميل ما طلب شي', 'how many customers never ordered'],
  ['العملاء اللي ماعندهم طلبات', 'customers without orders'],
  ['الطلبات اللي متشحنتش', 'orders not shipped'],
  ['الطلبات التي لم تُشحن بعد', 'orders not shipped yet'],
  ['كم بلغت مبيعاتنا في الربع الثالث من 2025؟', 'our sales in the third quarter of 2025'],
  ['بعنا بكام الشهر اللي فات', 'how much did we sell last month'],
  ['قديش كانت المبيعات امبارح', 'how much were sales yesterday'],
  ['مبيعات آخر شهرين', 'sales of the last 2 months'],
  ['كم طلبية بين يناير ومارس 2025', 'how many orders between january and march 2025'],
  ['عدد الطلبات حسب سبب الإلغاء', 'number of orders by cancel reason'],
  ['الإيرادات حسب نوع المنتج', 'revenue by product type'],
  ['ما متوسط الأجرة اليومية للموظفين؟', 'average daily fee of employees'],
  ['كم بعنا في كل شهر؟', 'how much did we sell each month'],
  ['مين أكتر زبون بيشتري من عنا', 'which customer buys the most'],
  ['شو أكتر منتج انباع', 'which product is sold the most'],
  ['من أعلى الموظفين راتبا؟', 'employee with the highest salary'],
  ['أكبر زبون سنا', 'oldest customer'],
  ['أقدم زبون', 'earliest customer'],
  ['آخر خمس طلبيات', 'last 5 orders'],
  ['الطلبات فوق ١٬٥٠٠ في ٢٠٢٥', 'orders over 1,500 in 2025'],
  ['كم منتجا نبيع حاليا؟', 'how many products do we currently sell'],
  ['مبيعات امبارح كام', 'how much were sales yesterday'],
  ['هل بعنا أكثر في مايو أم في يونيو؟', 'did we sell more in may or in june'],
  ['أكتر منتج بيشتروه الزباين', 'most popular product'],
  ['توزيع الطلبات على الموظفين', 'orders by employee'],
  ['كم بعنا أكثر من العام الماضي', 'how much did we sell compared to last year']
])('%s: is read as "%s"', (arabic, english) => {
  const { intent, missing } = read(english);
  expect(missing, english).toEqual([]);
  expect(intent, english).not.toBeNull();
  expect(read(arabic)).toEqual({ intent, missing });
});

it('tells words as they were typed', () => {
  const { typedFor } = toEnglish('كم فاتورة كهرباء دفعنا في Leeds؟');
  expect(['how many', 'electricity', 'Leeds'].map(typedFor)).toEqual(['كم', 'كهرباء', 'Leeds']);
});
