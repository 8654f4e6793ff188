import {
  DEFAULT_PORT_BY_PROTOCOL,
  getConnectionTypeEntry,
  parseConnectionUri
} from '$lib/connections/connectionTypes';
import { getLocale } from '$messages';

/** What the connection string names, ready to stand in a sentence of either direction. */
interface Place {
  host: string;
  port: string;
  user: string;
  database: string;
  /** The kind of database, and what its connection strings look like. */
  label: string;
  example: string;
}

interface Explanation {
  /** How the drivers say it. */
  sign: RegExp;
  en(place: Place): string;
  ar(place: Place): string;
}

const NO_NETWORK: Explanation = {
  sign: /EAI_AGAIN|ENETUNREACH|ENETDOWN/,
  en: ({ host }) => `No network connection, so ${host} can't be looked up. Check the network or the VPN.`,
  ar: ({ host }) => `لا يوجد اتصال بالشبكة، لذا يتعذر العثور على ${host}. تحقق من الشبكة أو من VPN.`
};

const UNKNOWN_HOST: Explanation = {
  sign: /ENOTFOUND/,
  en: ({ host }) =>
    `There is no server named ${host}. Check the spelling; a name from inside your company may need its VPN.`,
  ar: ({ host }) => `لا يوجد خادم باسم ${host}. تحقق من كتابته؛ قد يحتاج الاسم الداخلي لشركتك إلى VPN.`
};

/** In the order in which a connection meets them; the first sign that fits counts. */
const EXPLANATIONS: Explanation[] = [
  {
    sign: /^invalid_\w+_uri/,
    en: ({ example }) => `This URI can't be read. It should look like ${example}`,
    ar: ({ example }) => `تتعذر قراءة هذا العنوان. يجب أن يكون بهذا الشكل: ${example}`
  },
  {
    sign: /^unsupported_connection_type/,
    en: ({ label }) => `This version can't reach ${label} from this computer.`,
    ar: ({ label }) => `لا يمكن لهذا الإصدار الوصول إلى ${label} من هذا الحاسوب.`
  },
  NO_NETWORK,
  UNKNOWN_HOST,
  {
    sign: /ECONNREFUSED/,
    en: ({ host, port }) =>
      `${host} was reached, but no database answers on port ${port}. Check the port, and that the database is running.`,
    ar: ({ host, port }) =>
      `تم الوصول إلى ${host}، لكن لا توجد قاعدة بيانات تجيب على المنفذ ${port}. تحقق من المنفذ ومن أن قاعدة البيانات تعمل.`
  },
  {
    sign: /ETIMEDOUT|EHOSTUNREACH|timeout expired|timed out/i,
    en: ({ host, port }) =>
      `${host} doesn't answer on port ${port}. Check both; a firewall or a missing VPN can be in the way too.`,
    ar: ({ host, port }) =>
      `لا يجيب ${host} على المنفذ ${port}. تحقق من كليهما؛ قد يكون السبب أيضاً جدار حماية أو غياب VPN.`
  },
  {
    sign: /no pg_hba\.conf entry|is not allowed to connect/i,
    en: ({ user }) =>
      `The server doesn't let ${user} in from this computer. Ask the person who runs it to allow that.`,
    ar: ({ user }) =>
      `لا يسمح الخادم للمستخدم ${user} بالدخول من هذا الحاسوب. اطلب من المسؤول عنه السماح بذلك.`
  },
  {
    sign: /permission denied for database|access denied .* to database/i,
    en: ({ user, database }) => `${user} isn't allowed to open the database ${database}.`,
    ar: ({ user, database }) => `لا يُسمح للمستخدم ${user} بفتح قاعدة البيانات ${database}.`
  },
  {
    sign: /database .* does not exist|unknown database|cannot open database/i,
    en: ({ database }) =>
      `The server accepts the user name and password, but has no database named ${database}.`,
    ar: ({ database }) =>
      `يقبل الخادم اسم المستخدم وكلمة المرور، لكن لا توجد فيه قاعدة بيانات باسم ${database}.`
  },
  {
    sign: /authentication failed|access denied for user|login failed|client password must be|role .* does not exist/i,
    en: ({ user }) => `The database answers, but refuses the user name ${user} or its password.`,
    ar: ({ user }) => `تجيب قاعدة البيانات، لكنها ترفض اسم المستخدم ${user} أو كلمة مروره.`
  },
  {
    sign: /not support SSL|NO_SSL_SUPPORT|not support secure connection/i,
    en: ({ host }) =>
      `The URI asks for an encrypted connection, which ${host} doesn't offer. Leave that option out of the URI.`,
    ar: ({ host }) => `يطلب العنوان اتصالاً مشفراً لا يوفره ${host}. احذف هذا الخيار من العنوان.`
  },
  {
    sign: /certificate/i,
    en: ({ host }) => `The certificate of ${host} can't be verified, as the URI demands.`,
    ar: ({ host }) => `يتعذر التحقق من شهادة ${host} كما يطلب العنوان.`
  },
  {
    sign: /terminated unexpectedly|received unexpected|ECONNRESET|connection lost|packets out of order/i,
    en: ({ host, port, label }) =>
      `Port ${port} of ${host} answers, but not the way ${label} does. Check the port and the type.`,
    ar: ({ host, port, label }) =>
      `يجيب المنفذ ${port} على ${host}، لكن ليس كما تجيب ${label}. تحقق من المنفذ والنوع.`
  }
];

/** Says in the user's words at which point a connection failed; null where the driver's own word must do. */
export function explainFailure(
  error: string,
  { type, secret }: { type: string; secret: string },
  isOnline = navigator.onLine
): string | null {
  const entry = getConnectionTypeEntry(type);
  const found = EXPLANATIONS.find(({ sign }) => sign.test(error));
  if (!entry || !found) return null;
  const place = { label: entry.label(), example: entry.placeholder(), ...partsOf(secret) };
  const names = Object.entries(place).map(([name, text]) => [name, isolate(text)]);
  const explanation = found === UNKNOWN_HOST && !isOnline ? NO_NETWORK : found;
  const text = explanation[getLocale()](Object.fromEntries(names) as unknown as Place);
  return text.includes(isolate('')) ? null : text;
}

function partsOf(uri: string): Pick<Place, 'host' | 'port' | 'user' | 'database'> {
  try {
    const { url, hostname, port, username, database } = parseConnectionUri(uri);
    return {
      host: hostname || 'localhost',
      port: port || DEFAULT_PORT_BY_PROTOCOL[url.protocol] || '',
      user: username,
      database
    };
  } catch {
    // Neither a service-account key nor an ODBC string is a URL.
    return { host: '', port: '', user: '', database: '' };
  }
}

/** Keeps a name of the other script from reordering the sentence around it. */
const isolate = (text: string) => `\u2068${text}\u2069`;
