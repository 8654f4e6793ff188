/**
 * Every column of the rows, in the order in which they first appear. An object puts whole numbers before all its other
 * keys, so those come last here: the months of a pivot stand behind the name of the row.
 */
export function columnsOf(rows: readonly object[]): string[] {
  const columns = [...new Set(rows.flatMap((row) => Object.keys(row)))];
  const isNumber = (column: string) => /^\d+$/.test(column);
  return [
    ...columns.filter((column) => !isNumber(column)),
    // Months with a leading zero are no whole numbers to an object.
    ...columns.filter(isNumber).sort((a, b) => Number(a) - Number(b))
  ];
}
