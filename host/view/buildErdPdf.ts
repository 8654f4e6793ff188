import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { buffer } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import PDFDocument from 'pdfkit';
import type { ErdPdfEdge, ErdPdfLegend, ErdPdfNode } from '../bridge/types.ts';
import { visualPieces } from './bidiText.ts';

/** In points, like every measure here. */
const ERD_PDF_LAYOUT = {
  pagePadding: 32,
  headerHeight: 22,
  rowHeight: 14,
  nodePaddingY: 6,
  titleFontSize: 10,
  columnFontSize: 8.5,
  typeFontSize: 7.5,
  edgeWidth: 1,
  legendWidth: 110,
  legendHeight: 58,
  legendPadding: 8,
  legendRowHeight: 11,
  legendTitleSize: 6.5,
  legendLabelSize: 7.5,
  legendLineLength: 18,
  legendLineGap: 6,
  legendStrip: 80
};
/** Many readers show nothing of a larger page. */
const LARGEST_PAGE = 14_400;

type Layout = typeof ERD_PDF_LAYOUT;
type Colour = [red: number, green: number, blue: number];

const rgb = (...parts: Colour): Colour => parts.map((part) => Math.round(part * 255)) as Colour;

const COLOURS = {
  bg: rgb(1, 1, 1),
  card: rgb(1, 1, 1),
  header: rgb(0.95, 0.95, 0.97),
  border: rgb(0.85, 0.85, 0.88),
  fg: rgb(0.1, 0.1, 0.12),
  muted: rgb(0.46, 0.45, 0.5),
  pk: rgb(0.85, 0.62, 0.13),
  edgeUser: rgb(0.1, 0.1, 0.12),
  edgeAiDeclared: rgb(0.49, 0.27, 0.86),
  edgeAiInferred: rgb(0.55, 0.55, 0.58)
};

/** How each kind of relationship is drawn, between tables and in the legend. */
const EDGES = {
  user: { colour: COLOURS.edgeUser, dash: null, sample: null },
  ai_declared: { colour: COLOURS.edgeAiDeclared, dash: [5, 3], sample: [4, 3] },
  ai_inferred: { colour: COLOURS.edgeAiInferred, dash: [1.5, 3], sample: [1.5, 2.5] }
} as const;

interface Card extends ErdPdfNode {
  height: number;
}

/** Where the diagram lies on its page. */
interface Placement {
  x(x: number): number;
  y(y: number): number;
}

/** The font lies beside the bundled host, and in its package while developing. */
function fontPath(): string {
  const bundled = fileURLToPath(new URL('./fonts/NotoSansArabic.ttf', import.meta.url));
  if (existsSync(bundled)) return bundled;
  return createRequire(import.meta.url).resolve(
    '@expo-google-fonts/noto-sans-arabic/400Regular/NotoSansArabic_400Regular.ttf'
  );
}

let fontBytes: Buffer | undefined;
const loadFontBytes = () => (fontBytes ??= readFileSync(fontPath()));

/** Draws on one page; the origin is the upper left corner. */
class Drawing {
  constructor(readonly pdf: PDFKit.PDFDocument) {}

  box(x: number, y: number, width: number, height: number, fill: Colour, border?: Colour): void {
    this.pdf.rect(x, y, width, height);
    if (border) this.pdf.lineWidth(0.75).fillAndStroke(fill, border);
    else this.pdf.fill(fill);
  }

  line(
    x1: number,
    y: number,
    x2: number,
    width: number,
    colour: Colour,
    dash?: readonly number[] | null
  ): void {
    this.pdf.moveTo(x1, y).lineTo(x2, y);
    this.stroke(width, colour, dash);
  }

  stroke(width: number, colour: Colour, dash?: readonly number[] | null): void {
    this.pdf.lineWidth(width);
    if (dash) this.pdf.dash(dash[0], { space: dash[1] });
    else this.pdf.undash();
    this.pdf.stroke(colour);
    this.pdf.undash();
  }

  /** `baseline` is the height at which the letters stand. */
  text(text: string, x: number, baseline: number, size: number, colour: Colour): void {
    this.pdf.fontSize(size).fillColor(colour);
    for (const piece of visualPieces(text)) {
      this.pdf.text(piece, x, baseline, { lineBreak: false, baseline: 'alphabetic' });
      x += this.pdf.widthOfString(piece);
    }
  }

  widthOf(text: string, size: number): number {
    this.pdf.fontSize(size);
    return visualPieces(text).reduce((width, piece) => width + this.pdf.widthOfString(piece), 0);
  }
}

function drawErdEdges(
  drawing: Drawing,
  cards: Map<string, Card>,
  edges: ErdPdfEdge[],
  layout: Layout,
  at: Placement
): void {
  /** The point at which a relationship leaves a card. */
  const anchor = (card: Card, column: string, isRight: boolean) => {
    const row = card.columns.findIndex(({ name }) => name === column);
    const { headerHeight, nodePaddingY, rowHeight } = layout;
    return {
      isMissing: row < 0,
      x: at.x(card.x + (isRight ? card.width : 0)),
      y: at.y(card.y + headerHeight + nodePaddingY + (row + 0.5) * rowHeight)
    };
  };
  for (const { sourceId, sourceHandle, targetId, targetHandle, source: kind } of edges) {
    const source = cards.get(sourceId);
    const target = cards.get(targetId);
    if (!source || !target) continue;
    const leavesRight = target.x + target.width / 2 >= source.x + source.width / 2;
    const from = anchor(source, sourceHandle, leavesRight);
    const to = anchor(target, targetHandle, !leavesRight);
    if (from.isMissing || to.isMissing) continue;
    const reach = Math.max(20, Math.abs(to.x - from.x) / 2) * (leavesRight ? 1 : -1);
    drawing.pdf.moveTo(from.x, from.y).bezierCurveTo(from.x + reach, from.y, to.x - reach, to.y, to.x, to.y);
    const { colour, dash } = EDGES[kind] ?? EDGES.user;
    drawing.stroke(layout.edgeWidth, colour, dash);
  }
}

