import { createHash } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { ProviderAccess, ProviderId } from './access.ts';

/** What the model does next. */
export interface Reply {
  reasoning?: string;
  text?: string;
  calls?: { name: string; input: unknown }[];
  /** Refuses with this status and the provider's words for it. */
  status?: number;
  error?: object;
  /** Ends in mid-sentence: by a closed socket, or as if all had been said. */
  breaksOff?: 'socket' | 'silently';
  /** Ends where the model may write no more. */
  isCut?: boolean;
}

/** A request as every protocol tells it. */
export interface Asked {
  protocol: ProtocolName;
  headers: Record<string, unknown>;
  /** As it came. */
  body: any;
  /** The body's text once more, to look for what must or must not be in it. */
  text: string;
  /** Asks for the notes on a conversation and not for an answer. */
  isLookBack: boolean;
}

/** A model server that answers as a test tells it to, in the protocols of the providers. */
export async function startProvider(reply: (asked: Asked) => Reply | Promise<Reply>, port = 0) {
  const requests: Asked[] = [];
  const state: { models: string[]; refusal?: string } = {
    models: ['gpt-5.5', 'tea-leaves-7b', 'text-embedding-3']
  };

  const server = createServer(async (request, response) => {
    const path = new URL(request.url!, 'http://localhost').pathname;
    if (/.\/models$/.test(path) && state.refusal)
      return void response.writeHead(403).end(JSON.stringify({ error: { message: state.refusal } }));
    if (/.\/models$/.test(path)) return void response.end(JSON.stringify(listModels(state.models)));
    const protocol = (Object.keys(PROTOCOLS) as ProtocolName[]).find((name) =>
      path.toLowerCase().includes(name)
    );
    if (!protocol) return void response.writeHead(404).end('{"error":{"message":"Not found"}}');
    let text = '';
    for await (const chunk of request) text += chunk;
    const asked: Asked = {
      protocol,
      headers: request.headers,
      body: JSON.parse(text),
      text,
      isLookBack: text.includes('You keep the notes of conversations')
    };
    requests.push(asked);
    const fault = faultOf(asked);
    const next = fault ? { status: 400, error: { message: fault } } : await reply(asked);
    if (next.status) {
      response.writeHead(next.status, { 'Content-Type': 'application/json', 'retry-after-ms': '1' });
      const error = { type: 'error', code: next.status, message: 'No.', status: 'REFUSED', ...next.error };
      return void response.end(JSON.stringify({ type: 'error', error }));
    }
    const isStream = asked.body.stream === true || path.includes(':stream');
    response.writeHead(200, { 'Content-Type': isStream ? 'text/event-stream' : 'application/json' });
    if (!isStream) return void response.end(JSON.stringify(PROTOCOLS[protocol].whole(next)));
    for (const event of PROTOCOLS[protocol].events(next, asked.body)) {
      if (next.breaksOff && isEnd(event)) {
        if (next.breaksOff === 'silently') break;
        return void setTimeout(() => response.destroy(), 20);
      }
      await send(response, event);
    }
    response.end();
  });
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`;

  return {
    url,
    requests,
    /** The names that are listed, or why they aren't. */
    state,
    access: (provider: ProviderId = 'openai', key = 'sk-scripted-0123456789'): ProviderAccess => ({
      provider,
      key,
      url
    }),
    stop: () => {
      server.closeAllConnections();
      return new Promise((resolve) => server.close(resolve));
    }
  };
}

/** What the real providers refuse in a conversation. */
function faultOf({ protocol, body }: Asked): string | undefined {
  const turns: { role: string; parts?: object[] }[] = body.contents ?? body.messages ?? [];
  if (protocol === 'messages' || protocol === 'generatecontent')
    if (turns[0].role !== 'user') return "The first turn must be the user's.";
  if (protocol === 'messages' && body.thinking?.block_binding?.prefix_mismatch_behavior !== 'drop_block')
    for (const [index, { content }] of body.messages.entries())
      for (const { type, signature } of content)
        if (type === 'thinking' && signature !== seal(body, index))
          return 'The block is bound to a different conversation';
  if (protocol !== 'generatecontent') return;
  const count = (index: number, kind: string) =>
    turns[index]?.parts?.filter((part) => kind in part).length ?? 0;
  for (const index of turns.keys()) {
    const calls = count(index, 'functionCall');
    if (calls > 0 && turns[index - 1]?.role !== 'user')
      return 'Please ensure that function call turn comes immediately after a user turn or after a function response turn.';
    if (calls !== count(index + 1, 'functionResponse'))
      return 'Please ensure that the number of function response parts is equal to the number of function call parts of the function call turn.';
  }
}

/** Binds thoughts to all that stood before them. */
const seal = ({ system, tools, messages }: any, length = messages.length): string =>
  createHash('sha256')
    .update(JSON.stringify([system, tools, messages.slice(0, length)]))
    .digest('hex');

const send = (response: ServerResponse, event: object) =>
  new Promise((resolve) => {
    const name = 'type' in event ? `event: ${event.type}\n` : '';
    response.write(`${name}data: ${JSON.stringify(event)}\n\n`, resolve);
  });

const isEnd = (event: object) =>
  /"(finish_reason|stop_reason|finishReason)":"|response\.completed/.test(JSON.stringify(event));

/** One list that each provider's client finds its names in. */
const listModels = (names: string[]) => ({
  data: names.map((id) => ({ id, name: id, display_name: id, supported_parameters: ['tools'] })),
  models: names.map((id) => ({ name: `models/${id}`, supportedGenerationMethods: ['generateContent'] }))
});

const words = (text = '') => text.match(/\s*\S+\s*$|\s*\S+/g) ?? [];
const idOf = (index: number) => `call_${index}`;

interface Protocol {
  events(reply: Reply, body: any): object[];
  whole(reply: Reply): object;
}

type ProtocolName = 'chat/completions' | 'responses' | 'messages' | 'generatecontent';

const PROTOCOLS: Record<ProtocolName, Protocol> = {
  'chat/completions': {
    events({ reasoning, text, calls = [], isCut }) {
      const delta = (delta: object, finish_reason: string | null = null) => ({
        id: 'chat-1',
        model: 'scripted',
        choices: [{ index: 0, delta, finish_reason }]
      });
      return [
        ...words(reasoning).map((word) => delta({ reasoning_content: word })),
        ...words(text).map((content) => delta({ content })),
        ...calls.map(({ name, input }, index) =>
          delta({
            tool_calls: [
              {
                index,
                id: idOf(index),
                type: 'function',
                function: { name, arguments: JSON.stringify(input) }
              }
            ]
          })
        ),
        delta({}, isCut ? 'length' : calls.length > 0 ? 'tool_calls' : 'stop'),
        {
          id: 'chat-1',
          choices: [],
          usage: { prompt_tokens: 1000, completion_tokens: 50, total_tokens: 1050 }
        }
      ];
    },
    whole: ({ text }) => ({
      id: 'chat-1',
      model: 'scripted',
      choices: [{ index: 0, message: { role: 'assistant', content: text }, finish_reason: 'stop' }],
      usage: { prompt_tokens: 100, completion_tokens: 10, total_tokens: 110 }
    })
  },

  responses: {
    events({ text, calls = [] }) {
      const said = { type: 'message', id: 'msg_1' };
      const items = calls.map(({ name, input }, index) => ({
        type: 'function_call',
        id: `fc_${index}`,
        call_id: idOf(index),
        name,
        arguments: JSON.stringify(input),
        status: 'completed'
      }));
      return [
        { type: 'response.created', response: { id: 'resp_1', created_at: 1, model: 'scripted' } },
        ...(text
          ? [
              { type: 'response.output_item.added', output_index: 0, item: said },
              ...words(text).map((delta) => ({
                type: 'response.output_text.delta',
                item_id: 'msg_1',
                delta
              })),
              { type: 'response.output_item.done', output_index: 0, item: said }
            ]
          : []),
        ...items.flatMap((item, index) => [
          { type: 'response.output_item.added', output_index: index + 1, item: { ...item, arguments: '' } },
          { type: 'response.output_item.done', output_index: index + 1, item }
        ]),
        { type: 'response.completed', response: { usage: { input_tokens: 1000, output_tokens: 50 } } }
      ];
    },
    whole: ({ text }) => ({
      id: 'resp_1',
      created_at: 1,
      model: 'scripted',
      output: [
        {
          type: 'message',
          id: 'msg_1',
          role: 'assistant',
          content: [{ type: 'output_text', text, annotations: [] }]
        }
      ],
      usage: { input_tokens: 100, output_tokens: 10 }
    })
  },

  messages: {
    events({ reasoning, text, calls = [] }, body) {
      const blocks = [
        ...(reasoning
          ? [
              {
                block: { type: 'thinking', thinking: '', signature: '' },
                deltas: [
                  ...words(reasoning).map((thinking) => ({ type: 'thinking_delta', thinking })),
                  { type: 'signature_delta', signature: seal(body) }
                ]
              }
            ]
          : []),
        ...(text
          ? [
              {
                block: { type: 'text', text: '' },
                deltas: words(text).map((word) => ({ type: 'text_delta', text: word }))
              }
            ]
          : []),
        ...calls.map(({ name, input }, index) => ({
          block: { type: 'tool_use', id: idOf(index), name, input: {} },
          deltas: [{ type: 'input_json_delta', partial_json: JSON.stringify(input) }]
        }))
      ];
      const usage = { input_tokens: 1000, output_tokens: 1 };
      const message = { id: 'message-1', type: 'message', role: 'assistant', model: 'scripted', content: [] };
      return [
        { type: 'message_start', message: { ...message, usage } },
        ...blocks.flatMap(({ block, deltas }, index) => [
          { type: 'content_block_start', index, content_block: block },
          ...deltas.map((delta) => ({ type: 'content_block_delta', index, delta })),
          { type: 'content_block_stop', index }
        ]),
        {
          type: 'message_delta',
          delta: { stop_reason: calls.length > 0 ? 'tool_use' : 'end_turn' },
          usage: { output_tokens: 50 }
        },
        { type: 'message_stop' }
      ];
    },
    whole: ({ text }) => ({
      id: 'message-1',
      type: 'message',
      role: 'assistant',
      model: 'scripted',
      content: [{ type: 'text', text }],
      stop_reason: 'end_turn',
      usage: { input_tokens: 100, output_tokens: 10 }
    })
  },

  generatecontent: {
    events: (reply) => [PROTOCOLS.generatecontent.whole(reply)],
    whole: ({ text, calls = [] }) => ({
      candidates: [
        {
          content: {
            role: 'model',
            parts: [
              ...(text ? [{ text }] : []),
              ...calls.map(({ name, input }) => ({ functionCall: { name, args: input } }))
            ]
          },
          finishReason: 'STOP'
        }
      ],
      usageMetadata: { promptTokenCount: 1000, candidatesTokenCount: 50, totalTokenCount: 1050 }
    })
  }
};
