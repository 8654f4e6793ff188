/**
 * What words of questions and names mean, in both languages. Each line gives a meaning and the ways to say it, without
 * endings, and behind ">" what else they may stand for where nothing is called so, the nearest first. Of the Arabic
 * forms of a noun, the first stands in our own sentences.
 */

/** How a question is put together. */
export const QUESTIONS = {
  figures: `
count: how many, number of, count, count of
amount: how much, how much is, how much are, how much for
money: revenue, sales, sale, turnover, income, earning, taking, order value, value, spend, spent, spending, worth, bring in, brought in
sell: sell, sold, selling, did we sell, have we sold, bought, buy
average: average, avg, mean, typical
total: total, sum, overall, altogether
share: percentage, percentage of, percent, percent of, share, share of, proportion of`,

  order: `
most: most of them, most of those, most often, top, best, busiest, most, biggest, highest, largest, greatest, strongest, maximum, most popular, popular, best selling, most common, most frequent
late: late, overdue, past due, past their due date
most+length: longest
least+length: shortest
length+over: longer than
most+product: best seller, bestseller, top seller
least: worst, bottom, least, lowest, smallest, fewest, weakest, minimum, least popular
newest: latest, newest, most recent, most recently, recently, recent, new, youngest
oldest: oldest, earliest
expensive: expensive, most expensive to buy, most expensive, priciest, valuable, most valuable
cheap: cheap, cheapest, least expensive
wellPaid: highest paid, best paid, top earner, earn the most, earn most`,

  bounds: `
by: by, per, each, every, for each, for every, in terms of, broken down by, grouped by
bound: at least, at most
over: over, above, more than, greater than, larger than, bigger than, exceeding, cost more than, cost over, more expensive than
under: under, below, less than, smaller than, cheaper than, cost less than, cost under, less expensive than
compare: compare, compared to, compared with, comparison, vs, versus, against
grow: grow, grew, growth, growing, increase, increased, go up, gone up, is business going, is it going, are we doing
more: more
different: different, various, distinct, unique`,

  states: `
had: did we have, do we have, we had
yet: yet, still
ended: anymore, any more, any longer, no longer
current: available, active, alive
now: now, right now, at the moment, at present, presently, currently, these days, as of now, as of today
not: not, no, non, without, except, excluding, never, nobody, no one, none, didn't, haven't, hasn't, don't, doesn't, isn't, aren't, didnt, havent, hasnt, dont, doesnt, isnt, arent`,

  asked: `
tables: table, schema, data, database
chart: chart, graph, plot, diagram, chart of, graph of
where: where
who: who, people, person`,

  times: `
last: last, past, previous
next: next, upcoming
this: this
first: first, 1st
second: second, 2nd
third: third, 3rd
fourth: fourth, 4th
since: since, after
before: before, until, until the end of
today: today
yesterday: yesterday
tomorrow: tomorrow
day: day, daily
week: week, weekly
month: month, monthly
quarter: quarter, quarterly
year: year, yearly, annual, annually`,

  months: `
january: january, jan
february: february, feb
march: march, mar
april: april, apr
month of may: in may, of may, since may, last may
june: june, jun
july: july, jul
august: august, aug
september: september, sep, sept
october: october, oct
november: november, nov
december: december, dec`,

  numbers: `
2: two
3: three
4: four
5: five
6: six
7: seven
8: eight
9: nine
10: ten
12: twelve`
};

/** Words that ask politely and change nothing. */
export const FILLERS = `
how, what, which, whom, whose, when, most of, is, are, was, were, be, been, am, a, an, the, of, in, on, at, to, for, from,
with, with a, with an, with any, and, or, there, here, have, has, had, do, does, did, we, our, us, i, me, my, you, your, they, their, it, its, that,
so, far, please, pls, plz, may i, may we, can, could, would, will, should, give, tell, show, list, find, get, gets, got, own, see, display, want, need,
know, look, let, s, all, any, some, ever, ours, live, come, came, through, via, place, placed, went,
into, find out, than, as, kind of, type of, sort of, but, much, hi, hello, hey, thanks, thank, good morning, then, please,
draw, draw me, anything, something, anyone, someone, everything, altogether, at all, i mean, thats, look after, we work with, offer, belong, belongs, name of, names of, whats, whos, hows, wheres, bring, brings, handle, handled, what's, who's, how's, where's, i'd, select, figure, between, come in, came in, number, about, them, those, these, ones, dr, mr, mrs`;

