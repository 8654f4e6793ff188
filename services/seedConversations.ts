import { randomUUID } from 'node:crypto';
import { RULES_MODEL, type MessageBlock } from '@halcyr/shared/messages';
import type { ConnectionList, Conversation, ConversationMessage, Extract, User } from './documents.ts';
import { shareAnswer } from './extracts/shares.ts';
import { storeExtract } from './extracts/storage.ts';
import { makeDashboard, makeReport } from './seedAnalyses.ts';
import { OPEN_INVOICES_SQL, openInvoices, openInvoicesText } from './seedLedger.ts';
import type { ServiceContext } from './service.ts';
import * as sales from './seedSales.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

const text = (content: string): MessageBlock => ({ type: 'text', text: content });

function toolCall(toolName: string, input: object, result: object): MessageBlock[] {
  const call = { toolCallId: `call_${randomUUID()}`, toolName };
  return [
    { type: 'tool_use', text: JSON.stringify(input), ...call },
    { type: 'tool_result', text: JSON.stringify(result), ...call }
  ];
}

/** Conversations in every state that the screens show, about the figures of the sample database. */
export function seedConversations(
  context: ServiceContext,
  { wholesale, ledgerAndStock }: Record<'wholesale' | 'ledgerAndStock', ConnectionList>,
  { asker, colleague }: { asker: User; colleague: User }
): void {
  const { store, clock } = context;
  const [connectionId] = wholesale.connectionIds;

  const begin = (user: User, name: string, age: number, fields: Partial<Conversation> = {}) =>
    store.insert('conversations', {
      _creationTime: clock() - age,
      userId: user._id,
      organizationId: wholesale.organizationId,
      connectionListId: wholesale._id,
      name,
      ...fields
    });

  /** One question with its answer; `minutes` after the conversation began. */
  function turn(
    { _id: conversationId, _creationTime, agentOrigin }: Conversation,
    minutes: number,
    question: string,
    blocks: MessageBlock[],
    fields: Partial<ConversationMessage> = {}
  ): ConversationMessage {
    const askedAt = _creationTime + minutes * 60_000;
    const asked = store.insert('conversationMessages', {
      _creationTime: askedAt,
      conversationId,
      role: 'user',
      content: question,
      nonce: randomUUID(),
      ...(agentOrigin && { agentOrigin })
    });
    const { status = 'complete' } = fields;
    const isOver = status === 'complete' || status === 'error';
    const answer = store.insert('conversationMessages', {
      _creationTime: askedAt + 400,
      conversationId,
      role: 'assistant',
      content: blocks
        .filter((block) => block.type === 'text')
        .map((block) => block.text)
        .join('\n\n'),
      nonce: randomUUID(),
      status,
      blocks,
      model: RULES_MODEL,
      metadata: { requestMessageId: asked._id },
      ...fields
    });
    store.patch('conversations', conversationId, {
      lastActivityAt: askedAt + 20_000,
      lastFinishedAt: isOver ? askedAt + 20_000 : undefined,
      lastAssistantStatus: status
    });
    return answer;
  }

  const readSales = (sql: string, records: object[]) =>
    toolCall(
      'read',
      { connectionId, operation: 'query', sql, limit: 100 },
      {
        provider: 'postgres',
        database: 'company',
        operation: 'query',
        sql,
        records,
        returned: records.length,
        hasMore: false,
        limit: 100,
        durationMs: 18
      }
    );

  const archived = begin(asker, 'Products we no longer sell', 60 * DAY, {
    archivedAt: clock() - 50 * DAY
  });
  turn(archived, 0, 'Which products did we take out of the range?', [
    ...readSales(sales.DISCONTINUED_SQL, sales.discontinued()),
    text(`These ${sales.discontinued().length} products are marked as discontinued; their old orders remain.`)
  ]);

  const settled = begin(asker, 'أكثر المدن طلبًا', 12 * DAY, { settledAt: clock() - 11 * DAY });
  turn(settled, 0, 'ما المدن الأكثر طلبًا في عام 2025؟', [
    ...readSales(sales.CITIES_SQL, sales.cities()),
    text(sales.citiesText())
  ]);

  const failed = begin(asker, 'Forecast for spring', 4 * DAY);
  turn(failed, 0, 'What will we sell next spring?', [], {
    status: 'error',
    errorMessage: 'The agent was restarted before it had finished.'
  });

  const byAgent = begin(asker, 'Orders waiting to be shipped', 2 * DAY, {
    agentOrigin: { clientName: 'desk-assistant', clientVersion: '2.1.0' }
  });
  turn(byAgent, 0, 'How many orders are still waiting to be shipped?', [
    ...readSales(sales.PENDING_SQL, sales.pending()),
    text(`**${sales.pending()[0].orders} orders** are pending: nothing of them has been shipped yet.`)
  ]);

  const waiting = begin(asker, 'Our best customers', 26 * HOUR);
  turn(
    waiting,
    0,
    'Who are our best customers?',
    [
      text('That depends on what counts for you, so two short questions first.'),
      {
        type: 'tool_use',
        text: JSON.stringify(WHO_IS_BEST),
        toolCallId: `call_${randomUUID()}`,
        toolName: 'ask_user'
      }
    ],
    { status: 'awaiting_user' }
  );

  const invoices = begin(asker, 'Open invoices', 20 * HOUR, { connectionListId: ledgerAndStock._id });
  turn(invoices, 0, 'Which invoices are still open?', invoiceBlocks(context, invoices, ledgerAndStock));

  const pinned = begin(asker, 'Revenue by category', 8 * HOUR, { isPinned: true });
  turn(pinned, 0, 'Which categories bring in the most revenue?', [
    ...readSales(sales.CATEGORIES_SQL, sales.categories()),
    text(sales.categoriesText())
  ]);

  const review = begin(asker, 'Year in review 2025', 3 * HOUR);
  const overview = turn(
    review,
    0,
    'How did revenue develop over 2025? Keep the months as a table.',
    reviewBlocks(context, review, connectionId)
  );
  turn(review, 6, 'Make a short report of it that I can send around.', [
    ...reportBlocks(context, review),
    text('The report is ready: the figures of the year, its months, and what was sold where.')
  ]);
  const last = turn(review, 11, 'Which customers are we about to lose?', [
    ...categorizeBlocks(context, review),
    text(sales.loyaltyText())
  ]);
  store.patch('conversations', review._id, {
    intentRecap: sales.recap(),
    recapUpdatedAt: last._creationTime + 60_000,
    recapLastMessageId: last._id,
    pendingRecapAfterMessageId: last._id,
    sentiment: 'positive',
    sentimentReason: 'Every question led to a figure that could be used at once.'
  });

  const theirs = begin(colleague, 'Cities and categories', 30 * HOUR);
  const cities = turn(theirs, 0, 'Where do most orders of 2025 come from?', [
    ...readSales(sales.CITIES_SQL, sales.cities()),
    text('The five busiest cities are in the table above; the first two are far ahead.')
  ]);
  const categories = turn(theirs, 4, 'And which categories sell best?', [
    ...readSales(sales.CATEGORIES_SQL, sales.categories()),
    text(sales.categoriesText())
  ]);
  const share = (from: User, source: Conversation, answer: ConversationMessage, note?: string) =>
    shareAnswer(store, from, store.get('conversations', source._id)!, answer, [asker._id], note).shareIds[0];
  share(asker, review, overview);
  const read = share(colleague, theirs, categories);
  store.patch('shares', read, { readAt: clock() - 20 * HOUR, archivedAt: clock() - 19 * HOUR });
  share(colleague, theirs, cities, 'Worth a look before we plan the spring tour.');
}

