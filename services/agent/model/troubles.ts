import type { Language } from '../language.ts';
import { escape } from '../rules/wording.ts';
import { settingOf } from './access.ts';
import { ListingFailed, type Provider } from './providers.ts';

/** What can come between a question and its model, in the order in which the signs are looked for. */
const SIGNS = {
  cutShort: /finished by length/,
  noEnd: /tool choice was none/i,
  // Limits by the minute speak of billing too.
  noCredit:
    /^(?!.*(PerMinute|rate_limit_exceeded)).*(insufficient_quota|credit balance|billing|payment|HTTP 402)/is,
  refusedKey:
    /HTTP 401|ByteString|invalid.{0,10}api.?key|api.?key.{0,10}(not valid|invalid)|authentication_error/i,
  noModel:
    /model_not_found|not_found_error|no such model|unknown model|HTTP 404|(model|permission).*HTTP 403/is,
  tooLong:
    /context.{0,12}(length|window|size)|too (long|large|many tokens)|maximum number of tokens|HTTP 413/i,
  noTools: /not support (tools|tool|function)|tool.{0,20}not supported/i,
  refused: /content.filter|moderation|flagged/i,
  busy: /HTTP (429|5\d\d)|overloaded|rate.?limit/i,
  unreachable: /cannot connect|fetch failed|ECONN|ENOTFOUND|EAI_AGAIN|certificate/i,
  silent: /abort|time.?out|timed out|no output/i,
  brokenOff: /terminated|socket|closed|broke off|ended without/i
};
export type Trouble = keyof typeof SIGNS | 'noModels' | 'unknown';

/** Thrown where the stream itself tells nothing of its end. */
export class BrokenOff extends Error {
  constructor() {
    super('The answer broke off.');
  }
}

export class NoModels extends Error {}

export function recognize(error: unknown): Trouble {
  if (error instanceof NoModels) return 'noModels';
  const signs = describe(error);
  // Who may not list the models lacks none in particular.
  const found = Object.entries(SIGNS).find(
    ([name, sign]) => sign.test(signs) && !(name === 'noModel' && error instanceof ListingFailed)
  );
  return (found?.[0] as Trouble | undefined) ?? 'unknown';
}

/** All that an error and its causes say; never what was asked, which may hold rows. */
function describe(error: unknown, depth = 0): string {
  if (typeof error !== 'object' || error === null || depth > 4) return String(error);
  const { name, message, statusCode, responseBody, code, type, cause, lastError } = error as Record<
    string,
    unknown
  >;
  return [name, code, type, message, statusCode && `HTTP ${statusCode}`, responseBody, lastError, cause]
    .filter(Boolean)
    .map((part) => (typeof part === 'object' ? describe(part, depth + 1) : String(part)))
    .join('\n');
}

/** The provider's own sentence, for a trouble that has no words of ours. */
export function quote(error: unknown, provider: Provider): string {
  const { message, lastError } = (error ?? {}) as { message?: unknown; lastError?: unknown };
  if (lastError) return quote(lastError, provider);
  const { key } = provider.access;
  const text = String(message ?? error).replace(/\s+/g, ' ');
  const shown = (key ? text.replaceAll(key, '…') : text).replace(/\b(sk|key|AIza)[-\w*]{8,}/g, '…');
  return escape(shown.slice(0, 300));
}

const TEXTS: Record<
  Language,
  Record<Exclude<Trouble, 'noModel'>, (label: string, setting: string, words: string) => string>
