import type { Schema, Table } from '../catalogue.ts';
import { columnsToShow, isDiscountPercent, isInCents, keyOf, nameOf, signsOfGone } from './conventions.ts';
import type { Place } from './mentions.ts';
import type { Unit } from './periods.ts';
import {
  MOST_GROUPS,
  MOST_ROWS,
  columnOf,
  isCompared,
  labelOf,
  patternOf,
  type Statement,
  type StatementWriter
} from './statement.ts';
import { isDistinct, labelOfGroup, type Filter, type Intent } from './understanding/intent.ts';

type Stage = Record<string, unknown>;
type Expression = unknown;

const UNITS: Record<Unit, (date: string) => Expression> = {
  day: (date) => ({ $dateToString: { date, format: '%Y-%m-%d' } }),
  week: (date) => ({ $dateToString: { date, format: '%G-W%V' } }),
  month: (date) => ({ $dateToString: { date, format: '%Y-%m' } }),
  quarter: (date) => {
    const number = { $ceil: { $divide: [{ $month: date }, 3] } };
    return { $concat: [{ $dateToString: { date, format: '%Y-Q' } }, { $toString: { $toInt: number } }] };
  },
  year: (date) => ({ $dateToString: { date, format: '%Y' } })
};

/** Each collection is asked by itself: what would take several finds no way from one to the other. */
export const withoutReferences = (schema: Schema): Schema => ({ ...schema, references: [] });

/** Writes aggregations for MongoDB, whose collections hold documents instead of rows. */
export function createPipelineWriter(): StatementWriter {
  const statement = (table: Table, pipeline: Stage[], limit: number): Statement => ({
    query: { operation: 'aggregate', database: table.database, collection: table.name, pipeline },
    limit
  });

  function write(intent: Intent): Statement {
    const { table, measure, group, filters, periods, date, order } = intent;
    const times = date ? periods.map(({ from, to }) => within(at(date), from, to)) : [];
    // Who has no value is neither the first nor the last.
    const ranked = order && order.place !== 'measure' && intent.limit ? [at(order.place)] : [];
    const wanted = [
      ...filters.filter((filter) => filter !== measure?.part).map(condition),
      ...ranked.map((value) => ({ $ne: [orNull(value), null] })),
      ...(times.length > 0 ? [{ $or: times }] : [])
    ];
    const first = wanted.length > 0 ? [{ $match: { $expr: { $and: wanted } } }] : [];
    if (!measure) return list(intent, first);

    const figures = measure.columns.map((column) => {
      if (isDiscountPercent(column)) return { $subtract: [1, { $divide: [orNull(`$${column}`, 0), 100] }] };
      return isInCents(column) ? { $divide: [`$${column}`, 100] } : `$${column}`;
    });
    const figure = figures.length > 1 ? { $multiply: figures } : (figures[0] ?? 1);
    const calculate = (only?: Expression) => {
      const value = only ? { $cond: [only, figure, null] } : figure;
      if (isDistinct(measure)) return { $addToSet: value };
      return { [measure.how === 'avg' ? '$avg' : '$sum']: value };
    };
    /** The results by their names: how each is gathered, and what is made of it. */
    const part = measure.part && condition(measure.part);
    const results: [name: string, gathered: Expression, shown?: Expression][] = part
      ? [
          ['matching', { $sum: { $cond: [part, 1, 0] } }],
          ['all_rows', { $sum: 1 }],
          ['percent', { $avg: { $cond: [part, 100, 0] } }, { $round: ['$percent', 1] }]
        ]
      : isCompared(intent)
        ? periods.map((period, index) => [columnOf(period), calculate(times[index])])
        : [[labelOf(intent), calculate()]];
    const shown = results.map(([name, , made]): [string, Expression] => {
      if (made) return [name, made];
      if (isDistinct(measure)) return [name, { $size: { $setDifference: [`$${name}`, [null]] } }];
      return [name, measure.how === 'avg' ? { $round: [`$${name}`, 2] } : `$${name}`];
    });

    const key =
      group && ('unit' in group ? UNITS[group.unit](at(date!)) : 'place' in group && at(group.place));
    const gather = { $group: { _id: key ?? null, ...Object.fromEntries(results) } };
    if (!group) return statement(table, [...first, gather, { $replaceWith: Object.fromEntries(shown) }], 1);
    const label = labelOfGroup(group, table);
    const show = { $replaceWith: { [label]: orNull('$_id'), ...Object.fromEntries(shown) } };
    const isTimed = 'unit' in group;
    const sort = order ? { [shown.at(-1)![0]]: order.isRising ? 1 : -1 } : { [label]: isTimed ? -1 : 1 };
    const limit = intent.limit ?? MOST_GROUPS;
    return statement(table, [...first, gather, show, { $sort: sort }, { $limit: limit }], limit);
  }

  /** Documents by what people know them by. */
  function list({ table, order, limit, asked }: Intent, first: Stage[]): Statement {
    const columns = columnsToShow(table, asked).map(({ name }) => [name, orNull(`$${name}`)]);
    const sorted =
      order && order.place !== 'measure' ? order.place.column.name : (nameOf(table) ?? keyOf(table));
    const sort = { $sort: { [sorted]: order?.isRising === false ? -1 : 1 } };
    const stages = [...first, sort, ...(limit ? [{ $limit: limit }] : [])];
    return statement(table, [...stages, { $replaceWith: Object.fromEntries(columns) }], limit ?? MOST_ROWS);
  }

  /** One aggregation over the collections of all places, each of which gives `place` and `value`. */
  function valuesOf(places: Place[], stagesOf: (column: string) => Stage[]): Statement {
    const [{ table: first }] = places;
    const pipelines = places.flatMap((place, index) => {
      const show = { $replaceWith: { place: { $literal: index }, value: '$_id' } };
      const pipeline = [...stagesOf(`$${place.column.name}`), show];
      // One aggregation stays within its database.
      return place.table.database === first.database ? [{ coll: place.table.name, pipeline }] : [];
    });
    const [{ pipeline }, ...others] = pipelines;
    return statement(first, [...pipeline, ...others.map((other) => ({ $unionWith: other }))], 1000);
  }

  return {
    write,
    newest: (place) => statement(place.table, [{ $group: { _id: null, newest: { $max: at(place) } } }], 1),
    categories: (places) =>
      valuesOf(places, (column) => [{ $limit: 20_000 }, { $group: { _id: column } }, { $limit: 40 }]),
    spelledLike: (places, texts) =>
      valuesOf(places, (column) => [
        {
          $match: {
            [column.slice(1)]: {
              $regex: `(${texts.map((text) => patternOf(text).replace(/[^\p{L}\p{N} ]/gu, '.')).join('|')})$`,
              $options: 'i'
            }
          }
        },
        { $group: { _id: column } },
        { $limit: 20 }
      ])
  };
}

