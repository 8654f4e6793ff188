import type { Reference, Schema, Table } from '../catalogue.ts';
import { singular } from './lexicon.ts';
import type { Recurring, Unit } from './periods.ts';
import type { Place } from './mentions.ts';
import { firstNameOf, keyOf, markOf, toShow } from './conventions/labels.ts';
import { isDiscountPercent, isInCents, withoutCents } from './conventions/money.ts';
import { findPath, namedApart } from './conventions/paths.ts';
import { signsOfGone } from './conventions/states.ts';
import {
  MOST_GROUPS,
  MOST_ROWS,
  MOST_SPELLED,
  columnOf,
  isCompared,
  labelOf,
  patternOf,
  type Statement,
  type StatementWriter
} from './statement.ts';
import {
  isDistinct,
  isPerEach,
  joinsOf,
  labelOfGroup,
  looseJoinsOf,
  type Filter,
  type Intent
} from './understanding/intent.ts';

type Stage = Record<string, unknown>;
type Expression = unknown;

const COMPARED = { over: '$gt', under: '$lt', exactly: '$eq' };

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

const UNITS: Record<Unit | Recurring, (date: string) => Expression> = {
  day: (date) => ({ $dateToString: { date, format: '%Y-%m-%d' } }),
  week: (date) => ({ $dateToString: { date, format: '%G-W%V' } }),
  month: (date) => ({ $dateToString: { date, format: '%Y-%m' } }),
  quarter: (date) => {
    const number = { $ceil: { $divide: [{ $month: date }, 3] } };
    return { $concat: [{ $dateToString: { date, format: '%Y-Q' } }, { $toString: { $toInt: number } }] };
  },
  year: (date) => ({ $dateToString: { date, format: '%Y' } }),
  weekday: (date) => ({ $arrayElemAt: [WEEKDAYS, { $subtract: [{ $dayOfWeek: date }, 1] }] }),
  'hour of day': (date) => ({ $dateToString: { date, format: '%H:00' } })
};