> = {
  en: {
    noCredit: (label) =>
      `${label} answers no more questions with this key: its credit or quota is used up. Top it up there, or choose a model of another provider.`,
    refusedKey: (label, setting) =>
      `${label} refuses the key in \`${setting}\`. Put a valid one into the file \`.env\` and start Halcyr again.`,
    tooLong: () =>
      `Your question, what was said before it and the names of your tables are more than this model can read at once. Ask in a new conversation or choose another model; on a model server of your own, you can also give this one a longer context.`,
    cutShort: (label) =>
      `The answer grew longer than ${label} lets this model write, so it ends here unfinished. Ask for less at once, or choose another model.`,
    noEnd: () =>
      'The model went on looking things up without coming to an answer. Ask for less at once, or choose another model.',
    noTools: () => `This model can't call tools, and so can't ask your databases. Choose another one below.`,
    refused: (label) => `${label} declined to answer this. Ask in other words, or choose another model.`,
    busy: (label) => `${label} is overloaded at the moment. Ask again in a minute, or choose another model.`,
    unreachable: (label) =>
      `${label} can't be reached. Check the network, or whether the model server is running, and ask again.`,
    silent: (label) => `${label} stopped answering. Ask again, or choose another model.`,
    brokenOff: (label) =>
      `The connection to ${label} broke off here, so the answer isn't finished. Ask again.`,
    noModels: (label) => `The model server at ${label} runs, but has no model. Load one there and ask again.`,
    unknown: (label, _, words) =>
      `${label} could not answer:\n\n> ${words}\n\nAsk again, or choose another model.`
  },
  ar: {
    noCredit: (label) =>
      `لم يعد ${label} يجيب بهذا المفتاح، فقد نفد رصيده أو حصته. اشحن الرصيد هناك، أو اختر نموذجًا من مزوّد آخر.`,
    refusedKey: (label, setting) =>
      `يرفض ${label} المفتاح الموجود في \`${setting}\`. ضع مفتاحًا صالحًا في الملف \`.env\` ثم شغّل Halcyr من جديد.`,
    tooLong: () =>
      `سؤالك وما قيل قبله وأسماء جداولك أكثر مما يستطيع هذا النموذج قراءته دفعة واحدة. اسأل في محادثة جديدة أو اختر نموذجًا آخر. وإن كان النموذج على خادم خاص بك، فيمكنك أيضًا أن تعطيه سياقًا أطول.`,
    cutShort: (label) =>
      `صارت الإجابة أطول مما يسمح به ${label} لهذا النموذج، فتوقفت هنا قبل أن تكتمل. اطلب بيانات أقل دفعة واحدة، أو اختر نموذجًا آخر.`,
    noEnd: () =>
      'ظل النموذج يبحث في البيانات من دون أن يصل إلى إجابة. اطلب بيانات أقل دفعة واحدة، أو اختر نموذجًا آخر.',
    noTools: () =>
      'لا يستطيع هذا النموذج استدعاء الأدوات، فلا يمكنه سؤال قواعد بياناتك. اختر نموذجًا آخر أدناه.',
    refused: (label) => `امتنع ${label} عن الإجابة عن هذا السؤال. أعد صياغته، أو اختر نموذجًا آخر.`,
    busy: (label) => `${label} مزدحم حاليًا. أعد السؤال بعد دقيقة، أو اختر نموذجًا آخر.`,
    unreachable: (label) =>
      `يتعذر الوصول إلى ${label}. تحقق من الشبكة أو من أن خادم النماذج يعمل، ثم أعد السؤال.`,
    silent: (label) => `توقف ${label} عن الإجابة. أعد السؤال، أو اختر نموذجًا آخر.`,
    brokenOff: (label) => `انقطع الاتصال مع ${label} هنا، فالإجابة غير مكتملة. أعد السؤال.`,
    noModels: (label) => `خادم النماذج ${label} يعمل، لكنه بلا أي نموذج. حمّل نموذجًا عليه ثم أعد السؤال.`,
    unknown: (label, _, words) =>
      `لم يستطع ${label} الإجابة:\n\n> ${words}\n\nأعد السؤال، أو اختر نموذجًا آخر.`
  }
};

/** In plain words, in the answer itself. */
export function explain(
  error: unknown,
  trouble: keyof (typeof TEXTS)['en'],
  provider: Provider,
  language: Language
): string {
  return TEXTS[language][trouble](provider.label, settingOf(provider.access), quote(error, provider));
}
