import type { Language } from '../language.ts';

/**
 * What words of questions and names mean, in both languages: each line gives a meaning and the ways to say it,
 * without endings and accents. Where a meaning is a noun, the first Arabic form stands in our own sentences.
 */

/** How a question is put together. */
const STRUCTURE = `
count: how many, number of, count, count of, كم عدد, عدد
amount: how much
howMany: كم
money: revenue, sales, sale, turnover, income, earning, taking, order value, value, spend, spent, spending, did we collect, we collected, worth, bring in, brought in, did we raise, we raised, did we make, we make, we made, we have made, made the most, makes the most, we earned, we earn, we have earned, انفاق, انفقنا, ننفق, جمعنا, مشتريات, ايرادات, ايراد, مبيعات, دخل, قيمه
sell: sell, sold, selling, did we sell, have we sold, bought, buy, بعنا, نبيع, باع, مبيع, تباع, شرا, اشترى
average: average, avg, mean, typical, متوسط, معدل, كم متوسط
total: total, sum, overall, altogether, مجموع, اجمالي, كم مجموع
share: percentage, percentage of, percent, percent of, share, share of, proportion of, نسبه
most: most of them, most of those, most often, top, best, busiest, most, biggest, highest, largest, greatest, strongest, maximum, most popular, popular, best selling, most common, most frequent, افضل, اكبر, اعلى, اكثر, اقوى
late: late, overdue, past due, past their due date, متاخر, متاخره, متاخرين
most+length: longest, اطول
least+length: shortest, اقصر
length+over: longer than
most+product: best seller, bestseller, top seller
least: worst, bottom, least, lowest, smallest, fewest, weakest, minimum, least popular, اقل, اسوا, اصغر, ادنى, اضعف
newest: latest, newest, most recent, most recently, recently, recent, new, youngest, احدث, جديد, جدد
oldest: oldest, earliest, اقدم
expensive: expensive, most expensive to buy, most expensive, priciest, valuable, most valuable, اغلى
cheap: cheap, cheapest, least expensive, ارخص
wellPaid: highest paid, best paid, top earner, earn the most, earn most
by: by, per, each, every, for each, for every, in terms of, broken down by, grouped by, حسب, بحسب, لكل, كل, من حيث, وفق
bound: at least, at most, على الاقل, على الاكثر
over: over, above, more than, greater than, larger than, bigger than, exceeding, cost more than, cost over, more expensive than, اكثر من, تزيد عن, تزيد على, يزيد عن, اكبر من, اعلى من, تتجاوز, اغلى من, فوق
under: under, below, less than, smaller than, cheaper than, cost less than, cost under, less expensive than, اقل من, تقل عن, يقل عن, اصغر من, ارخص من, تحت
compare: compare, compared to, compared with, comparison, vs, versus, against, قارن, مقارنه, مقابل
grow: grow, grew, growth, growing, increase, increased, go up, gone up, is business going, is it going, are we doing, زادت, زاد, نمت, نمو, ارتفعت, زياده, كيف حال
more: more
had: did we have, do we have, we had
different: different, various, distinct, unique, مختلف, مختلفه
yet: yet, still
ended: anymore, any more, any longer, no longer, لم نعد, لم يعد, لم تعد, لم يعودوا, ما عاد, ما عدنا, بعد الان
current: available, active, alive, currently, نشط, نشطه, نشطين, نشطون, متوفر, متوفره, متاح, متاحه, حاليا
not: not, no, non, without, except, excluding, never, nobody, no one, none, didn't, haven't, hasn't, don't, doesn't, isn't, aren't, didnt, havent, hasnt, dont, doesnt, isnt, arent, بدون, غير, ليس, ليست, لم, لا, عدا, باستثنا
tables: table, schema, data, database, جداول, جدول, بيانات, قاعده البيانات
chart: chart, graph, plot, diagram, chart of, graph of, رسم بياني, مخطط
last: last, past, previous, ماضي, ماضيه, سابق, سابقه, اخر, اخير, اخيره
next: next, upcoming, قادم, قادمه, مقبل, مقبله
this: this, هذا, هذه, حالي, حاليه
first: first, 1st, اول
second: second, 2nd, ثاني
third: third, 3rd, ثالث
fourth: fourth, 4th, رابع
since: since, after, منذ, بعد
before: before, until, قبل, حتى
today: today, اليوم
where: where, اين, من اين
who: who, people, person
yesterday: yesterday, امس, يوم امس
tomorrow: tomorrow, غدا
day: day, daily, يوم, يومي, يوميه, ايام
week: week, weekly, اسبوع, اسبوعي, اسبوعيه, اسابيع
month: month, monthly, شهر, شهري, شهريه, اشهر, شهور
quarter: quarter, quarterly, ربع, فصل, ربع سنوي, ارباع
year: year, yearly, annual, annually, سنه, عام, سنوي, سنويه, سنوات, اعوام
january: january, jan, يناير, كانون الثاني
february: february, feb, فبراير, شباط
march: march, mar, مارس, اذار
april: april, apr, ابريل, نيسان
month of may: in may, of may, since may, last may, مايو, ايار
june: june, jun, يونيو, حزيران
july: july, jul, يوليو, تموز
august: august, aug, اغسطس, اب
september: september, sep, sept, سبتمبر, ايلول
october: october, oct, اكتوبر, تشرين الاول
november: november, nov, نوفمبر, تشرين الثاني
december: december, dec, ديسمبر, كانون الاول
2: two, اثنين, اثنان
3: three, ثلاثه, ثلاث
4: four, اربعه, اربع
5: five, خمسه, خمس
6: six, سته, ست
7: seven, سبعه, سبع
8: eight, ثمانيه, ثماني
9: nine, تسعه, تسع
10: ten, عشره, عشر
12: twelve, اثنا عشر`;

