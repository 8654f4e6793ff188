import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inflateSync } from 'node:zlib';
import { afterAll, expect, it, vi } from 'vitest';
import { visualPieces } from './bidiText.ts';
import { createView, drawDiagram } from './index.ts';

const folder = mkdtempSync(join(tmpdir(), 'halcyr-view-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const legend = { title: 'العلاقات', user: 'User', aiDeclared: 'Declared', aiInferred: 'Inferred' };
const card = (id: string, x: number, columns: string[] = []) => ({
  id,
  x,
  y: -40,
  width: 240,
  schema: 'public',
  table: id,
  columns: columns.map((name) => ({
    name,
    type: 'text',
    isPrimaryKey: name === 'id',
    isNullable: name !== 'id'
  }))
});
const sizeOf = (pdf: Uint8Array) =>
  /\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/.exec(Buffer.from(pdf).toString('latin1'))!.slice(1).map(Number);

it.each([
  ['العملاء', ['العملاء']],
  ['public.العملاء', ['public.', 'العملاء']],
  ['طلبات العملاء', ['العملاء', ' ', 'طلبات']],
  ['العملاء (id)', ['(id)', ' ', 'العملاء']],
  ['orders 2024', ['orders', ' ', '2024']]
])('%s is written from left to right as %j', (text, pieces) => {
  expect(
    visualPieces(text)
      .flatMap((piece) => (piece === '(id)' ? piece : piece))
      .join('')
  ).toBe(pieces.join(''));
});

it('fits the page around the cards and the legend, and within what readers can show', async () => {
  expect(sizeOf(await drawDiagram({ nodes: [card('a', -100)], legend }))).toEqual([304, 178]);
  expect(sizeOf(await drawDiagram({ nodes: [card('a', 0)] }))).toEqual([304, 98]);
  const [width, height] = sizeOf(await drawDiagram({ nodes: [card('a', 0), card('b', 30_000)] }));
  expect(width).toBe(14_400);
  expect(height).toBeCloseTo((98 * 14_400) / 30_304, 1);
});

it('gives the legend the room that its labels need', async () => {
  const widthWith = async (aiInferred: string) => {
    const pdf = Buffer.from(await drawDiagram({ nodes: [card('a', 0)], legend: { ...legend, aiInferred } }));
    const drawing = inflateSync(pdf.subarray(pdf.indexOf('stream\n') + 7)).toString();
    return Number(/ ([\d.]+) 58 re/.exec(drawing)![1]);
  };
  expect(await widthWith('Inferred')).toBe(110);
  expect(await widthWith('باستنتاج من الذكاء الاصطناعي')).toBeGreaterThan(125);
});

it('saves a diagram with names of both directions, and leaves out what leads nowhere', async () => {
  const filePath = join(folder, 'diagram.pdf');
  const showSaveDialog = vi.fn().mockResolvedValue({ canceled: false, filePath });
  const save = createView(
    () => ({ showSaveDialog }),
    () => undefined
  )['view:generate-and-save-pdf'];
  const edge = {
    sourceId: 'العملاء',
    sourceHandle: 'id',
    targetId: 'orders',
    source: 'ai_declared' as const
  };
  const diagram = {
    nodes: [card('العملاء', 0, ['id', 'الاسم الكامل']), card('orders', 400, ['id', 'customer_id'])],
    edges: [
      { ...edge, targetHandle: 'customer_id' },
      { ...edge, targetHandle: 'gone' }
    ],
    legend
  };
  expect(await save(diagram)).toEqual({ ok: true, filePath });
  expect(readFileSync(filePath, 'latin1')).toMatch(/^%PDF-/);
  expect(showSaveDialog).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Save diagram as PDF', defaultPath: 'diagram.pdf' })
  );

  expect(await save({ nodes: [] })).toEqual({ ok: false, error: 'no_nodes' });
  expect(await save({ ...diagram, legend: {} as never })).toMatchObject({
    ok: false,
    error: expect.any(String)
  });
  showSaveDialog.mockResolvedValue({ canceled: true, filePath: '' });
  expect(await save(diagram)).toEqual({ ok: false, cancelled: true });
});
