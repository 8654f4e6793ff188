import { expect, it } from 'vitest';
import { readSchema, type Schema } from '../catalogue.ts';
import { schemaOf } from '../testing/schemaOf.ts';
import { readCodes } from './codes.ts';
import { findDays } from './days.ts';
import { createWriter } from './statement.ts';

const namesIn = ({ tables, references }: Schema) => ({
  tables: tables.map(({ label, columns }) => `${label}: ${columns.map(({ name }) => name).join(', ')}`),
  references: references.map(({ from, column, to }) => `${from.label}.${column} > ${to.label}`)
});

it.each([
  [
    'letters before each column, and a prefix before each table',
    {
      rm_mach: 'm_no character, m_desc text, m_rate numeric, m_del character',
      rm_cust: 'c_no integer, c_name text, c_town text, c_tel text',
      rm_hire: 'h_no integer, h_cust integer, h_mach character, h_out integer, h_amt numeric'
    },
    [
      'machine: machine_number, description, rate, deleted',
      'customer: customer_number, name, town, phone',
      'rental: rental_number, customer_number, machine_number, out, amount'
    ],
    ['rental.customer_number > customer', 'rental.machine_number > machine']
  ],
  [
    'names of six letters, where lines begin with the number of their order',
    {
      CUSMST: 'CUSNUM integer, CUSNAM text, CUSCTY text, CRDLIM numeric',
      ORDHDR: 'ORDNUM integer, CUSNUM integer, ORDDAT integer, ORDSTS character',
      ORDDTL: 'ORDNUM integer, LINNUM smallint, ORDQTY integer, UNTPRC numeric'
    },
    [
      'customer: customer_number, name, city, credit_limit',
      'order: order_number, customer_number, date, status',
      'order_line: order_number, line_number, order_quantity, unit_price'
    ],
    ['order.customer_number > customer', 'order_line.order_number > order']
  ],
  [
    'columns that are called by what others begin with',
    {
      op_cus: 'cu_no integer, cu_lnam text, cu_dob date',
      op_frm: 'fr_no integer, fr_brand text, fr_qty integer',
      op_ord: 'or_no integer, or_cu integer, or_fr integer, or_frpx numeric, or_deldt date'
    },
    [
      'customer: customer_number, last_name, birth_date',
      'frame: frame_number, brand, quantity',
      'order: order_number, customer_number, frame_number, frame_price, delivery_date'
    ],
    ['order.customer_number > customer', 'order.frame_number > frame']
  ],
  [
    'letters that are short for one thing here, and for another there',
    {
      dlvhdr: 'dh_no integer, dh_dat date, dh_st character',
      dlvlin: 'dl_no integer, dl_ln integer, dl_itm integer, dl_qty integer',
      itmmst: 'im_no integer, im_dsc text, im_stk integer, im_min integer, im_st_cd text, im_st_dt date'
    },
    [
      'delivery: delivery_number, date, status',
      'delivery_line: delivery_number, line, item_number, quantity',
      'item: item_number, description, stock, minimum, status_code, start_date'
    ],
    ['delivery_line.delivery_number > delivery', 'delivery_line.item_number > item']
  ]
])('reads %s', (_, tables, names, references) =>
  expect(namesIn(schemaOf(tables))).toEqual({ tables: names, references })
);

it('leaves names alone that are words, though some of them are short', () => {
  const tables = {
    products: 'id integer, name text, sku text, min_stock integer, category text',
    order_items: 'id integer, product_id integer, qty integer, unit_price numeric, notes text'
  };
  expect(namesIn(schemaOf(tables)).tables).toEqual([
    'products: id, name, sku, min_stock, category',
    'order_items: id, product_id, qty, unit_price, notes'
  ]);
});

it('learns from the values what their names leave open', async () => {
  const schema = schemaOf({
    tx_code: 'cd_type text, cd_val text, cd_text text',
    tx_stf: 'sf_init character, sf_name text',
    tx_job: 'jb_no integer, jb_oper character, jb_stat character, jb_rs character, jb_stop character'
  });
  const held: Record<string, (string | number)[]> = {
    sf_init: ['TB', 'RV', 'KH'],
    jb_oper: ['TB', 'KH'],
    jb_stat: ['B', 'D'],
    jb_rs: ['A', 'D'],
    jb_stop: ['N', 'Y']
  };
  const codes = [
    ['JB_STAT', 'B', 'Booked'],
    ['JB_STAT', 'D', 'Done'],
    ['RS', 'A', 'Active record'],
    ['RS', 'D', 'Deleted record'],
    ['JB_RS', 'A', 'Active record'],
    ['JB_RS', 'D', 'Deleted record']
  ].map(([type, value, text]) => ({ type, value, text }));
  const writer = createWriter('postgres', schema)!;
  await readCodes(schema, { ...writer, facts: undefined }, async ({ query }) => {
    const { sql } = query as { sql: string };
    const columns = [...sql.matchAll(/SELECT DISTINCT (\d+) AS place, value FROM \(SELECT (\w+)::text/g)];
    const records = columns.flatMap(([, place, column]) =>
      (held[column] ?? []).map((value) => ({ place, value: String(value) }))
    );
    return { records: columns.length > 0 ? records : codes, hasMore: false };
  });
  const told = Object.fromEntries(
    schema.tables
      .at(-1)!
      .columns.map(({ stored, kind, yes, codes }) => [
        stored,
        [kind, yes ?? [...(codes?.values() ?? [])].join()].join(' ').trim()
      ])
  );
  expect(told).toMatchObject({
    jb_stat: 'text Booked,Done',
    jb_rs: 'flag D',
    jb_stop: 'flag Y'
  });
  expect(namesIn(schema).references).toEqual(['job.operator > staff']);
});

it('finds the days among numbers, whichever way their system writes them', async () => {
  const held: Record<string, (string | number)[]> = {
    odat: [241224, 250131, 250302],
    opaid: [0, 250214, 999999],
    osup: [101, 104, 107, 112, 115],
    begdat: ['31.12.2024 ', '02.01.2025'],
    odt: ['010325', '280325', '170425'],
    odte: [125031, 125366, 0],
    odob: [991231, 1010203, 850607],
    omth: [202411, 202412, 202501, 202502, 202503],
    oamt: [250131, 250201]
  };
  const fields = Object.entries(held).map(([name, [value]]) => ({
    name,
    types: [typeof value === 'string' ? 'character' : 'numeric']
  }));
  const info = {
    provider: 'postgres',
    databases: [{ name: 'x', collections: [{ name: 'o', schema: { fields } }] }]
  };
  const { info: found } = await findDays(
    info,
    createWriter('postgres', readSchema(info))!,
    async ({ query }) => ({
      records: [
        ...(query as { sql: string }).sql.matchAll(
          /SELECT DISTINCT (\d+) AS place, value FROM \(SELECT (\w+)::text/g
        )
      ].flatMap(([, place, column]) => held[column].map((value) => ({ place, value: String(value) }))),
      hasMore: false
    })
  );
  expect(found.databases[0].collections[0].schema!.fields.map(({ types }) => types[0])).toEqual([
    'date(YYMMDD)',
    'date(YYMMDD)',
    'numeric',
    'date(text DDMMYYYY)',
    'date(text DDMMYY)',
    'date(CYYJJJ)',
    'date(CYYMMDD)',
    'date(YYYYMM)',
    'numeric'
  ]);
});
