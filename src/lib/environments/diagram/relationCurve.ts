import { CARD, type Point } from './erDiagram';

export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const overlaps = (one: Area, other: Area): boolean =>
  one.left < other.right && one.right > other.left && one.top < other.bottom && one.bottom > other.top;

function boxOf(...points: Point[]): Area {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
}

/** Begin, two control points and end. */
export type Curve = [Point, Point, Point, Point];

/** From one side of a card to the other, between the points that stand out of it. */
const ACROSS = CARD.width + 8;
const SHORTEST_REACH = 20;
const STEPS = 64;

/** From the right side of the one card to the left side of the other; the other way round for a table further left. */
export function relationCurve(from: Point, to: Point): Curve {
  const isBackwards = to.x + ACROSS < from.x;
  const start = isBackwards ? { x: from.x - ACROSS, y: from.y } : from;
  const end = isBackwards ? { x: to.x + ACROSS, y: to.y } : to;
  const reach = Math.max(SHORTEST_REACH, Math.abs(end.x - start.x) / 2) * (isBackwards ? -1 : 1);
  return [start, { x: start.x + reach, y: start.y }, { x: end.x - reach, y: end.y }, end];
}

export const pathOf = ([start, first, second, end]: Curve): string =>
  `M${start.x},${start.y} C${first.x},${first.y} ${second.x},${second.y} ${end.x},${end.y}`;

const between = (a: Point, b: Point, t: number): Point => ({
  x: a.x + (b.x - a.x) * t,
  y: a.y + (b.y - a.y) * t
});

/** The curve up to its point at `t`, and from there on. */
function split([a, b, c, d]: Curve, t: number): [Curve, Curve] {
  const [ab, bc, cd] = [between(a, b, t), between(b, c, t), between(c, d, t)];
  const [abc, bcd] = [between(ab, bc, t), between(bc, cd, t)];
  const middle = between(abc, bcd, t);
  return [
    [a, ab, abc, middle],
    [middle, bcd, cd, d]
  ];
}

function pointAt([a, b, c, d]: Curve, t: number): Point {
  const s = 1 - t;
  const weigh = (a: number, b: number, c: number, d: number) =>
    s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d;
  return { x: weigh(a.x, b.x, c.x, d.x), y: weigh(a.y, b.y, c.y, d.y) };
}

/** The part that may be seen in the area, or null. */
export function partWithin(curve: Curve, area: Area): Curve | null {
  // A curve never leaves the box around its four points.
  if (!overlaps(area, boxOf(...curve))) return null;
  const points = Array.from({ length: STEPS + 1 }, (_, step) => pointAt(curve, step / STEPS));
  const near = points.slice(1).map((point, step) => overlaps(area, boxOf(points[step], point)));
  const first = near.indexOf(true);
  if (first < 0) return null;
  const end = (near.lastIndexOf(true) + 1) / STEPS;
  const [untilEnd] = split(curve, end);
  return split(untilEnd, first / STEPS / end)[1];
}
