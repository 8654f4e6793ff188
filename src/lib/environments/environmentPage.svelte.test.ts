import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../../app.css';
import { answer, answers, client, signIn } from '$lib/data/convex/testing/dataService.svelte';
import ErDiagramCanvas from './diagram/ErDiagramCanvas.svelte';
import EnvironmentView from './EnvironmentView.svelte';
import EnvironmentVisibilityButton from './EnvironmentVisibilityButton.svelte';

vi.mock('convex-svelte', () => import('$lib/data/convex/testing/dataService.svelte'));
vi.mock('$app/state', () => ({ page: { data: {} } }));

const ENVIRONMENT = {
  _id: 'env',
  name: 'Sales',
  connectionIds: [],
  summaryFull: ' \n',
  summaryGeneratedAt: 0
};
const column = (name: string) => ({ name, type: 'integer', isPrimaryKey: name === 'id', isNullable: false });
const DIAGRAM = {
  nodes: [
    {
      schema: 'public',
      table: 'orders',
      position: { x: 0, y: 0 },
      columns: [column('id'), column('customer_id')]
    },
    { table: 'customers', position: { x: 400, y: 0 }, columns: [column('id')] }
  ],
  edges: [
    {
      id: 'r',
      fromSchema: 'public',
      fromTable: 'orders',
      fromColumn: 'customer_id',
      toTable: 'customers',
      toColumn: 'id',
      source: 'ai_declared',
      reason: ''
    }
  ]
};

beforeEach(() => {
  vi.resetAllMocks();
  client.mutation.mockResolvedValue(null);
  answers.clear();
  signIn();
  answer({ 'connectionLists:get': ENVIRONMENT, 'erDiagrams:getByConnectionListId': null });
});
afterEach(() => vi.unstubAllGlobals());

it('opens the section of the address, and tells when there is nothing yet', async () => {
  const screen = await render(EnvironmentView, { connectionListId: 'env', section: 'diagram' });
  await expect.element(screen.getByText('No tables yet')).toBeVisible();
  await screen.rerender({ section: 'Diagram' });
  await expect.element(screen.getByText('No activity yet')).toBeVisible();
  await expect.element(screen.getByText(/^Updated/)).not.toBeInTheDocument();

  const rail = screen.getByRole('navigation', { name: 'Environment sections' });
  await rail.getByRole('button', { name: 'Memories' }).click();
  await expect.element(screen.getByRole('heading', { name: 'Memories' }).first()).toBeVisible();
  answer({ 'connectionLists:get': null });
  await expect.element(screen.getByText(/doesn't exist or you don't have access/)).toBeVisible();
  await expect
    .element(rail.getByRole('button', { name: 'Memories' }))
    .toHaveAttribute('aria-current', 'page');
});

it('takes an environment out of the sidebar, and back', async () => {
  answer({ 'connectionListSubscriptions:list': [{ connectionListId: 'env' }] });
  const screen = await render(EnvironmentVisibilityButton, { connectionListId: 'env' });
  const button = screen.getByRole('button');
  let finish = (_answer: null) => {};
  client.mutation.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  await button.click();
  await expect.element(button).toHaveAttribute('aria-disabled', 'true');
  await expect.element(button).toHaveTextContent('Hide');
  answer({ 'connectionListSubscriptions:list': [] });
  finish(null);
  await expect.element(button).toHaveTextContent('Unhide');
  await expect.element(button).toHaveAttribute('aria-disabled', 'false');
  expect(client.mutation).toHaveBeenCalledExactlyOnceWith(expect.anything(), { connectionListId: 'env' });
});

it('moves a table by the keyboard too, and exports the diagram as it stands, or tells that it could not', async () => {
  const generateAndSavePdf = vi.fn(async (_diagram: object): Promise<object> => ({
    ok: true,
    filePath: '/a.pdf'
  }));
  vi.stubGlobal('hostBridge', { view: { generateAndSavePdf } });
  vi.spyOn(console, 'error').mockReturnValue();
  answer({ 'erDiagrams:getByConnectionListId': DIAGRAM });
  client.mutation.mockRejectedValue(new Error('refused'));
  const screen = await render(ErDiagramCanvas, { connectionListId: 'env', diagramName: 'Sales' });
  screen.container.style.height = '600px';
  const card = screen.getByRole('group', { name: 'customers', exact: true });
  await expect.element(card).toBeInTheDocument();
  (card.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}{ArrowRight}');
  await expect
    .poll(() => client.mutation.mock.lastCall?.[1])
    .toEqual({ connectionListId: 'env', table: 'customers', x: expect.any(Number), y: 0 });
  const { x } = client.mutation.mock.lastCall![1] as { x: number };
  expect(x).toBeGreaterThan(400);

  await screen.getByRole('button', { name: 'Export PDF' }).click();
  await expect
    .poll(() => generateAndSavePdf.mock.lastCall?.[0])
    .toMatchObject({
      defaultFilename: 'Sales-diagram.pdf',
      nodes: [
        { id: 'public::orders', x: 0, width: 240, schema: 'public' },
        { id: '::customers', x, columns: [column('id')] }
      ],
      edges: [{ sourceId: 'public::orders', sourceHandle: 'customer_id', source: 'ai_declared' }],
      legend: { title: 'Relationships', user: 'Confirmed' }
    });

  generateAndSavePdf.mockResolvedValueOnce({ ok: false, error: 'The disk is full.' });
  await screen.getByRole('button', { name: 'Export PDF' }).click();
  await expect.element(screen.getByText('This file could not be saved. Try again.')).toBeInTheDocument();
});

it('connects columns whatever their names hold, and whoever else has them', async () => {
  const name = 'size "24\\"\n50%';
  const [orders, customers] = DIAGRAM.nodes;
  const table = { ...orders, schema: name, table: name, columns: [column(name), column(name)] };
  const nodes = [table, customers, { ...customers, position: undefined }];
  answer({ 'erDiagrams:getByConnectionListId': { nodes, edges: [] } });
  const screen = await render(ErDiagramCanvas, { connectionListId: 'env' });
  screen.container.style.height = '600px';
  const points = () => screen.container.querySelectorAll<HTMLElement>('.svelte-flow__handle');
  await expect.poll(() => points().length).toBe(4);
  points()[3].click();
  points()[0].click();
  await expect
    .poll(() => client.mutation.mock.lastCall?.[1])
    .toMatchObject({
      fromTable: 'customers',
      fromColumn: 'id',
      toSchema: name,
      toTable: name,
      toColumn: name
    });
});
