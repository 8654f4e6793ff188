/** One column of the sheet. */
export interface SheetColumn {
  /** The cell with its name. */
  heading: string;
  /** An expression of the engine that gives the cell of row `n`, or null for an empty one. */
  cell: string;
  /** In characters, where the usual one would hide the values. */
  width?: number;
}

/** By place, behind the plain one. Programs round a time to what its format shows, so a fraction needs its own. */
const FORMATS = [
  'yyyy\\-mm\\-dd',
  'yyyy\\-mm\\-dd\\ hh:mm:ss',
  'yyyy\\-mm\\-dd\\ hh:mm:ss.000',
  'hh:mm:ss',
  'hh:mm:ss.000',
  '0'
];
const FIRST_FORMAT = 164;

export const STYLES =
  `<numFmts count="${FORMATS.length}">` +
  FORMATS.map((code, index) => `<numFmt numFmtId="${FIRST_FORMAT + index}" formatCode="${code}"/>`).join('') +
  '</numFmts>' +
  '<fonts count="1"><font><sz val="11"/><name val="Calibri"/></font></fonts>' +
  '<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>' +
  '<borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs>' +
  `<cellXfs count="${FORMATS.length + 1}"><xf/>` +
  FORMATS.map((_, index) => `<xf numFmtId="${FIRST_FORMAT + index}" applyNumberFormat="1"/>`).join('') +
  '</cellXfs><cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>';

const MS_PER_DAY = 86_400_000;
/** Longer texts are refused by every program. */
const LONGEST_TEXT = 32_767;

// No XML may hold these, and a carriage return would come back as a line feed.
const CONTROLS = [...Array(32).keys(), 0xfffe, 0xffff].filter((code) => code !== 9 && code !== 10);
const codeOf = (code: number) => `_x${code.toString(16).toUpperCase().padStart(4, '0')}_`;

/** A, B, … Z, AA and so on. */
function letters(index: number): string {
  const rest = Math.floor(index / 26);
  return (rest > 0 ? letters(rest - 1) : '') + String.fromCharCode(65 + (index % 26));
}

/** A text as the engine writes it into a cell; `value` is an expression. */
function escaped(value: string): string {
  const controls = CONTROLS.reduce(
    (text, code) => `replace(${text}, chr(${code}), '${codeOf(code)}')`,
    // What looks like such a code is no code; two may share an underscore.
    `regexp_replace(${value}, '_(x[0-9A-Fa-f]{4})', '_x005F_\\1', 'g')`
  );
  const plain = `case when regexp_matches(${value}, '[\\x00-\\x08\\x0B-\\x1F\\x{FFFE}\\x{FFFF}]|_x[0-9A-Fa-f]{4}_') then ${controls} else ${value} end`;
  return `replace(replace(replace(${plain}, '&', '&amp;'), '<', '&lt;'), '>', '&gt;')`;
}

/** Programs count a character beyond the basic plane twice. */
function shortened(value: string): string {
  const doubled = (text: string) => `len(regexp_extract_all(${text}, '[\\x{10000}-\\x{10FFFF}]'))`;
  const isLonger = `strlen(${value}) > ${LONGEST_TEXT} and length(${value}) + ${doubled(value)} > ${LONGEST_TEXT}`;
  const room = `${LONGEST_TEXT} - ${doubled(`left(${value}, ${LONGEST_TEXT})`)}`;
  const start = `left(${value}, greatest(${LONGEST_TEXT >> 1}, ${room}) - 1)`;
  return `case when ${isLonger} then ${start} || '…' else ${value} end`;
}

/** What an expression calls the value of a column: names from a database may be taken, or differ by case only. */
export const valueName = (index: number) => `value${index}`;

