import { createRequire } from 'node:module';
import { join } from 'node:path';

const require = createRequire(import.meta.url);

export interface Report {
  title: string;
  lead: string;
  sections: ReportSection[];
}

export type ReportSection =
  | { kind: 'figures'; figures: { title: string; value: string; note: string }[] }
  | { kind: 'bars'; title: string; bars: { label: string; value: number; text: string }[] }
  /** The first column is named, the others hold figures. */
  | { kind: 'table'; title: string; columns: string[]; rows: string[][] };

const COLORS = { text: '#231f24', muted: '#6b6570', line: '#dcd8dd', bar: '#2563eb' };
const MARGIN = 56;
const ROW = 16;

/** Draws a report on A4 pages, in the application's own type. */
export function writePdf({ title, lead, sections }: Report): { file: Buffer; pages: number } {
  // Loading it takes a while, and few starts need it.
  const PDFDocument = require('pdfkit') as typeof import('pdfkit');
  const fonts = join(require.resolve('@fontsource/ibm-plex-sans/package.json'), '../files');
  const document = new PDFDocument({ size: 'A4', margin: MARGIN, info: { Title: title } });
  for (const [name, weight] of Object.entries({ plain: 400, bold: 600 }))
    document.registerFont(name, join(fonts, `ibm-plex-sans-latin-${weight}-normal.woff`));
  const width = document.page.width - 2 * MARGIN;
  let pages = 1;
  document.on('pageAdded', () => pages++);

  const write = (
    text: string,
    font: 'plain' | 'bold',
    size: number,
    color: string,
    x: number,
    y: number,
    options: PDFKit.Mixins.TextOptions = {}
  ) => document.font(font).fontSize(size).fillColor(color).text(text, x, y, options);

  /** Begins a new page where the next piece would not fit. */
  const makeRoom = (height: number) => {
    if (document.y + height > document.page.height - MARGIN) document.addPage();
  };

  const writeHeading = (text: string, height: number) => {
    makeRoom(height + 44);
    write(text, 'bold', 13, COLORS.text, MARGIN, document.y + 22);
    document.y += 8;
  };

  write(title, 'bold', 24, COLORS.text, MARGIN, MARGIN);
  write(lead, 'plain', 11, COLORS.muted, MARGIN, document.y + 6, { width: width * 0.8, lineGap: 3 });
  for (const section of sections) {
    if (section.kind === 'figures') {
      const top = document.y + 24;
      const step = width / section.figures.length;
      section.figures.forEach((figure, index) => {
        const x = MARGIN + index * step;
        write(figure.title, 'plain', 10, COLORS.muted, x, top);
        write(figure.value, 'bold', 19, COLORS.text, x, top + 14);
        write(figure.note, 'plain', 9, COLORS.muted, x, top + 40);
      });
    } else if (section.kind === 'bars') {
      writeHeading(section.title, section.bars.length * ROW);
      const most = Math.max(...section.bars.map(({ value }) => value));
      for (const { label, value, text } of section.bars) {
        const { y } = document;
        write(label, 'plain', 10, COLORS.text, MARGIN, y);
        document.rect(MARGIN + 90, y + 2, ((width - 170) * value) / most, 10).fill(COLORS.bar);
        write(text, 'plain', 10, COLORS.text, MARGIN, y, { width, align: 'right' });
        document.y = y + ROW;
      }
    } else {
      writeHeading(section.title, Math.min(section.rows.length, 8) * ROW);
      const first = width * 0.4;
      const step = (width - first) / (section.columns.length - 1);
      [section.columns, ...section.rows].forEach((cells, row) => {
        makeRoom(ROW);
        const { y } = document;
        cells.forEach((cell, index) => {
          const isName = index === 0;
          const x = isName ? MARGIN : MARGIN + first + (index - 1) * step;
          const options = { width: isName ? first : step, align: isName ? 'left' : 'right' } as const;
          write(
            cell,
            row === 0 ? 'bold' : 'plain',
            10,
            row === 0 ? COLORS.muted : COLORS.text,
            x,
            y,
            options
          );
        });
        document
          .moveTo(MARGIN, y + ROW - 4)
          .lineTo(MARGIN + width, y + ROW - 4)
          .lineWidth(0.5)
          .stroke(COLORS.line);
        document.y = y + ROW;
      });
    }
  }
  document.end();
  // Since Node.js 26 each call gives one piece.
  const pieces: Buffer[] = [];
  for (let piece; (piece = document.read() as Buffer | null);) pieces.push(piece);
  return { file: Buffer.concat(pieces), pages };
}