function drawErdNodes(drawing: Drawing, cards: Iterable<Card>, layout: Layout, at: Placement): void {
  const { headerHeight, nodePaddingY, rowHeight } = layout;
  for (const { x, y, width, height, schema, table, columns } of cards) {
    const [left, top] = [at.x(x), at.y(y)];
    drawing.box(left, top, width, height, COLOURS.card, COLOURS.border);
    drawing.box(left, top, width, headerHeight, COLOURS.header);
    drawing.line(left, top + headerHeight, left + width, 0.5, COLOURS.border);
    const title = schema ? `${schema}.${table}` : table || '(table)';
    drawing.text(title, left + 8, top + headerHeight - 6, layout.titleFontSize, COLOURS.fg);

    columns.forEach(({ name, type, isPrimaryKey, isNullable }, index) => {
      const baseline = top + headerHeight + nodePaddingY + (index + 1) * rowHeight - 4;
      if (isPrimaryKey) drawing.pdf.circle(left + 8, baseline - 2.5, 2).fill(COLOURS.pk);
      drawing.text(name ?? '', left + 16, baseline, layout.columnFontSize, COLOURS.fg);
      const typeText = `${type ?? ''}${isNullable ? '?' : ''}`;
      if (!typeText) return;
      const start = left + width - drawing.widthOf(typeText, layout.typeFontSize) - 8;
      drawing.text(typeText, start, baseline, layout.typeFontSize, COLOURS.muted);
    });
  }
}

function drawErdLegend(
  drawing: Drawing,
  legend: ErdPdfLegend,
  layout: Layout,
  right: number,
  bottom: number
): void {
  const { legendWidth, legendHeight, legendPadding, legendRowHeight, legendTitleSize, legendLabelSize } =
    layout;
  const labelStart = legendPadding + layout.legendLineLength + layout.legendLineGap;
  const labels = [legend.user, legend.aiDeclared, legend.aiInferred];
  const widest = Math.max(...labels.map((label) => drawing.widthOf(label, legendLabelSize)));
  // Some languages need more room.
  const boxWidth = Math.max(legendWidth, labelStart + widest + legendPadding);
  const left = right - boxWidth;
  const top = bottom - legendHeight;
  drawing.box(left, top, boxWidth, legendHeight, COLOURS.card, COLOURS.border);
  const start = left + legendPadding;
  const titleBaseline = top + legendPadding + legendTitleSize - 1;
  drawing.text(legend.title.toUpperCase(), start, titleBaseline, legendTitleSize, COLOURS.muted);
  const rows = [
    [legend.user, EDGES.user],
    [legend.aiDeclared, EDGES.ai_declared],
    [legend.aiInferred, EDGES.ai_inferred]
  ] as const;
  rows.forEach(([label, { colour, sample }], index) => {
    const middle = top + legendPadding + legendTitleSize + 4 + (index + 0.5) * legendRowHeight;
    const end = start + layout.legendLineLength;
    drawing.line(start, middle, end, layout.edgeWidth, colour, sample);
    const baseline = middle + legendLabelSize / 2 - 1;
    drawing.text(label, left + labelStart, baseline, legendLabelSize, COLOURS.fg);
  });
}

/** A diagram as a PDF of one page, always light, with the cards where the canvas has them. */
export async function buildErdPdf(
  nodes: ErdPdfNode[],
  edges: ErdPdfEdge[],
  legend?: ErdPdfLegend
): Promise<Uint8Array> {
  const layout = ERD_PDF_LAYOUT;
  const { pagePadding, headerHeight, nodePaddingY, rowHeight, legendStrip } = layout;
  const cards = nodes.map((node): Card => {
    const columns = Array.isArray(node.columns) ? node.columns : [];
    const height = headerHeight + 2 * nodePaddingY + rowHeight * columns.length;
    return { ...node, columns, height };
  });
  let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y, width, height } of cards) {
    minX = Math.min(minX, x);
    minY = Math.min(minY, y);
    maxX = Math.max(maxX, x + width);
    maxY = Math.max(maxY, y + height);
  }
  const width = maxX - minX + 2 * pagePadding;
  const height = maxY - minY + 2 * pagePadding + (legend ? legendStrip : 0);
  const scale = Math.min(1, LARGEST_PAGE / Math.max(width, height));

  const pdf = new PDFDocument({
    size: [width * scale, height * scale],
    margin: 0,
    font: loadFontBytes() as never
  });
  const bytes = buffer(pdf);
  pdf.scale(scale);
  const drawing = new Drawing(pdf);
  const at = { x: (x: number) => x - minX + pagePadding, y: (y: number) => y - minY + pagePadding };
  drawing.box(0, 0, width, height, COLOURS.bg);
  const byId = new Map(cards.map((card) => [card.id, card]));
  drawErdEdges(drawing, byId, edges, layout, at);
  drawErdNodes(drawing, cards, layout, at);
  if (legend) drawErdLegend(drawing, legend, layout, width - pagePadding, height - pagePadding);
  pdf.end();
  return bytes;
}