/** Words that ask politely and change nothing. */
const FILLERS = `
how, what, which, whom, whose, when, most of, is, are, was, were, be, been, am, a, an, the, of, in, on, at, to, for, from,
with, with a, with an, with any, and, or, there, here, have, has, had, do, does, did, we, our, us, i, me, my, you, your, they, their, it, its, that,
so, far, please, pls, plz, may i, may we, can, could, would, will, should, give, tell, show, list, find, get, gets, got, own, see, display, want, need,
know, look, let, s, all, any, some, ever, ours, currently, live, come, came, through, via, place, placed, went,
into, find out, than, as, kind of, type of, sort of, but, much, hi, hello, hey, thanks, thank, good morning, then, please,
draw, draw me, at the moment, right now, anything, something, anyone, someone, everything, altogether, at all, i mean, thats, look after, we work with, offer, belong, belongs, name of, names of, whats, whos, hows, wheres, bring, brings, handle, handled, what's, who's, how's, where's, i'd, select, figure, now, between, come in, came in, number, about, them, those, these, ones, dr, mr, mrs,
ما, ماذا, من, هو, هي, هم, هل, اي, ايه, في, على, الى, عن, مع, و, او, التي, الذي, الذين, لدينا, عندنا, لدي, عندي, لنا, الينا,
نا, اعرض, اعرض لي, اظهر, اعطني, اريد, ارني, هات, كانت, كان, يكون, تم, بلغ, بلغت, وصل, وصلنا, وصلت, جا, جات, عبر, فيها, فيه,
ارسم, ارسم لي, انضم, يحقق, تحقق, حقق, ذلك, هناك, يوجد, توجد, انواع, نوع, كل ما, جميع, صاحب, صاحبه, لو سمحت, من فضلك, نحن, شركه, كم هو, بين, الان,
خلال, ان, قد, رويه, معظم, غالبيه, اسما, نقدمه, نتعامل معها, ينتمي, حصل, مرحبا, اهلا, السلام عليكم, صباح الخير, شكرا, به, بها, لها, له, يتم, معنا, يعمل, حصلنا, عليها, شييا, شي, قط, ابدا, حتى الان, متى`;

