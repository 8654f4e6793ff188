import type { Conversation } from '../documents.ts';
import { storeExtract } from '../extracts/storage.ts';
import * as analyses from '../seedAnalyses.ts';
import * as sales from '../seedSales.ts';
import { TurnFailure, type Stage, type Turn } from './turn.ts';

type Scene = (turn: Turn, stage: Stage) => Promise<void>;

/** What a message plays that is only one of these words. */
const SCENES: Record<string, Scene> = {
  async 'ask me'(turn) {
    await turn.say('Gladly. Two short questions first, so that I look at the right figures.');
    await turn.askUser(QUESTIONS);
  },

  async chart(turn) {
    await turn.think('Two years of months want a line each; what makes up a quarter is best stacked.');
    const { input, result } = analyses.drawCharts();
    await turn.showTool('run_code', input, result);
    await turn.say(analyses.chartsText());
  },

  async dashboard(turn, stage) {
    const { input, result } = analyses.makeDashboard(stage, turn.conversation._id);
    await turn.showTool('run_code', input, result);
    await turn.say(sales.monthsText());
  },

  async report(turn, stage) {
    const { input, result } = analyses.makeReport(stage, turn.conversation._id);
    await turn.showTool('run_code', input, result);
    await turn.say('The report is ready to be saved as a PDF.');
  },

  async categorize(turn, stage) {
    const source = storeExtract(
      stage,
      { conversationId: turn.conversation._id, toolName: 'run_code', columns: sales.CUSTOMER_COLUMNS },
      sales.customers()
    );
    const { input, result } = sales.categorizeCall(source._id);
    await turn.showTool('categorize', input, result);
    await turn.say(sales.loyaltyText());
  },

  async 'long answer'(turn) {
    await turn.say(Array.from({ length: 12 }, (_, index) => writeChapter(index + 1)).join('\n\n'));
  },

  /** Stays under way for good, as when the backend lost it. */
  silent: () => new Promise(() => {})
};

/** They tell of the sample company, which is no answer about another database. */
const ABOUT_SAMPLE = ['chart', 'dashboard', 'report', 'categorize'];

/**
 * The scene that a message asks for. A language model takes such a word for a question as soon as there is a
 * conversation that it can belong to.
 */
export function chooseScene(
  { store, switches, providers }: Stage,
  { _id, connectionListId }: Conversation,
  message: string
): Scene | undefined {
  const { nextScene } = switches.agent;
  switches.agent.nextScene = null;
  if (nextScene) return findScene(nextScene);
  const isFirst = store.list('conversationMessages', (row) => row.conversationId === _id).length <= 1;
  const connectionIds = store.get('connectionLists', connectionListId)?.connectionIds ?? [];
  const isSample = connectionIds.some((id) => store.get('connections', id)?.isSample);
  const isFitting = isSample || !ABOUT_SAMPLE.includes(message.trim().toLowerCase());
  return isFitting && (isFirst || providers.length === 0) ? findScene(message) : undefined;
}

/** "fail" alone or with the code of the failure to play: "fail BYO_KEY_REQUIRED". */
const FAILURE = /^fail(?: ([A-Z_]+))?$/;

export function findScene(message: string): Scene | undefined {
  const [isFailure, code] = FAILURE.exec(message.trim()) ?? [];
  if (isFailure)
    return async (turn) => {
      await turn.say('I will begin with the');
      throw new TurnFailure('The model provider closed the connection.', code);
    };
  const name = message.trim().toLowerCase();
  return Object.hasOwn(SCENES, name) ? SCENES[name] : undefined;
}

const QUESTIONS = [
  {
    question: 'What would you like to see?',
    header: 'Figures',
    multiSelect: true,
    options: [
      { label: 'Orders by month', description: 'How often customers ordered' },
      { label: 'Revenue by country', description: 'What the orders brought in' },
      { label: 'Top products', description: '' }
    ]
  },
  {
    question: 'Of which year?',
    header: 'Year',
    multiSelect: false,
    allowOther: false,
    options: [
      { label: '2025', description: 'The latest' },
      { label: '2024', description: '' },
      { label: 'All', description: 'As far back as the data goes' }
    ]
  }
];

function writeChapter(number: number): string {
  return `## ${number}. What the figures say

Orders grew in every quarter of the three years, and the [last quarter](https://example.com/seasons) was always the strongest. Three things stand out:

- **Hotels** order less often, but more at a time.
- Returns stay below *four in a hundred* orders.
- The share $s = \\frac{r}{t}$ of regular customers keeps rising.

| Quarter | Orders | Change |
| --- | ---: | ---: |
| Q${(number % 4) + 1} | ${(310 + number * 17).toLocaleString('en')} | +${number + 2}% |
| Q${((number + 1) % 4) + 1} | ${(355 + number * 19).toLocaleString('en')} | +${number + 4}% |

\`\`\`sql
SELECT to_char(ordered_at, 'YYYY-"Q"Q') AS quarter, count(*) AS orders
FROM orders
GROUP BY 1
ORDER BY 1
\`\`\`

\\[ \\text{growth} = \\frac{\\text{orders}_{n}}{\\text{orders}_{n-1}} - 1 \\]`;
}
