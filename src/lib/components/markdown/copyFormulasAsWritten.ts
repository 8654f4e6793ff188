/**
 * Listens for copying. Of a formula its source is taken along: the signs that are drawn would come apart, with the
 * lower half of a fraction first.
 */
export function copyFormulasAsWritten(): void {
  const { dataset } = document.documentElement;
  dataset.copying = '';
  // The browser reads what is marked as soon as its listeners have been told.
  setTimeout(() => delete dataset.copying);
}
