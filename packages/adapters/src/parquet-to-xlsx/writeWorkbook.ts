import { dirname } from 'node:path';
import type { DuckDBConnection } from '@duckdb/node-api';
import { openEngine, quote } from '../extract/writeParquet.ts';
import { sheetColumn, STYLES, valueName, type SheetColumn } from './cells.ts';
import { createZipFile } from './zipFile.ts';

/** What one sheet can hold. */
const MOST = { rows: 1_048_576, columns: 16_384 };

const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const RELATIONS = 'http://schemas.openxmlformats.org/package/2006/relationships';
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/** The parts around the sheet. */
const FRAME: Record<string, string> = {
  '[Content_Types].xml': `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/xl/workbook.xml" ContentType="${TYPE}.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="${TYPE}.worksheet+xml"/><Override PartName="/xl/styles.xml" ContentType="${TYPE}.styles+xml"/></Types>`,
  '_rels/.rels': `<Relationships xmlns="${RELATIONS}"><Relationship Id="rId1" Type="${OFFICE}/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
  'xl/workbook.xml': `<workbook xmlns="${MAIN}" xmlns:r="${OFFICE}"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>`,
  'xl/_rels/workbook.xml.rels': `<Relationships xmlns="${RELATIONS}"><Relationship Id="rId1" Type="${OFFICE}/worksheet" Target="worksheets/sheet1.xml"/><Relationship Id="rId2" Type="${OFFICE}/styles" Target="styles.xml"/></Relationships>`,
  'xl/styles.xml': `<styleSheet xmlns="${MAIN}">${STYLES}</styleSheet>`
};

/** Writes every row of the Parquet file into the one sheet of a new workbook, below the names of the columns. */
export async function writeWorkbook(source: string, target: string): Promise<void> {
  const engine = await openEngine(dirname(target));
  await engine.run("set memory_limit = '400MB'");
  const from = `read_parquet(${quote(source)})`;
  const described = await engine.runAndReadAll(`describe select * from ${from}`);
  const columns = described
    .getRows()
    .map(([name, type], index) => sheetColumn(String(name), String(type), index));
  const counted = await engine.runAndReadAll(
    `select num_rows, (select sum(total_uncompressed_size) from parquet_metadata(${quote(source)}))
     from parquet_file_metadata(${quote(source)})`
  );
  const [rowCount, bytes] = counted.getRows()[0].map(Number);
  if (rowCount >= MOST.rows || columns.length > MOST.columns)
    throw new Error(`A sheet holds ${MOST.rows - 1} rows and ${MOST.columns} columns at most.`);

  const archive = await createZipFile(target);
  try {
    for (const name in FRAME) await archive.add(name, [XML + FRAME[name]]);
    // Each cell also needs its address, and a text may grow where it is escaped.
    const isHuge = rowCount * columns.length * 60 + bytes * 6 > 3e9;
    await archive.add('xl/worksheets/sheet1.xml', sheet(engine, from, columns), { isHuge });
    await archive.close();
  } catch (error) {
    await archive.abandon().catch(() => {});
    throw error;
  }
}

async function* sheet(
  engine: DuckDBConnection,
  from: string,
  columns: SheetColumn[]
): AsyncGenerator<string, void, undefined> {
  const widths = columns.map(({ width }, index) =>
    width ? `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>` : ''
  );
  yield `${XML}<worksheet xmlns="${MAIN}">`;
  if (widths.some(Boolean)) yield `<cols>${widths.join('')}</cols>`;
  yield `<sheetData><row r="1">${columns.map(({ heading }) => heading).join('')}</row>`;
  if (columns.length > 0) {
    const row = `concat('<row r="', n, '">', ${columns.map(({ cell }) => cell)}, '</row>')`;
    const numbered = `(select (row_number() over () + 1)::varchar, * from ${from})`;
    const names = ['n', ...columns.map((_, index) => valueName(index))];
    const rows = await engine.stream(`select ${row} from ${numbered} as numbered(${names})`);
    for (let chunk = await rows.fetchChunk(); chunk && chunk.rowCount > 0; chunk = await rows.fetchChunk())
      yield chunk.getColumnValues(0).join('');
  }
  yield '</sheetData></worksheet>';
}
