import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Row } from '../scripts/bench.ts';
import { startApplication, type Application } from '../tests/support/application.ts';
import { median, ms, timed } from './_times.ts';

/** Too heavy to be installed with the project. */
const REFERENCE = '@bytebase/dbhub@0.21.2';
const ROUNDS = 6;
const MOST_ADDED = 10;
const QUESTION_LIMIT = 300;

/** For each our agent reads the catalogue and then asks the database once. */
const QUESTIONS = [
  'How many customers do we have?',
  'Top 5 customers by revenue',
  'Show me revenue by month',
  'Which products sell best?',
  'How many orders are there?',
  'Revenue by country',
  'Average order value',
  'Show me the latest orders',
  'Which city has the most customers?',
  'Orders by status'
];

async function connectToHost({ mcpPort, dataFolder }: Application): Promise<Client> {
  const client = new Client({ name: 'bench', version: '1' });
  const headers = { Authorization: `Bearer ${readFileSync(join(dataFolder, 'mcp-auth-token'), 'utf8')}` };
  const url = new URL(`http://127.0.0.1:${mcpPort}/mcp`);
  await client.connect(new StreamableHTTPClientTransport(url, { requestInit: { headers } }));
  return client;
}

/** Another server of the same protocol, which hands statements straight to the database. */
async function connectToReference({ dataFolder, services }: Application): Promise<Client> {
  const config = join(dataFolder, 'reference.toml');
  const source = `[[sources]]\nid = "db"\ndsn = ${JSON.stringify(services.sampleDatabaseUri)}\n`;
  writeFileSync(config, `${source}[[tools]]\nname = "execute_sql"\nsource = "db"\nreadonly = true\n`);
  const client = new Client({ name: 'bench', version: '1' });
  const args = ['--yes', REFERENCE, '--transport', 'stdio', '--config', config];
  await client.connect(new StdioClientTransport({ command: 'npx', args, stderr: 'ignore' }), {
    timeout: 180_000
  });
  return client;
}

async function call(client: Client, name: string, args: Record<string, unknown>): Promise<string> {
  const { content, isError } = await client.callTool({ name, arguments: args });
  const [{ text }] = content as { text: string }[];
  if (isError) throw new Error(text);
  return text;
}

/** What an outside agent waits for here, beside a server that only hands on its statements. */
export async function run(): Promise<Row[]> {
  const app = await startApplication();
  const { switches, store } = app.services;
  switches.agent.fullSpeed = true;
  const clients: Client[] = [];
  try {
    const host = await connectToHost(app);
    clients.push(host);
    const reference = await connectToReference(app);
    clients.push(reference);
    const environmentId = store.list('connectionLists')[0]._id;
    const added: number[] = [];
    const alone: number[] = [];
    const arrivals: number[] = [];
    // The first round loads what is needed.
    for (let round = 0; round <= ROUNDS; round++)
      for (const question of QUESTIONS) {
        let arrived = 0;
        let requested = 0;
        let read = 0;
        let bare = 0;
        let sql = '';
        switches.agent.beforeFrame = async ({ type, toolName, input }) => {
          if (type === 'message_sent') arrived = performance.now();
          if (toolName !== 'read') return;
          if (type === 'tool_call_request') ({ sql } = input as { sql: string });
          if (type === 'tool_call_complete') read = performance.now() - requested;
          // In the middle of the turn too, when the machine is as busy, and in turns the first of both.
          if (type === (round % 2 ? 'tool_call_request' : 'tool_call_complete'))
            bare = await timed(() => call(reference, 'execute_sql', { sql }));
          if (type === 'tool_call_request') requested = performance.now();
        };
        const asked = performance.now();
        await call(host, 'ask', { environmentId, question });
        if (round === 0) continue;
        arrivals.push(arrived - asked);
        alone.push(bare);
        added.push(read - bare);
      }
    const usual = median(added);
    const arrival = median(arrivals);
    return [
      { name: `${REFERENCE}: one of ten statements, median`, value: ms(median(alone)) },
      {
        name: 'What the same read takes longer through the host, median',
        value: ms(usual),
        aim: `at most ${MOST_ADDED} ms`,
        holds: usual <= MOST_ADDED
      },
      {
        name: "From another agent's question to its arrival at ours, median",
        value: ms(arrival),
        aim: `within ${QUESTION_LIMIT} ms`,
        holds: arrival <= QUESTION_LIMIT
      }
    ];
  } finally {
    await Promise.all(clients.map((client) => client.close()));
    await app.stop();
  }
}