/** Writes aggregations for MongoDB, whose collections hold documents instead of rows. */
export function createPipelineWriter(schema: Schema): StatementWriter {
  const statement = (table: Table, pipeline: Stage[], limit: number): Statement => ({
    query: { operation: 'aggregate', database: table.database, collection: table.name, pipeline },
    limit
  });

  function write(intent: Intent): Statement {
    const { table, measure, group, filters, periods, date, order } = intent;
    const at = (place: Place) => field(table, place.table, place.column.name);
    const loose = looseJoinsOf(schema, intent);
    const joins = joinsOf(schema, intent).flatMap((step) => join(table, step, loose.includes(step)));
    const conditions = filters
      .filter((filter) => filter !== measure?.part)
      .map((filter) => condition(filter, at(filter.place)));
    const times = date ? periods.map(({ from, to }) => within(at(date), from, to)) : [];
    // Who has no value is neither the first nor the last.
    const ranked = order && order.place !== 'measure' && intent.limit ? [at(order.place)] : [];
    if (group && 'place' in group && intent.limit) ranked.push(at(group.place));
    const known = ranked.map((value) => ({ $ne: [orNull(value), null] }));
    const wanted = [...conditions, ...known, ...(times.length > 0 ? [{ $or: times }] : [])];
    const apart = filters.flatMap((filter) =>
      filter.is === 'without' ? belonging(schema, table, filter) : []
    );
    const first = [
      ...joins,
      ...apart,
      ...(wanted.length > 0 ? [{ $match: { $expr: { $and: wanted } } }] : [])
    ];
    if (!measure) return list(intent, first);

    const columns = measure.columns.map((column, index) => {
      const value = field(table, table, column);
      if (index > 0 && isDiscountPercent(column))
        return { $subtract: [1, { $divide: [orNull(value, 0), 100] }] };
      return isInCents(column) ? { $divide: [value, 100] } : value;
    });
    const key = measure.once && field(table, measure.once, keyOf(measure.once));
    const [since, until] = measure.between?.map((column) => field(table, table, column.name)) ?? [];
    const figure = since
      ? { $divide: [{ $subtract: [until, since] }, 86_400_000] }
      : columns.length > 1
        ? { $multiply: columns }
        : (columns[0] ?? (isPerEach(measure) ? 1 : (key ?? 1)));
    const calculate = (only?: Expression) => {
      const value = only ? { $cond: [only, figure, null] } : figure;
      if (isDistinct(measure)) return { $addToSet: value };
      return { [measure.how === 'avg' ? '$avg' : '$sum']: value };
    };
    /** The results by their names: how each is gathered, and what is made of it. */
    const { part } = measure;
    const isPart = part && condition(part, at(part.place));
    const results: [name: string, gathered: Expression, shown?: Expression][] = isPart
      ? [
          ['matching', { $sum: { $cond: [isPart, figure, 0] } }],
          [columns.length > 0 ? 'total' : 'all_rows', { $sum: figure }],
          [
            'percent',
            { $sum: 0 },
            {
              $round: [
                { $multiply: [100, { $divide: ['$matching', columns.length > 0 ? '$total' : '$all_rows'] }] },
                1
              ]
            }
          ]
        ]
      : isCompared(intent)
        ? periods.map((period, index) => [columnOf(period), calculate(times[index])])
        : key && measure.how === 'avg'
          ? [[labelOf(intent), { $sum: figure }, average(labelOf(intent))]]
          : [[labelOf(intent), calculate()]];
    const shown = results.map(([name, , made]): [string, Expression] => {
      if (made) return [name, made];
      if (isDistinct(measure)) return [name, { $size: { $setDifference: [`$${name}`, [null]] } }];
      return [name, measure.how === 'avg' ? { $round: [`$${name}`, measure.between ? 4 : 2] } : `$${name}`];
    });

    const label = group && labelOfGroup(group, table);
    const [by, keyShown] = !group
      ? []
      : 'unit' in group
        ? [UNITS[group.unit](at(date!)), '$_id']
        : 'place' in group
          ? [at(group.place), '$_id']
          : // Two customers of one name are two.
            [
              {
                name: called(table, group.table),
                key: field(table, group.table, keyOf(group.table))
              },
              '$_id.name'
            ];
    const gather = { $group: { _id: by ?? null, ...Object.fromEntries(results), each: { $addToSet: key } } };
    const show = {
      $replaceWith: Object.fromEntries([...(label ? [[label, orNull(keyShown)]] : []), ...shown])
    };
    if (!label) return statement(table, [...first, gather, show], 1);
    const isTimed = group && 'unit' in group;
    const sort = order ? { [shown.at(-1)![0]]: order.isRising ? 1 : -1 } : { [label]: isTimed ? -1 : 1 };
    const limit = intent.limit ?? MOST_GROUPS;
    return statement(table, [...first, gather, show, { $sort: sort }, { $limit: limit }], limit);
  }

  /** Documents by what people know them by, with the names of what they belong to. */
  function list({ table, order, limit, asked }: Intent, first: Stage[]): Statement {
    const { columns: own, owners } = toShow(schema, table, asked);
    const columns = own.map(({ name }): [string, Expression] =>
      isInCents(name) ? [withoutCents(name), { $divide: [`$${name}`, 100] }] : [name, orNull(`$${name}`)]
    );
    const joins: Stage[] = [];
    const known = new Set(first.map((stage) => JSON.stringify(stage)));
    for (const [index, step] of owners.entries()) {
      const to = namedApart(step, schema);
      const stages = join(table, { ...step, to }, true);
      if (!known.has(JSON.stringify(stages[0]))) joins.push(...stages);
      columns.splice(index + 1, 0, [singular(to.label), orNull(called(table, to))]);
    }
    const sorted =
      order && order.place !== 'measure'
        ? field(table, order.place.table, order.place.column.name)
        : `$${markOf(table)}`;
    const sort = { $sort: { [sorted.slice(1)]: order?.isRising === false ? -1 : 1 } };
    // Only what is shown needs the names of others.
    const stages = [...first, sort, ...(limit ? [{ $limit: limit }] : []), ...joins];
    return statement(table, [...stages, { $replaceWith: Object.fromEntries(columns) }], limit ?? MOST_ROWS);
  }

  /** One aggregation over the collections of all places, each of which gives `place` and `value`. */
  function valuesOf(places: Place[], stagesOf: (column: string) => Stage[]): Statement {
    const [{ table: first }] = places;
    const pipelines = places.flatMap((place, index) => {
      const show = { $replaceWith: { place: { $literal: index }, value: '$_id', total: '$total' } };
      const pipeline = [...stagesOf(`$${place.column.name}`), show];
      // One aggregation stays within its database.
      return place.table.database === first.database ? [{ coll: place.table.name, pipeline }] : [];
    });
    const [{ pipeline }, ...others] = pipelines;
    return statement(first, [...pipeline, ...others.map((other) => ({ $unionWith: other }))], 1000);
  }

  return {
    write,
    newest: ({ table, column }) =>
      statement(table, [{ $group: { _id: null, newest: { $max: `$${column.name}` } } }], 1),
    categories: (places) =>
      valuesOf(places, (column) => [{ $limit: 20_000 }, { $group: { _id: column } }, { $limit: 40 }]),
    spelledLike: (places, texts, isPart) =>
      valuesOf(places, (column) => [
        {
          $match: {
            [column.slice(1)]: {
              $regex: `(${texts
                .map((text) =>
                  patternOf(text)
                    .replaceAll('%', '.*')
                    .replace(/[^\p{L}\p{N} .*]/gu, '.')
                )
                .join('|')})${isPart ? '' : '$'}`,
              $options: 'i'
            }
          }
        },
        { $group: { _id: column, total: { $sum: 1 } } },
        { $limit: MOST_SPELLED }
      ])
  };
}

