import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { expect, it } from 'vitest';
import { useApplication } from './support/useApplication.ts';

const app = useApplication();

it('another agent registers by the line of the dialog, asks, and the answer also stands in the window', async () => {
  const { page } = app;
  await page.getByRole('button', { name: /Maya/ }).click();
  await page.getByRole('menuitem', { name: 'Help' }).click();
  await page.getByRole('menuitem', { name: 'Set up MCP' }).click();
  const line = await page.getByText(/^claude mcp add/).textContent();
  const [, url, token] = line!.match(/(http:\S+) --header "Authorization: (Bearer \w+)"/)!;
  expect(url).toBe(`http://127.0.0.1:${app.mcpPort}/mcp`);
  expect(token).toBe(`Bearer ${readFileSync(join(app.dataFolder, 'mcp-auth-token'), 'utf8')}`);
  await app.picture('other-agents');
  await page.keyboard.press('Escape');

  const client = new Client({ name: 'analyst', version: '1' });
  await client.connect(
    new StreamableHTTPClientTransport(new URL(url), { requestInit: { headers: { Authorization: token } } })
  );
  const call = async (name: string, args: object) => {
    const { content } = await client.callTool({ name, arguments: { ...args } });
    return (content as { text: string }[]).map(({ text }) => text);
  };
  const [workspaces] = await call('list_workspaces', {});
  const [{ workspaceId }] = JSON.parse(workspaces);
  const [environments] = await call('list_environments', { workspaceId });
  const [{ environmentId }] = JSON.parse(environments);
  const [answer, details] = await call('ask', { environmentId, question: 'How many customers are there?' });
  expect(answer).toMatch(/\*\*\d+\*\*/);
  expect(JSON.parse(details)).toMatchObject({ timedOut: false, warnings: [] });
  await client.close();

  await page.goto(`${new URL(page.url()).origin}/chat/${JSON.parse(details).conversationId}`);
  await page.getByText('How many customers are there?').first().waitFor();
});