/** Things that databases keep, and what their columns say of them. */
const NOUNS = `
order: order, ordered, purchase, الطلبات, طلب, طلبات, طلبيه, طلبيات, طلبوا, يطلبوا, يطلب
customer: customer, costumer, client, buyer, العملاء, عميل, عملا, زبون, زباين
product: product, item, article, goods, المنتجات, منتج, منتجات, سلعه, سلع
employee: employee, staff, worker, colleague, people work, people working, work, sales rep, rep, salesperson, seller, الموظفين, موظف, موظفين, موظفون, من يعمل, بايع, بايعين
supplier: supplier, vendor, الموردين, مورد, موردين
invoice: invoice, bill, billed, invoiced, الفواتير, فاتوره, فواتير
payment: payment, المدفوعات, دفعه, مدفوعات
user: user, member, المستخدمين, مستخدم, مستخدمين, عضو, اعضا
account: account, الحسابات, حساب, حسابات
subscription: subscription, subscriber, الاشتراكات, اشتراك, اشتراكات
plan: plan, الباقات, باقه, باقات, خطه, خطط
ticket: ticket, التذاكر, تذكره, تذاكر
project: project, المشاريع, مشروع, مشاريع
booking: booking, reservation, الحجوزات, حجز, حجوزات
appointment: appointment, المواعيد, موعد, مواعيد
visit: visit, الزيارات, زياره, زيارات
trip: trip, sailing, voyage, الرحلات, رحله, رحلات
rental: rental, الإيجارات, ايجار, ايجارات
shipment: shipment, الشحنات, شحنات
expense: expense, المصروفات, مصروف, مصروفات, مصاريف
donation: donation, التبرعات, تبرع, تبرعات
branch: branch, الفروع, فرع, فروع
warehouse: warehouse, المستودعات, مستودع, مستودعات
room: room, الغرف, غرفه, غرف
guest: guest, الضيوف, ضيف, ضيوف, نزيل, نزلا
vessel: vessel, boat, السفن, سفينه, سفن
port: port, harbour, الموانئ, مينا, مواني
passenger: passenger, الركاب, راكب, ركاب
animal: animal, الحيوانات, حيوان, حيوانات
treatment: treatment, العلاجات, علاج, علاجات
session: session, الجلسات, جلسه, جلسات
reason: reason, السبب, سبب, اسباب
telescope: telescope, التلسكوبات, تلسكوب, تلسكوبات
observer: observer, الراصدين, راصد, راصدين
institute: institute, المعاهد, معهد, معاهد
temperature: temperature, درجة الحرارة, درجه الحراره, حراره
vehicle: vehicle, المركبات, مركبه, مركبات
car: car, السيارات, سياره, سيارات
station: station, المحطات, محطه, محطات
material: material, الخامات, خامه, خامات
exhibition: exhibition, المعارض, معرض, معارض
driver: driver, السائقين, سايق, سايقين
patient: patient, المرضى, مريض, مرضي
doctor: doctor, physician, vet, الأطباء, طبيب, اطبا
diagnosis: diagnosis, التشخيصات, تشخيص, تشخيصات
student: student, pupil, الطلاب, طالب, طلاب, طالبات
teacher: teacher, instructor, المعلمين, معلم, معلمين, معلمون, مدرس, مدرسين
class: class, الصفوف, صف, صفوف
subject: subject, المواد, ماده, مواد
grade: grade, الدرجات, درجه, درجات, علامه, علامات
exam: exam, الامتحانات, امتحان, امتحانات
performance: performance, العروض, عرض, عروض
production: production, shows, المسرحيات, مسرحيه, مسرحيات
event: event, الفعاليات, فعاليه, فعاليات
season: season, المواسم, موسم, مواسم
venue: venue, hall, القاعات, قاعه, قاعات
seat: seat, المقاعد, مقعد, مقاعد
workshop: workshop, الورش, ورشه, ورش
tool: tool, الأدوات, اداه, ادوات
machine: machine, الآلات, اله, الات
repair: repair, الإصلاحات, اصلاح, اصلاحات
volunteer: volunteer, المتطوعين, متطوع, متطوعين, متطوعون
wine: wine, النبيذ, نبيذ
bottle: bottle, الزجاجات, زجاجه, زجاجات
tank: tank, الخزانات, خزان, خزانات
harvest: harvest, المحاصيل, محصول, محاصيل
fee: fee, الرسوم, رسم, رسوم, اجره
book: book, الكتب, كتاب, كتب
film: film, movie, الأفلام, فيلم, افلام
actor: actor, الممثلين, ممثل, ممثلين
album: album, الألبومات, البوم, البومات
track: track, song, الأغاني, اغنيه, اغاني
artist: artist, الفنانين, فنان, فنانين
country: country, nation, البلد, بلد, بلدان, دوله, دول
city: city, town, المدينة, مدينه, مدن
category: category, الفئة, فيه, فيات, صنف, اصناف
segment: segment, الشريحة, شريحه, شرايح
status: status, state, الحالة, حاله, حالات
channel: channel, القناة, قناه, قنوات
team: team, department, dept, الفريق, فريق, فرق, قسم, اقسام
priority: priority, الأولوية, اولويه
specialty: specialty, speciality, التخصص, تخصص, تخصصات
length: length, duration, how long, running time, running minutes, milliseconds, المدة, مده
rating: rating, التقييم, تقييم, تقييمات
signup: signup, sign up, sign ups, registration, التسجيلات, تسجيل, تسجيلات
loan: loan, borrow, borrowed, lend, lent, الإعارات, اعاره, اعارات, استعاره, استعارات, يستعر, استعار
hectare: hectare, ha, هكتار
kilo: kilo, kilogram, kg, كيلوغرام, كيلو
millilitre: millilitre, ml, مليلتر
litre: litre, liter, l, لتر
km: km, kilometer, kilometre, كيلومتر
age: age, العمر, عمر, اعمار
budget: budget, الميزانية, ميزانيه
salary: salary, wage, الراتب, راتب, رواتب, اجر, اجور
price: price, السعر, سعر, اسعار, بكم
cost: cost, التكلفة, تكلفه, تكاليف
quantity: quantity, qty, unit, piece, الكمية, كميه, كميات
weight: weight, الوزن, وزن
email: email, e-mail, email address, mail, البريد, بريد
title: title, position, المسمى, مسمى, وظيفه
name: name, الاسم, اسم`;