/** Where a value stands once the documents that it belongs to have been joined. */
const field = (base: Table, table: Table, column: string) =>
  table === base ? `$${column}` : `$joined_${table.label}.${column}`;

/** People go by both their names. */
function called(base: Table, table: Table): Expression {
  const [first, last] = [firstNameOf(table), field(base, table, markOf(table))];
  return first ? { $concat: [field(base, table, first), ' ', last] } : last;
}

/** Of an order's lines, the average is that of orders. */
const average = (sum: string): Expression => ({ $round: [{ $divide: [`$${sum}`, { $size: '$each' }] }, 2] });

const orNull = (value: Expression, other: unknown = null) => ({ $ifNull: [value, other] });

function join(base: Table, { from, column, to, toColumn }: Reference, keepsAll = false): Stage[] {
  const as = `joined_${to.label}`;
  const localField = field(base, from, column).slice(1);
  return [
    { $lookup: { from: to.name, localField, foreignField: toColumn, as } },
    { $unwind: { path: `$${as}`, preserveNullAndEmptyArrays: keepsAll } }
  ];
}

/** The documents that belong to each, of which there should be none. */
function belonging(
  schema: Schema,
  base: Table,
  { place, path, date }: Extract<Filter, { is: 'without' }>
): Stage[] {
  let localField = field(base, place.table, place.column.name).slice(1);
  return path.toReversed().map(({ from, column: foreignField }, index, steps) => {
    const as = `of_${from.label}`;
    const dated = index === steps.length - 1 && date ? findPath(schema, from, date.table) : null;
    const pipeline = dated?.length ? { pipeline: dated.flatMap((step) => join(from, step)) } : {};
    const stage = { $lookup: { from: from.name, localField, foreignField, as, ...pipeline } };
    localField = `${as}.${steps[index + 1]?.toColumn}`;
    return stage;
  });
}

const within = (date: string, from?: string, to?: string): Expression => ({
  $and: [
    ...(from ? [{ $gte: [date, { $toDate: from }] }] : []),
    ...(to ? [{ $lt: [date, { $toDate: to }] }] : [])
  ]
});

function condition(filter: Filter, value: string): Expression {
  const unless = (isNegated: boolean | undefined, is: Expression) => (isNegated ? { $not: [is] } : is);
  switch (filter.is) {
    case 'one of': {
      // An order's number may be a number.
      const held = filter.place.column.kind === 'text' ? value : { $toString: value };
      return unless(filter.isNegated, { $in: [held, filter.values] });
    }
    case 'without': {
      const { path, of, period, date, isNegated, many } = filter;
      const [{ from }] = path;
      const each = (place: Place) => `$$each.${field(from, place.table, place.column.name).slice(1)}`;
      const times = period && date ? [within(each(date), period.from, period.to)] : [];
      const cond = { $and: [...times, ...of.map((inner) => condition(inner, each(inner.place)))] };
      const found = { $size: { $filter: { input: `$of_${from.label}`, as: 'each', cond } } };
      if (many) return { [COMPARED[many.than]]: [found, many.number] };
      return { [isNegated ? '$ne' : '$eq']: [found, 0] };
    }
    case 'not gone': {
      if (filter.place.column.kind !== 'text') return { $in: [orNull(value), [null, false, 0]] };
      const regex = `^(${signsOfGone(filter.place, filter.open).join('|')})`;
      return { $not: [{ $regexMatch: { input: { $ifNull: [value, ''] }, regex, options: 'i' } }] };
    }
    case 'above': {
      const other = value.replace(/[^.$]+$/, filter.other.name);
      const isKnown = { $and: [orNull(value, false), orNull(other, false)] };
      return { $and: [isKnown, { [filter.isNegated ? '$lte' : '$gt']: [value, other] }] };
    }
    case 'before':
      return filter.isNegated
        ? { $or: [{ $eq: [orNull(value), null] }, { $gte: [value, { $toDate: filter.day }] }] }
        : { $lt: [value, { $toDate: filter.day }] };
    case 'now': {
      const end = value.replace(/[^.$]+$/, filter.end.name);
      const until = { $toDate: filter.until };
      return { $and: [{ $lte: [value, { $toDate: filter.day }] }, { $gte: [orNull(end, until), until] }] };
    }
    case 'set':
      return unless(filter.isNegated, { $ne: [orNull(value), null] });
    case 'true':
      return unless(filter.isNegated, { $in: [value, [true, 1]] });
    default:
      return {
        [COMPARED[filter.is]]: [
          value,
          isInCents(filter.place.column.name) ? filter.number * 100 : filter.number
        ]
      };
  }
}