const at = ({ column }: Place) => `$${column.name}`;

const orNull = (value: Expression, other: unknown = null) => ({ $ifNull: [value, other] });

const within = (date: string, from?: string, to?: string): Expression => ({
  $and: [
    ...(from ? [{ $gte: [date, { $toDate: from }] }] : []),
    ...(to ? [{ $lt: [date, { $toDate: to }] }] : [])
  ]
});

function condition(filter: Filter): Expression {
  const { place, isNegated } = filter;
  const value = at(place);
  const unless = (is: Expression) => (isNegated ? { $not: [is] } : is);
  switch (filter.is) {
    case 'one of':
      // An order's number may be a number.
      return unless({ $in: [place.column.kind === 'text' ? value : { $toString: value }, filter.values] });
    case 'not gone': {
      if (place.column.kind !== 'text') return { $in: [orNull(value), [null, false, 0]] };
      const regex = `^(${signsOfGone(place).join('|')})`;
      return { $not: [{ $regexMatch: { input: orNull(value, ''), regex, options: 'i' } }] };
    }
    case 'before':
      return within(value, undefined, filter.day);
    case 'set':
      return unless({ $ne: [orNull(value), null] });
    case 'true':
      return unless({ $in: [value, [true, 1]] });
    case 'over':
    case 'under': {
      const number = isInCents(place.column.name) ? filter.number * 100 : filter.number;
      return { [filter.is === 'over' ? '$gt' : '$lt']: [value, number] };
    }
    default:
      throw new Error('Only the rows of one collection can be asked.');
  }
}