/** What such columns hold, where it is said in more ways than one. */
const VALUES = `
pending: pending, open, outstanding, waiting, قيد الانتظار, معلق, معلقه
cancelled: cancelled, canceled, cancel, cancellation, ملغي, ملغاه, الغيت, الغي, الغاوها, الغاوه, الغا
returned: returned, sent back, مرتجع, مرتجعه, ارجاعه, ارجاعها
delivered: delivered, مسلم, مسلمه, تسليمه, تسليمها
shipped: shipped, ship, مشحون, مشحونه, شحنه, شحنها, يشحن, تشحن
left: left, leave, quit, ترك, تركوا, تركوا العمل, غادر, غادروا
arrived: arrived, arrive, تصل, يصل
paid: paid, payed, مدفوع, مدفوعه, يدفع, تدفع
absent: absent, absence, غايب, غايبه, غايبون, غايبين
discontinued: discontinued, متوقف, متوقفه
no show: no show, no-show
female: female, f, woman, women, girl, انثي, نسا, بنات
male: male, m, man, men, boy, ذكر, رجال, اولاد
web: web, website, online, internet, موقع, انترنت
phone: phone, telephone, tel, هاتف
partner: partner, شريك, شركا
university: university, جامعه, جامعات
cat: cat, قطه, قطط
dog: dog, كلب, كلاب
hotel: hotel, فندق, فنادق
cafe: cafe, coffee shop, coffee house, مقهى, مقاهي, كافيه
office: office, مكتب, مكاتب
retail: retail, shop, store, متجر, متاجر, محل, محلات
electric: electric, electrical, كهربايي, كهربايه, كهرباييه
painting: painting, لوحه, لوحات
sculpture: sculpture, منحوته, منحوتات
coffee: coffee, قهوه, بن
tea: tea, شاي
abroad: abroad, overseas, foreign, خارج
red: red, احمر, حمرا
white: white, ابيض, بيضا
germany: germany, german, المانيا
france: france, french, فرنسا
austria: austria, austrian, النمسا
egypt: egypt, egyptian, مصر
united kingdom: united kingdom, uk, british, britain, great britain, england, بريطانيا, المملكه المتحده
united arab emirates: united arab emirates, uae, emirates, الامارات
united states: united states, usa, american, us of america, america, امريكا
dubai: dubai, دبي
cairo: cairo, قاهره
paris: paris, باريس
london: london, لندن
berlin: berlin, برلين
hamburg: hamburg, هامبورغ`;

