import type { Language } from '../language.ts';
import { escape } from './wording.ts';

type Words = string | ((detail: string) => string);

/** Signs in what the desktop answers, and the plain words for them; the first that fits counts. */
const FAILURES: [sign: RegExp, words: Record<Language, Words>][] = [
  [
    /refused_(?:non_read_statement|write\w*):(\w+)/,
    {
      en: (what) =>
        `This statement was refused, since Halcyr only reads: **${what}** would change something.`,
      ar: (what) => `رُفض هذا الاستعلام لأن Halcyr يقرأ فقط، و**${what}** يغيّر البيانات.`
    }
  ],
  [
    /refused_multi_statement/,
    {
      en: 'This was refused, since it holds several statements. Send them one at a time.',
      ar: 'رُفض هذا النص لأنه يحوي عدة استعلامات. أرسلها واحدًا تلو الآخر.'
    }
  ],
  [
    /refused_unparseable_sql:(.*?)(?: \(after .*)?$/s,
    {
      en: (what) => `This SQL can't be read, so it wasn't run:\n\n> ${what}`,
      ar: (what) => `تعذرت قراءة هذا الاستعلام، فلم يُنفَّذ:\n\n> ${what}`
    }
  ],
  [
    /refused_\w+:(.*?)(?: \(.*)?$/s,
    {
      en: (what) => `This statement was refused: **${what}** could give away more than data.`,
      ar: (what) => `رُفض هذا الاستعلام، فقد يكشف **${what}** أكثر من البيانات.`
    }
  ],
  [
    /connection_not_primed|missing_connectionId|closed its connection/,
    {
      en: 'The database is not connected at the moment. Ask again; if that does not help, open its page under Connections.',
      ar: 'قاعدة البيانات غير متصلة الآن. أعد السؤال، وإن لم ينفع ذلك فافتح صفحتها ضمن الاتصالات.'
    }
  ],
  [
    /ECONNREFUSED|ENOTFOUND|EAI_AGAIN|ENETUNREACH|EHOSTUNREACH|ETIMEDOUT|ECONNRESET|connect after|terminated unexpectedly/,
    {
      en: "The database can't be reached from this computer. Check that it is running, and the network or the VPN.",
      ar: 'يتعذر الوصول إلى قاعدة البيانات من هذا الجهاز. تحقق من أنها تعمل ومن الشبكة أو VPN.'
    }
  ],
  [
    /authentication failed|access denied for user|login failed|no pg_hba\.conf entry/i,
    {
      en: 'The database refuses the username or password of this connection.',
      ar: 'ترفض قاعدة البيانات اسم المستخدم أو كلمة المرور في هذا الاتصال.'
    }
  ],
  [
    /query after|statement timeout|canceling statement/i,
    {
      en: 'The query took too long and was stopped. Ask for less, such as one year.',
      ar: 'استغرق الاستعلام وقتًا طويلًا فأُوقف. اطلب بيانات أقل، كسنة واحدة مثلًا.'
    }
  ]
];

const OTHERWISE: Record<Language, (words: string) => string> = {
  en: (words) => `The database could not answer that:\n\n> ${words}`,
  ar: (words) => `لم تستطع قاعدة البيانات الإجابة:\n\n> ${words}`
};

/** Says what went wrong with a call; the codes stay with the call itself. */
export function explainFailure(error: string, language: Language): string {
  for (const [sign, words] of FAILURES) {
    const found = sign.exec(error);
    if (!found) continue;
    const said = words[language];
    return typeof said === 'string' ? said : said(escape(found[1]));
  }
  return OTHERWISE[language](escape(error.replace(/^\w+_failed: /, '').replace(/ \(after [^)]*\)$/, '')));
}
