import { expect, test } from 'vitest';
import { readingDirection } from './readingDirection';

test.each([
  ['**SQL** هي لغة الاستعلامات', 'rtl'],
  ['استخدم `SELECT customer_id, first_name FROM customers`', 'rtl'],
  ['الاستعلام:\n```sql\nSELECT customer_id, first_name FROM customers;', 'rtl'],
  ['مطعم النخيل is the best customer of the year', 'ltr'],
  [`${'Revenue grew. '.repeat(20)}${'نمت الإيرادات. '.repeat(90)}`, 'ltr'],
  ['أفضل العملاء:\n\n| العميل | الإيرادات |\n|---|---|\n| Bouquet & Sons Limited | 12 |', 'rtl'],
  ['שלום', 'rtl'],
  ['1,204 → 1,310', 'auto'],
  ['', 'auto']
])('%j is read %s', (text, direction) => {
  expect(readingDirection(text)).toBe(direction);
});
