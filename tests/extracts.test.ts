import exceljs from 'exceljs';
import { expect, it } from 'vitest';
import { useApplication } from './support/useApplication.ts';

const app = useApplication();

/** The first stored table of the open conversation. */
const panel = () =>
  app.page.locator('[data-pane-active="true"]').getByRole('region', { name: 'extract', exact: true }).first();
const press = (name: string) => panel().getByRole('button', { name }).first().click();
const shows = (text: string | RegExp) => panel().getByText(text).first().waitFor();

it('asks a connector worker for newer rows, and tells what has changed since', async () => {
  await app.openConversation('Open invoices');
  await shows('Version 2 of 2');
  await press('Refresh extract');
  await shows('Version 3 of 3');
  await press('Compare versions');
  await shows('1 columns added');
  await shows(/^\d+ added$/);
  await shows('Matched on invoice');
  await panel()
    .getByRole('row', { name: /^Changed/ })
    .first()
    .waitFor();
});

it('runs the query again on this computer, and saves what it gave where the user says', async () => {
  await app.openConversation('Year in review 2025');
  await press('Refresh extract');
  await shows('Version 3 of 3');
  await panel().getByRole('cell', { name: '153,662.50' }).waitFor();

  const target = app.saveAs('months.xlsx');
  await press('Download as Excel');
  await app.page.getByText(target).waitFor();
  const workbook = new exceljs.Workbook();
  await workbook.xlsx.readFile(target);
  const december = workbook.worksheets[0].getRow(13).values as unknown[];
  expect(december.slice(1)).toEqual([new Date('2025-12-01'), 209, 153662.5]);
});

it('goes on with the rows when the service is back', async () => {
  await app.openConversation('Year in review 2025');
  await shows('Version');
  const revive = await app.services.kill('extracts');
  await press('Older version');
  await shows("Couldn't load these rows.");
  await press('Download as Parquet');
  await shows('This file could not be saved. Try again.');
  await revive();
  await press('Retry');
  await panel().getByRole('cell', { name: '2025-01-01' }).waitFor();
});