/** What databases keep, and what their columns say of it. Of a short form that fits two, the first is meant. */
export const THINGS = {
  trade: `
order: order, ordered, purchase, الطلبات, طلب, طلبات, طلبيه, طلبيات
customer: customer, costumer, client, buyer, العملاء, عميل, عملا, زبون, زباين
product: product, item, article, goods, المنتجات, منتج, منتجات, سلعه, سلع
employee: employee, staff, worker, colleague, people work, people working, work, sales rep, rep, salesperson, seller, الموظفين, موظف, موظفين, موظفون, بايع, بايعين
supplier: supplier, vendor, الموردين, مورد, موردين
invoice: invoice, bill, billed, invoiced, الفواتير, فاتوره, فواتير
payment: payment, المدفوعات, دفعه, دفعات, مدفوعات, الدفع
user: user, member, المستخدمين, مستخدم, مستخدمين, عضو, اعضا
account: account, الحسابات, حساب, حسابات
subscription: subscription, subscriber, الاشتراكات, اشتراك, اشتراكات
plan: plan, الباقات, باقه, باقات, خطه, خطط
ticket: ticket, التذاكر, تذكره, تذاكر
project: project, المشاريع, مشروع, مشاريع
expense: expense, المصروفات, مصروف, مصروفات, مصاريف
donation: donation, التبرعات, تبرع, تبرعات
signup: signup, sign up, sign ups, registration, التسجيلات, تسجيل, تسجيلات
fee: fee, الرسوم, رسم, رسوم, اجره
reason: reason, السبب, سبب, اسباب`,

  bookings: `
booking: booking, reservation, الحجوزات, حجز, حجوزات
appointment: appointment, المواعيد, موعد, مواعيد
visit: visit, الزيارات, زياره, زيارات
rental: rental, الإيجارات, ايجار, ايجارات
loan: loan, borrow, borrowed, lend, lent, الإعارات, اعاره, اعارات, استعاره, استعارات
room: room, الغرف, غرفه, غرف
guest: guest, الضيوف, ضيف, ضيوف, نزيل, نزلا
session: session, الجلسات, جلسه, جلسات
event: event, الفعاليات, فعاليه, فعاليات
seat: seat, المقاعد, مقعد, مقاعد
venue: venue, hall, القاعات, قاعه, قاعات`,

  places: `
branch: branch, الفروع, فرع, فروع
warehouse: warehouse, المستودعات, مستودع, مستودعات
country: country, nation, البلد, بلد, بلدان, دوله, دول
city: city, town, المدينة, مدينه, مدن
station: station, المحطات, محطه, محطات`,

  transport: `
trip: trip, sailing, voyage, الرحلات, رحله, رحلات
shipment: shipment, الشحنات, شحنة, شحنات
vessel: vessel, boat, السفن, سفينه, سفن
port: port, harbour, الموانئ, مينا, مواني
passenger: passenger, الركاب, راكب, ركاب
vehicle: vehicle, المركبات, مركبه, مركبات
car: car, السيارات, سياره, سيارات
driver: driver, السائقين, سايق, سايقين`,

  health: `
animal: animal, الحيوانات, حيوان, حيوانات
treatment: treatment, العلاجات, علاج, علاجات
patient: patient, المرضى, مريض, مرضي
doctor: doctor, physician, vet, الأطباء, طبيب, اطبا
diagnosis: diagnosis, التشخيصات, تشخيص, تشخيصات`,

  learning: `
student: student, pupil, الطلاب, طالب, طلاب, طلبة
teacher: teacher, instructor, المعلمين, معلم, معلمين, معلمون, مدرس, مدرسين
class: class, الصفوف, صف, صفوف
subject: subject, المواد, ماده, مواد
grade: grade, الدرجات, درجه, درجات, علامه, علامات
exam: exam, الامتحانات, امتحان, امتحانات
institute: institute, المعاهد, معهد, معاهد`,

  culture: `
performance: performance, العروض, عرض, عروض
production: production, shows, المسرحيات, مسرحيه, مسرحيات
season: season, المواسم, موسم, مواسم
exhibition: exhibition, المعارض, معرض, معارض
book: book, الكتب, كتاب, كتب
film: film, movie, الأفلام, فيلم, افلام
actor: actor, الممثلين, ممثل, ممثلين
album: album, الألبومات, البوم, البومات
track: track, song, الأغاني, اغنيه, اغاني
artist: artist, الفنانين, فنان, فنانين`,

  work: `
workshop: workshop, الورش, ورشه, ورش
tool: tool, الأدوات, اداه, ادوات
machine: machine, الآلات, اله, الات
repair: repair, الإصلاحات, اصلاح, اصلاحات
volunteer: volunteer, المتطوعين, متطوع, متطوعين, متطوعون
material: material, الخامات, خامه, خامات
telescope: telescope, التلسكوبات, تلسكوب, تلسكوبات
observer: observer, الراصدين, راصد, راصدين`,

  farming: `
wine: wine, النبيذ, نبيذ
bottle: bottle, الزجاجات, زجاجه, زجاجات
tank: tank, الخزانات, خزان, خزانات
harvest: harvest, المحاصيل, محصول, محاصيل`,

  measures: `
temperature: temperature, درجة الحرارة, درجه الحراره, حراره
length: length, duration, how long, running time, running minutes, milliseconds, المدة, مده
hectare: hectare, ha, هكتار
kilo: kilo, kilogram, kg, كيلوغرام, كيلو
millilitre: millilitre, ml, مليلتر
litre: litre, liter, l, لتر
km: km, kilometer, kilometre, كيلومتر
age: age, العمر, عمر, اعمار
weight: weight, الوزن, وزن
quantity: quantity, qty, unit, piece, الكمية, كميه, كميات
rating: rating, التقييم, تقييم, تقييمات`,

  money: `
budget: budget, الميزانية, ميزانيه
salary: salary, wage, الراتب, راتب, رواتب, اجر, اجور
price: price, السعر, سعر, اسعار
cost: cost, التكلفة, تكلفه, تكاليف`,

  descriptions: `
type: type, kind, النوع, نوع
category: category, الفئة, فيه, فيات, صنف, اصناف
segment: segment, الشريحة, شريحه, شرايح
status: status, state, الحالة, حاله, حالات
channel: channel, القناة, قناه, قنوات
team: team, department, dept, الفريق, فريق, فرق, قسم, اقسام
priority: priority, الأولوية, اولويه
specialty: specialty, speciality, التخصص, تخصص, تخصصات
email: email, e-mail, email address, mail, البريد, بريد
title: title, position, المسمى, مسمى, وظيفه
name: name, الاسم, اسم`
};