export const normalize = (text: string): string =>
  text
    .normalize('NFKD')
    .replace(/[\p{M}ء\u0640]/gu, '')
    .toLowerCase()
    .replace(/ى/g, 'ي')
    .replace(/ة/g, 'ه')
    .replace(/[\u0660-\u0669]/g, (digit) => String(digit.charCodeAt(0) - 0x660))
    .replace(/[’‘]/g, "'");

interface Phrase {
  words: string[];
  meaning: string;
}

const parseLines = (lines: string): [meaning: string, forms: string[]][] =>
  lines
    .trim()
    .split('\n')
    .map((line) => {
      const [meaning, forms] = line.split(': ');
      return [meaning, forms.split(', ')];
    });

const MEANINGS = [STRUCTURE, NOUNS, VALUES].flatMap(parseLines);
const structure = new Set(parseLines(STRUCTURE).map(([meaning]) => meaning));
/** For whoever looks for a whole word. */
export const ENGLISH_NOUNS = parseLines(NOUNS).flatMap(([, forms]) =>
  forms.filter((form) => /^[a-z]+$/.test(form))
);
export const isStructure = (meaning: string): boolean => structure.has(meaning);
const FILLER = '';

/** By their first word, the longest first. */
const phrases = new Map<string, Phrase[]>();
function addPhrase(form: string, meaning: string): void {
  const words = normalize(form).split(' ');
  const others = phrases.get(words[0]) ?? [];
  phrases.set(
    words[0],
    [...others, { words, meaning }].sort((a, b) => b.words.length - a.words.length)
  );
}
for (const [meaning, forms] of MEANINGS) for (const form of forms) addPhrase(form, meaning);
for (const form of FILLERS.trim().split(/,\s+/)) addPhrase(form, FILLER);
export const isKnown = (word: string): boolean => phrases.has(word);

export interface Word {
  /** As it was typed. */
  raw: string;
  /** What it is looked up as: itself, and without what it may be bent with. */
  forms: string[];
}

export interface Term {
  /** One of the meanings above, a number, or the word itself where nothing is known of it. */
  meaning: string;
  raw: string;
  /** The words before it that say nothing by themselves. */
  lead: string;
}

