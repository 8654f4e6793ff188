import type { ChatMessage, MessageBlock, MessageMetadata } from '$lib/types/chat';

const MINUTE = 60_000;
const ago = (minutes: number) => Date.now() - minutes * MINUTE;

export const metadata: Partial<MessageMetadata> = {
  upCount: 4,
  downCount: 9,
  readChars: 18_432,
  writeChars: 2_310,
  secondsToComplete: 12.5,
  llmKey: { source: 'organization', maskedKey: 'sk-…f3Qa' },
  thinkingEffort: 'medium',
  pricing: {
    total: 0.0612,
    model: 'openai-gpt-5.5',
    trace: '7c1e9a40-55b2',
    breakdown: {
      input: { qty: 12_045, rate: 2, subtotal: 0.02409 },
      output: { qty: 2_310, rate: 12.5, subtotal: 0.0289 },
      cache: { read: { qty: 40_960, rate: 0.2, subtotal: 0.0082 } }
    }
  },
  followUps: [
    { kind: 'narrow', question: 'Which product lines carried the growth in the north?' },
    {
      kind: 'widen',
      question: 'How does that compare with the same months of last year, and with the two years before?'
    },
    { kind: 'verify', question: 'Are refunds taken out of these totals?' }
  ]
};

export const answerText = `Revenue grew by **18.9%** from April to May, and nearly all of it came from two regions. The \`orders\` table holds net amounts, so refunds are already taken out.

| Region | April | May | Change |
| :-- | --: | --: | --: |
| North | 182,400 | 231,900 | +27.1% |
| South | 96,250 | 98,010 | +1.8% |
| West | 143,700 | 172,300 | +19.9% |
| Overseas | 12,080 | 11,400 | −5.6% |

## How I counted

1. Orders by the day they were *paid*, not placed.
2. Amounts in euro, at the rate of that day:
   - cancelled orders left out,
   - test customers too.

\`\`\`sql
select region, date_trunc('month', paid_at) as month, sum(net_amount) as revenue
from orders
where status <> 'cancelled' -- refunds are negative rows
group by region, month
order by revenue desc
limit 20;
\`\`\`

> May has one working day more than April, which explains about four points of the growth.

The mean order is $\\bar{x} = \\frac{1}{n}\\sum x_i$, or 84.20 in May. See [how refunds are booked](https://example.com/refunds).`;

const reasoning = `The user asks for revenue by region. \`orders.paid_at\` is the better date: an order that was placed in April and paid in May counts for May.

Refunds are rows with a negative amount, so a plain sum is right.`;

const questions = {
  questions: [
    {
      question: 'Which date should decide the month of an order?',
      header: 'Month',
      multiSelect: false,
      options: [
        { label: 'Paid', description: 'The day the money arrived. Matches the books.' },
        { label: 'Placed', description: 'The day of the order. Matches the shop’s own reports.' }
      ]
    },
    {
      question: 'Which regions do you want to see?',
      header: 'Regions',
      multiSelect: true,
      options: [
        { label: 'North', description: '' },
        { label: 'South', description: '' },
        { label: 'Overseas', description: 'Few orders; the figures jump.' }
      ]
    }
  ]
};

const ask: MessageBlock = {
  type: 'tool_use',
  toolCallId: 'ask',
  toolName: 'ask_user',
  text: JSON.stringify(questions)
};

const answered: MessageBlock = {
  type: 'tool_result',
  toolCallId: 'ask',
  toolName: 'ask_user',
  text: JSON.stringify({
    answers: [
      { header: 'Month', selected: ['Paid'] },
      { header: 'Regions', selected: ['North', 'South'], other: 'and the islands, if there is anything' }
    ]
  })
};

const read: MessageBlock[] = [
  {
    type: 'tool_use',
    toolCallId: 'read',
    toolName: 'read',
    text: '{"sql":"select region, sum(net_amount) from orders group by region"}'
  },
  {
    type: 'tool_result',
    toolCallId: 'read',
    toolName: 'read',
    text: '{"rows":[{"region":"North","sum":231900},{"region":"South","sum":98010}],"durationMs":342}'
  }
];

const user = (content: string, rest: Partial<ChatMessage> = {}): ChatMessage => ({
  _id: content,
  _creationTime: ago(9),
  conversationId: 'c',
  role: 'user',
  content,
  ...rest
});