/** The call that stored an extract, as the agent got it back. */
function extractCall(
  { _id: extractId, columns, rowCount, storageKey, sizeBytes }: Extract,
  input: { connectionId: string; sql: string },
  source: { provider: string; database: string; durationMs: number }
): MessageBlock[] {
  const result = { ...source, extractId, columns, rowCount, storageKey, sizeBytes };
  return toolCall('extract', { operation: 'query', ...input }, result);
}

function invoiceBlocks(
  context: ServiceContext,
  { _id: conversationId }: Conversation,
  { connectionIds: [connectionId] }: ConnectionList
): MessageBlock[] {
  const [first, later] = [0, 1].map(openInvoices);
  const extract = { conversationId, toolName: 'extract' };
  const root = storeExtract(context, { ...extract, columns: first.columns }, first.rows);
  storeExtract(context, { ...extract, columns: later.columns, lineageId: root._id }, later.rows);
  return [
    ...extractCall(
      root,
      { connectionId, sql: OPEN_INVOICES_SQL },
      { provider: 'as400', database: 'ledger', durationMs: 2130 }
    ),
    text(openInvoicesText())
  ];
}

function reviewBlocks(context: ServiceContext, { _id }: Conversation, connectionId: string): MessageBlock[] {
  const months = sales.months();
  const extract = { conversationId: _id, toolName: 'extract', columns: sales.MONTH_COLUMNS };
  // December was not over when the months were first asked for.
  const first = storeExtract(context, extract, sales.monthsInDecember());
  storeExtract(context, { ...extract, lineageId: first._id }, months);
  const { input, result } = makeDashboard(context, _id);
  return [
    ...extractCall(
      first,
      { connectionId, sql: sales.MONTHS_SQL },
      { provider: 'postgres', database: 'company', durationMs: 64 }
    ),
    ...toolCall('run_code', input, result),
    text(sales.monthsText())
  ];
}

function reportBlocks(context: ServiceContext, { _id }: Conversation): MessageBlock[] {
  const { input, result } = makeReport(context, _id);
  return toolCall('run_code', input, result);
}

function categorizeBlocks(context: ServiceContext, { _id }: Conversation): MessageBlock[] {
  const source = storeExtract(
    context,
    { conversationId: _id, toolName: 'run_code', columns: sales.CUSTOMER_COLUMNS },
    sales.customers()
  );
  const { input, result } = sales.categorizeCall(source._id);
  return toolCall('categorize', input, result);
}

const WHO_IS_BEST = {
  questions: [
    {
      question: 'What makes a customer one of the best?',
      header: 'Measure',
      multiSelect: false,
      options: [
        { label: 'Revenue', description: 'Who spent the most' },
        { label: 'Orders', description: 'Who ordered most often' },
        { label: 'Average order value', description: 'Who orders the most at a time' }
      ]
    },
    {
      question: 'Which kinds of customers do you mean?',
      header: 'Segments',
      multiSelect: true,
      options: [
        { label: 'Cafés', description: '' },
        { label: 'Hotels', description: '' },
        { label: 'Shops', description: '' },
        { label: 'Offices', description: '' }
      ]
    }
  ]
};