export function sheetColumn(name: string, typeName: string, index: number): SheetColumn {
  const type = typeName.toUpperCase();
  const value = valueName(index);
  const address = `'<c r="${letters(index)}', n, '"`;
  const text = (written: string) =>
    `coalesce(concat(${address} t="inlineStr"><is><t xml:space="preserve">', ${escaped(shortened(written))} || '</t></is></c>'), '')`;
  const cellOf = (attributes: string, number: string) =>
    `concat(${address}${attributes}><v>', ${number}, '</v></c>')`;
  /** Where `fits` is not true, the value stands as text. */
  const either = (fits: string, attributes: string, number: string) =>
    `case when ${value} is null then '' when ${fits} then ${cellOf(attributes, number)} else ${text(`${value}::varchar`)} end`;
  const heading = `<c r="${letters(index)}1" t="inlineStr"><is><t xml:space="preserve">${headingText(name)}</t></is></c>`;

  const column = ((): Omit<SheetColumn, 'heading'> => {
    if (/STRUCT|MAP|UNION|\[\]/.test(type)) return { cell: textOrEmpty(`to_json(${value})::varchar`) };
    if (/BIGINT|HUGEINT|,0\)/.test(type)) {
      // Without a format Excel shows a barcode as 4.00638E+12, and keeps only that when it writes other files.
      const format = `', case when ${value} between -99999999999 and 99999999999 then '' else ' s="6"' end, '`;
      // A cell keeps some 15 digits of a number.
      const fits = `${value} between -999999999999999 and 999999999999999`;
      return { cell: either(fits, format, value), width: 17 };
    }
    if (/^U?(TINY|SMALL)?INT(EGER)?$/.test(type)) return { cell: either('true', '', value) };
    if (type === 'BOOLEAN') return { cell: either('true', ' t="b"', `${value}::integer`) };
    if (/^(FLOAT|DOUBLE)$/.test(type)) return { cell: either(`isfinite(${value})`, '', value) };
    if (type.startsWith('DECIMAL')) {
      const isExact = `try_cast(${value}::double as ${type}) = ${value}`;
      // So many decimals come from a division, and of those that is enough.
      const isQuotient = /,\d{2}|,[7-9]/.test(type) ? ` or abs(${value}) < 1e12` : '';
      return { cell: either(isExact + isQuotient, '', value) };
    }
    if (type === 'DATE')
      return { cell: either(isDate(value), ' s="1"', serial(`${value}::timestamp`)), width: 12 };
    if (/^TIMESTAMP/.test(type))
      return { cell: either(isDate(value), styleOf(value, 2), serial(value)), width: 24 };
    if (type === 'TIME')
      return {
        cell: either('true', styleOf(value, 4), `epoch_us(${value}) // 1000 / ${MS_PER_DAY}`),
        width: 13
      };
    return { cell: textOrEmpty(`${value}::varchar`) };
  })();
  return { heading, ...column };

  function textOrEmpty(written: string): string {
    return `case when ${value} is null then '' else ${text(written)} end`;
  }
}

/** Programs count the days before March 1900 differently, and know none after 9999. */
const isDate = (value: string) =>
  `(isfinite(${value}) and ${value} >= '1900-03-01' and year(${value}) <= 9999)`;

/** Days since the end of 1899. Rounded, the last moment of a day would be the next one. */
const serial = (instant: string) =>
  `(epoch_ms(date_trunc('milliseconds', ${instant})) / ${MS_PER_DAY} + 25569)`;

/** The style at that place for a time of whole seconds, else the one behind it. */
const styleOf = (time: string, place: number) =>
  ` s="', case when microsecond(${time}) % 1000000 < 1000 then ${place} else ${place + 1} end, '"`;

function headingText(name: string): string {
  const control = /[\0-\x08\x0b-\x1f\ufffe\uffff]/g; // eslint-disable-line no-control-regex
  return name
    .slice(0, LONGEST_TEXT)
    .replace(/_(?=x[0-9A-Fa-f]{4}_)/g, '_x005F_')
    .replace(control, (character) => codeOf(character.charCodeAt(0)))
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;');
}