const answer = (id: string, rest: Partial<ChatMessage> = {}): ChatMessage => ({
  _id: id,
  nonce: `${id}-4b1d-9c2e`,
  _creationTime: ago(8),
  conversationId: 'c',
  role: 'assistant',
  content: '',
  status: 'complete',
  model: 'openai-gpt-5.5',
  metadata,
  ...rest
});

const live = (id: string, blocks: MessageBlock[], rest: Partial<ChatMessage> = {}): ChatMessage => ({
  _id: id,
  _creationTime: ago(0),
  conversationId: 'c',
  role: 'assistant',
  content: '',
  status: 'pending',
  model: 'openai-gpt-5.5',
  streaming: true,
  streamDelta: null,
  blocks,
  ...rest
});

const failed = (id: string, rest: Partial<ChatMessage>) =>
  answer(id, { status: 'error', metadata: undefined, ...rest });

export const scenes: Record<string, ChatMessage[]> = {
  answer: [
    user('How did revenue develop from April to May?\nBy region, please.'),
    answer('full', {
      blocks: [{ type: 'thinking', text: reasoning }, ...read, { type: 'text', text: answerText }]
    })
  ],
  questions: [
    user('Revenue by region'),
    live('asking', [{ type: 'text', text: 'Two things decide what you will see:' }, ask], {
      status: 'awaiting_user',
      streaming: false
    }),
    answer('answered', {
      metadata: { ...metadata, followUps: undefined },
      blocks: [ask, answered, { type: 'text', text: 'Thank you, I count by the day of payment.' }]
    })
  ],
  running: [
    user('And the year before?', { agentOrigin: { clientName: 'Code Pilot', clientVersion: '2.1' } }),
    live('waiting', []),
    live('reasoning', [{ type: 'thinking', text: reasoning }]),
    live('calling', [
      { type: 'thinking', text: reasoning },
      { type: 'text', text: 'Let me look at what the tables hold.' },
      { type: 'tool_use', toolCallId: 'x', toolName: 'get_database_info', text: '' }
    ]),
    live('writing', [{ type: 'text', text: answerText.slice(0, 640) }])
  ],
  failed: [
    user('What did we earn in 1987?'),
    failed('key', { errorCode: 'BYO_KEY_REQUIRED', metadata }),
    failed('model', { errorCode: 'PROVIDER_MODEL_UNAVAILABLE' }),
    failed('prose', {
      errorMessage: 'upstream 500',
      blocks: [{ type: 'text', text: 'The orders begin in 2016, so' }]
    })
  ],
  long: [
    user(
      'https://example.com/a/very/long/address/without/any/place/to/break/it/at/all/that/somebody/pasted/from/a/browser?with=parameters&and=more'
    ),
    answer('wide', {
      model: 'openrouter-some-maker-with-a-long-name-and-a-longer-model-1234567890-preview',
      blocks: [
        {
          type: 'text',
          text: `| ${Array.from({ length: 14 }, (_, i) => `column_${i}`).join(' | ')} |\n|${' --: |'.repeat(14)}\n${Array.from({ length: 40 }, (_, row) => `| ${Array.from({ length: 14 }, (_, i) => row * 1000 + i).join(' | ')} |`).join('\n')}`
        },
        {
          type: 'text',
          text: `\`\`\`python\n${'value = some_function(with_many, arguments_that, go_on, and_on, far_beyond, the_edge_of, the_card)  # and a remark\n'.repeat(3)}\`\`\``
        }
      ]
    }),
    user('كم بلغت الإيرادات في شهر مايو؟'),
    answer('arabic', {
      metadata: { ...metadata, pricing: { total: 1.234, model: 'openai-gpt-5.5', trace: 'abc' } },
      blocks: [
        {
          type: 'text',
          text: 'بلغت الإيرادات **513,610** يورو في شهر مايو، بزيادة قدرها 18.9% عن أبريل.\n\n| المنطقة | مايو |\n| :-- | --: |\n| الشمال | 231,900 |\n| الجنوب | 98,010 |\n\n```sql\nselect sum(net_amount) from orders;\n```'
        }
      ]
    })
  ]
};
