/**
 * The server's SQL in the words of the engine behind it. Light: it knows what analysts write and what the
 * application asks, and leaves the rest for the engine to refuse.
 */
export function translate(statement: string): string {
  const { sql, restore } = hideTexts(statement);
  let text = sql;
  for (const [pattern, replacement] of WORDS) text = text.replace(pattern, replacement as string);
  text = moveTop(text);
  text = text.replace(/\bpivot\s*\(.*?\bin\s*\((.*?)\)/gis, (pivot, names: string) =>
    pivot.replace(names, names.replaceAll('«', '‹'))
  );
  return restore(wrapJson(text));
}

/** The statements of a batch; the server needs no semicolon between settings. */
export function splitBatch(batch: string): string[] {
  const { sql, restore } = hideTexts(batch);
  return sql
    .split(/;|(?<=^\s*set [^\n;]*)\n|\n(?=\s*set )/i)
    .map((statement) => restore(statement).trim())
    .filter(Boolean);
}

const PIECES =
  /--[^\n]*|\/\*(?:[^*/]|\*(?!\/)|\/(?!\*)|\/\*(?:[^*]|\*(?!\/))*\*\/)*\*\/|N?'((?:[^']|'')*)'|\[((?:[^\]]|\]\])*)\]|"((?:[^"]|"")*)"/gi;

/** Takes comments out, and texts and quoted names aside, so that nothing in them is taken for SQL. */
function hideTexts(source: string): { sql: string; restore(text: string): string } {
  const kept: string[] = [];
  const sql = source.replace(PIECES, (piece, text?: string, bracketed?: string, quoted?: string) => {
    if (text === undefined && bracketed === undefined && quoted === undefined) return ' ';
    kept.push(text ?? bracketed?.replaceAll(']]', ']').replaceAll('"', '""') ?? quoted!);
    const mark = text === undefined ? '«' : '‹';
    return `${mark}${kept.length - 1}${mark}`;
  });
  const restore = (text: string) =>
    text.replace(/([‹«])(\d+)[‹«]/g, (_, mark, index) =>
      mark === '‹' ? `'${kept[index]}'` : `"${kept[index]}"`
    );
  return { sql, restore };
}

const PART = '(?:iso_)?(year|quarter|month|week|day|hour|minute|second)';

const ARGUMENT = String.raw`((?:[^(),]|\((?:[^()]|\([^()]*\))*\))+)`;

const convertTo = (type: string, kind = '') =>
  new RegExp(String.raw`\b${kind}convert\s*\(\s*${type}\s*,\s*${ARGUMENT}(?:,\s*\d+\s*)?\)`, 'gi');

const WORDS: [RegExp, string | ((...found: string[]) => string)][] = [
  [/\boption\s*\([^()]*\)/gi, ''],
  [/(\bwith\s*)?\(\s*(nolock|readpast|readuncommitted)\s*\)/gi, ''],
  [/\bcross apply\b/gi, 'cross join lateral'],
  [
    /\bouter apply (\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\)\s*(?:as\s+)?\w+)/gi,
    'left join lateral $1 on true'
  ],
  [/\binformation_schema\.(tables|columns)\b/gi, 'sys.information_schema_$1'],
  [/\bisnull\s*\(/gi, 'coalesce('],
  [/\bcount_big\s*\(/gi, 'count('],
  [/\blen\s*\(/gi, 'length('],
  [/\b(getdate|sysdatetime|getutcdate)\s*\(\s*\)/gi, 'localtimestamp'],
  [/\bsysdatetimeoffset\s*\(\s*\)/gi, 'now()'],
  [/@@(\w+)/g, `server_value(¦$1¦)`],
  [new RegExp(`\\b(datediff|dateadd|datepart|datetrunc)\\s*\\(\\s*${PART}\\s*,`, 'gi'), `$1(¦$2¦,`],
  [convertTo(String.raw`n?(?:var)?char\s*\((\d+)\)`), 'left(cast($2 as varchar), $1)'],
  [convertTo(String.raw`(\w+\s*(?:\([^()]*\))?)`, 'try_'), 'try_cast($2 as $1)'],
  [convertTo(String.raw`(\w+\s*(?:\([^()]*\))?)`), 'cast($2 as $1)'],
  [
    /\bas\s+(bit|money|smallmoney|datetime|smalldatetime|datetime2|datetimeoffset|float|tinyint|uniqueidentifier|varbinary)\b(\s*\([^()]*\))?(?=\s*\))/gi,
    (_, type) => `as ${TYPES[type.toLowerCase()]}`
  ],
  [/\bas\s+(n?(?:var)?char)\s*\(\s*max\s*\)/gi, 'as varchar'],
  [/\bwithin group\s*\(\s*(order by [^()]*)\)/gi, '§$1)'],
  [/\)\s*§/g, ' '],
  [/(‹\d+‹)\s*\+/g, '$1 ||'],
  [/\+\s*(‹\d+‹)/g, '|| $1'],
  [/¦/g, "'"]
];

const TYPES: Record<string, string> = {
  bit: 'boolean',
  money: 'decimal(19, 4)',
  smallmoney: 'decimal(19, 4)',
  datetime: 'timestamp_ms',
  smalldatetime: 'timestamp_s',
  datetime2: 'timestamp',
  datetimeoffset: 'timestamptz',
  float: 'double',
  tinyint: 'utinyint',
  uniqueidentifier: 'uuid',
  varbinary: 'blob'
};

/** `TOP 5` becomes a limit at the end of its own part of the statement. */
function moveTop(sql: string): string {
  let text = sql;
  for (;;) {
    const tops = [...text.matchAll(/\bselect\s+(distinct\s+)?(top\s*\(?\s*(\d+)\s*\)?)(\s+with ties)?/gi)];
    const top = tops.at(-1);
    if (!top) return text;
    const [found, distinct = '', , count] = top;
    let end = top.index + found.length;
    for (let depth = 0; end < text.length; end++) {
      if (text[end] === '(') depth++;
      if (text[end] === ')' && --depth < 0) break;
      if (depth === 0 && /^\sfor (json|xml)\b/i.test(text.slice(end, end + 10))) break;
    }
    const rest = text.slice(top.index + found.length, end);
    text = `${text.slice(0, top.index)}select ${distinct}${rest} limit ${count}${text.slice(end)}`;
  }
}

/** The column by whose name a client knows that one long text arrives in pieces. */
export const JSON_COLUMN = 'JSON_F52E2B61-18A1-11d1-B105-00805F49916B';

function wrapJson(sql: string): string {
  const [, query] = /^(.*?)\bfor json (?:path|auto)\s*$/is.exec(sql) ?? [];
  return query ? `select to_json(list(each))::varchar as "${JSON_COLUMN}" from (${query}) each` : sql;
}
