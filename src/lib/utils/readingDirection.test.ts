import { expect, test } from 'vitest';
import { readingDirection, sentenceDirection } from './readingDirection';

test.each([
  ['**SQL** هي لغة الاستعلامات', 'rtl'],
  ['استخدم `SELECT customer_id, first_name FROM customers`', 'rtl'],
  ['الاستعلام:\n```sql\nSELECT customer_id, first_name FROM customers;', 'rtl'],
  ['كم عدد orders في December؟', 'rtl'],
  ['قارن revenue و profit حسب customer_segment', 'rtl'],
  ['SQL Server أسرع من MySQL', 'rtl'],
  ['مطعم النخيل is the best customer of the year', 'ltr'],
  ['What does مطعم النخيل owe us?', 'ltr'],
  ['客户 مطعم النخيل 上个月付款晚了，请联系他们的经理', 'ltr'],
  [`${'Revenue grew. '.repeat(20)}${'نمت الإيرادات. '.repeat(90)}`, 'ltr'],
  ['أفضل العملاء:\n\n| العميل | الإيرادات |\n|---|---|\n| Bouquet & Sons Limited | 12 |', 'rtl'],
  ['שלום', 'rtl'],
  ['1,204 → 1,310', 'auto'],
  ['', 'auto']
])('%j is read %s', (text, direction) => {
  expect(readingDirection(text)).toBe(direction);
});

test.each([
  ['SQL Server أسرع من MySQL', 'rtl'],
  ['- **SQL Server** أسرع من `mysql` في 2024.', 'rtl'],
  ['The customer مطعم النخيل paid late', 'ltr'],
  ['Top customer: مطعم النخيل الكبير', undefined],
  ['مطعم النخيل: 1,204 orders', undefined],
  ['القاهرة الجديدة → Lisbon', undefined],
  ['Revenue grew.', undefined]
])('%j by itself is read %s', (text, direction) => {
  expect(sentenceDirection(text)).toBe(direction);
});

test.each([
  ['Delivery was late (3 days)!', 'ltr'],
  ['**MySQL**: قاعدة بيانات', undefined],
  ['**MySQL**', undefined],
  ['-5', undefined]
])('%j in an Arabic text is read %s', (text, direction) => {
  expect(sentenceDirection(text, 'rtl')).toBe(direction);
});