/** What people do, and what tells of it: no more than that a verb says. */
export const DEEDS = {
  all: `
teach: teach, taught > lesson, class, course
throw away: throw away, threw away, thrown away > waste`
};

/** What such columns hold, where it is said in more ways than one. */
export const VALUES = {
  states: `
pending: pending, open, outstanding, waiting, قيد الانتظار, معلق, معلقه
cancelled: cancelled, canceled, cancel, cancellation, ملغي, ملغاه
returned: returned, sent back, مرتجع, مرتجعه
delivered: delivered, مسلم, مسلمه
shipped: shipped, ship, مشحون, مشحونه
left: left, leave, quit
arrived: arrived, arrive
paid: paid, payed, مدفوع, مدفوعه
absent: absent, absence, غايب, غايبه, غايبون, غايبين
discontinued: discontinued, متوقف, متوقفه
no show: no show, no-show`,

  kinds: `
female: female, f, woman, women, girl, انثي, نسا, بنات
male: male, m, man, men, boy, ذكر, رجال, اولاد
web: web, website, online, internet, موقع, انترنت
phone: phone, telephone, tel, رقم هاتف, رقم تلفون, رقم جوال, رقم موبايل, هاتف, تلفون, جوال, موبايل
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
white: white, ابيض, بيضا`,

  places: `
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
hamburg: hamburg, هامبورغ`
};

/** What our own Arabic sentences call the rest. */
export const SPOKEN = `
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

type Line = [meaning: string, forms: string[], near: string[]];

export const parseLines = (lines: string): Line[] =>
  lines
    .trim()
    .split('\n')
    .map((line) => {
      const [said, near] = line.split(' > ');
      const [meaning, forms] = said.split(': ');
      return [meaning, forms.split(', '), near?.split(', ') ?? []];
    });

export const parseAll = (groups: Record<string, string>) => Object.values(groups).flatMap(parseLines);