const WORD =
  /\p{N}{4}-\p{N}{1,2}(?:-\p{N}{1,2})?(?!\p{N})|\p{L}+-\p{N}+(?![-\p{N}])|\p{N}+(?:[./٫]\p{N}+)+|[\p{L}\p{M}\p{N}]+(?:['’][\p{L}]+)?/gu;

export function splitWords(text: string): Word[] {
  return (
    (
      text
        .replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2')
        // "Which show" asks for one, and "show me" for none.
        .replace(/(?<=\b(?:which|what|per|each|every|next|best|this) )show\b/gi, 'shows')
        // The country, and not those who ask.
        .replace(/(?<=\b(?:the|in) )us\b/gi, 'USA')
        .replace(/\bU\.?S\b(?![.$]*\d)/g, (country) => (/\p{Ll}/u.test(text) ? 'USA' : country))
        // "و2025" are two words, and "2,000" is one number.
        .replace(/(\p{Script=Arabic})(\d)/gu, '$1 $2')
        .replace(/(\p{N})[,٬](?=\p{N}{3}(?!\p{N}))/gu, '$1')
        // A day and a price are one word each.
        .match(WORD) ?? []
    ).map((raw) => ({ raw, forms: formsOf(normalize(raw)) }))
  );
}

function formsOf(word: string): string[] {
  if (!/\p{Script=Arabic}/u.test(word)) return [...new Set([word, singular(word.replace(/'s$/, ''))])];
  const heads = [
    word,
    ...['ال', 'لل', 'و', 'ب', 'ل', 'ك', 'وال', 'بال', 'فال', 'كال', 'ول', 'وب', 'ولل'].flatMap((prefix) =>
      word.startsWith(prefix) && word.length >= prefix.length + 2 ? word.slice(prefix.length) : []
    )
  ];
  return [...new Set(heads.flatMap((head) => [head, ...bare(head)]))];
}

/** Without "our", the ending of an object and that of several. */
const bare = (word: string): string[] =>
  ['نا', 'ونا', 'ينا', 'ا', 'ها', 'ه', 'ون', 'ين', 'ات'].flatMap((suffix) => {
    const stem = word.slice(0, -suffix.length);
    if (!word.endsWith(suffix) || stem.length < 3) return [];
    return suffix === 'ات' ? [stem, `${stem}ه`] : stem;
  });

const PLURALS: [RegExp, string][] = [
  [/ies$/i, 'y'],
  [/(?<=gno|aly|the|cri)ses$/i, 'sis'],
  [/(?<=ch|sh|x|ss|tatus)es$/i, ''],
  [/s$/i, '']
];

/** By the first ending that fits, and no other: "classes" are no "clas". */
export function singular(word: string): string {
  if (/(ss|us|is)$/i.test(word) || word.length < 4) return word;
  const [plural, one] = PLURALS.find(([ending]) => ending.test(word)) ?? ['', ''];
  return word.replace(plural, one);
}

/** Reads words as terms, the longest phrases first. */
export function readTerms(words: Word[]): Term[] {
  const terms: Term[] = [];
  let lead = '';
  const isLoud = !words.some(({ raw }) => /\p{Ll}/u.test(raw));
  for (let start = 0; start < words.length;) {
    const phrase = findPhrase(words, start);
    const length = phrase?.words.length ?? 1;
    const raw = words
      .slice(start, start + length)
      .map((word) => word.raw)
      .join(' ');
    const { forms } = words[start];
    // An English word without its ending, an Arabic one as it stands.
    const word = /\p{Script=Arabic}/u.test(raw) ? forms[0] : forms.at(-1)!;
    const meaning = phrase?.meaning ?? countryOf(forms) ?? word;
    // Those who work in "IT" are not just anybody, nor is an "A" just any grade.
    const isShort =
      meaning === FILLER && !isLoud && /^\p{Lu}+$/u.test(raw) && raw !== 'I' && (raw !== 'A' || start > 0);
    if (meaning === FILLER && !isShort) lead = normalize(raw);
    // "The longest" is that with the most length.
    else for (const each of (meaning || word).split('+')) terms.push({ meaning: each, raw, lead });
    if (meaning !== FILLER || isShort) lead = '';
    start += length;
  }
  return terms;
}

function findPhrase(words: Word[], start: number): Phrase | undefined {
  const candidates = words[start].forms.flatMap((form) => phrases.get(form) ?? []);
  return (
    candidates
      .filter((phrase) => phrase.words.every((word, index) => words[start + index]?.forms.includes(word)))
      // "Show me", but "the shows in May"
      .filter(
        (phrase) =>
          phrase.meaning !== FILLER ||
          !/^[a-z]/.test(phrase.words[0]) ||
          phrase.words[0] === words[start].forms[0]
      )
      .sort((a, b) => b.words.length - a.words.length)[0]
  );
}

let countries: Map<string, string> | undefined;

/** Countries in Arabic go by their English names, as most databases have them. */
function countryOf(forms: string[]): string | undefined {
  countries ??= listCountries();
  return forms.map((form) => countries!.get(form)).find(Boolean);
}

function listCountries(): Map<string, string> {
  const [english, arabic] = ['en', 'ar'].map((locale) => new Intl.DisplayNames(locale, { type: 'region' }));
  const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
  const codes = letters.flatMap((first) => letters.map((second) => first + second));
  return new Map(
    codes
      .filter((code) => english.of(code) !== code)
      .map((code) => [normalize(arabic.of(code)!).replace(/^ال/, ''), normalize(english.of(code)!)])
  );
}

/** What a name or a stored value says, to be compared with what was asked. */
export function meaningOf(text: string): string {
  const terms = readTerms(splitWords(text));
  return terms.map(({ meaning }) => meaning).join(' ') || normalize(text);
}

/** Spelled right, though they look like a slip: "older customers" are no "order customers". */
const RIGHT =
  'older,newer,pairs,border,borders,contract,detail,details,score,scores,stage,speed,prime,shape,treat,treats,stable,seconds,write,driven,theme,themes,world,these,those'.split(
    ','
  );

/** The known word that is spelled almost like this one. */
export function findSimilar(word: string, names: string[]): string | undefined {
  const wanted = normalize(word);
  if (wanted.length < 5 || /\p{Script=Arabic}/u.test(wanted)) return undefined;
  // "Shops" are no slip where "shop" is known.
  if (phrases.has(wanted) || phrases.has(singular(wanted)) || RIGHT.includes(wanted)) return undefined;
  const words = [...phrases.values()].flat().flatMap((phrase) => phrase.words);
  const known = [...words, ...names].filter((each) => each.length > 4);
  const isMeant = (form: string) => (each: string) =>
    each[0].toLowerCase() === form[0] && isOneOff(form, each);
  return known.find(isMeant(wanted)) ?? known.find(isMeant(singular(wanted)));
}

/** One letter more, less or other, or two that changed places. */
function isOneOff(a: string, b: string): boolean {
  if (Math.abs(a.length - b.length) > 1) return false;
  let start = 0;
  while (start < a.length && a[start] === b[start]) start++;
  const [restA, restB] = [a.slice(start), b.slice(start)];
  return (
    restA.slice(1) === restB.slice(1) ||
    restA.slice(1) === restB ||
    restA === restB.slice(1) ||
    (restA[0] === restB[1] && restA[1] === restB[0] && restA.slice(2) === restB.slice(2))
  );
}

/** As our own sentences have them. */
const SPOKEN = `
money: الإيرادات
sales: المبيعات
day: اليوم
week: الأسبوع
month: الشهر
quarter: الربع
year: السنة
total: المبلغ
discontinued: متوقفة
deleted: محذوفة
cancelled: ملغاة
paid: مدفوعة
active: نشطة
left: مغادرة
retired: مستبعدة
refunded: مستردة
order product: بنود الطلبات
currency: العملة`;

const inSentences = new Map(
  parseLines(NOUNS + SPOKEN).flatMap(([meaning, forms]) => {
    const arabic = forms.find((form) => /\p{Script=Arabic}/u.test(form));
    return arabic ? [[meaning, arabic]] : [];
  })
);

/** A name as a sentence of this language has it: "order_items" and "OrderItems" become "order items". */
export function spoken(column: string, language: Language): string {
  // Cents are told as whole money.
  const name = column.replace(/(?<=.)_?cents$/i, '');
  // Sales that are counted are no revenue.
  const meaning = /^sales$/i.test(name) ? 'sales' : meaningOf(name);
  const arabic = language === 'ar' ? inSentences.get(meaning) : undefined;
  if (!arabic)
    return name
      .replace(/(\p{Ll})(?=\p{Lu})/gu, '$1 ')
      .replaceAll('_', ' ')
      .replace(/\p{Lu}(?=\p{Ll})/gu, (letter) => letter.toLowerCase());
  return /_(at|on|date)$/i.test(name) ? `تاريخ ${arabic}` : arabic;
}
