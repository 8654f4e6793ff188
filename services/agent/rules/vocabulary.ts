/**
 * What words of questions and names mean, in both languages. Each line gives a meaning and the ways to say it, without
 * endings, and behind ">" what else they may stand for where nothing is called so, the nearest first. Of the Arabic
 * forms of a noun, the first stands in our own sentences.
 */

/** How a question is put together. */
export const QUESTIONS = {
  figures: `
count: how many, number of, count, count of, كم عدد, عدد
amount: how much, how much is, how much are, how much for
howMany: كم
money: revenue, sales, sale, turnover, income, earning, taking, order value, value, spend, spent, spending, did we collect, we collected, worth, bring in, brought in, did we raise, we raised, did we make, we make, we made, we have made, made the most, makes the most, we earned, we earn, we have earned, انفاق, انفقنا, ننفق, جمعنا, مشتريات, ايرادات, ايراد, مبيعات, دخل, قيمه
sell: sell, sold, selling, did we sell, have we sold, bought, buy, بعنا, نبيع, باع, مبيع, تباع, شرا, اشترى
average: average, avg, mean, typical, متوسط, معدل, كم متوسط
total: total, sum, overall, altogether, مجموع, اجمالي, كم مجموع
share: percentage, percentage of, percent, percent of, share, share of, proportion of, نسبه`,

  order: `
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
wellPaid: highest paid, best paid, top earner, earn the most, earn most`,

  bounds: `
by: by, per, each, every, for each, for every, in terms of, broken down by, grouped by, حسب, بحسب, لكل, كل, من حيث, وفق
bound: at least, at most, على الاقل, على الاكثر
over: over, above, more than, greater than, larger than, bigger than, exceeding, cost more than, cost over, more expensive than, اكثر من, تزيد عن, تزيد على, يزيد عن, اكبر من, اعلى من, تتجاوز, اغلى من, فوق
under: under, below, less than, smaller than, cheaper than, cost less than, cost under, less expensive than, اقل من, تقل عن, يقل عن, اصغر من, ارخص من, تحت
compare: compare, compared to, compared with, comparison, vs, versus, against, قارن, مقارنه, مقابل
grow: grow, grew, growth, growing, increase, increased, go up, gone up, is business going, is it going, are we doing, زادت, زاد, نمت, نمو, ارتفعت, زياده, كيف حال
more: more
different: different, various, distinct, unique, مختلف, مختلفه`,

  states: `
had: did we have, do we have, we had
yet: yet, still
ended: anymore, any more, any longer, no longer, لم نعد, لم يعد, لم تعد, لم يعودوا, ما عاد, ما عدنا, بعد الان
current: available, active, alive, نشط, نشطه, نشطين, نشطون, متوفر, متوفره, متاح, متاحه
now: now, right now, at the moment, at present, presently, currently, these days, as of now, as of today, حاليا, الان, في الوقت الحالي
not: not, no, non, without, except, excluding, never, nobody, no one, none, didn't, haven't, hasn't, don't, doesn't, isn't, aren't, didnt, havent, hasnt, dont, doesnt, isnt, arent, بدون, غير, ليس, ليست, لم, لا, عدا, باستثنا`,

  asked: `
tables: table, schema, data, database, جداول, جدول, بيانات, قاعده البيانات
chart: chart, graph, plot, diagram, chart of, graph of, رسم بياني, مخطط
where: where, اين, من اين
who: who, people, person`,

  times: `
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
yesterday: yesterday, امس, يوم امس
tomorrow: tomorrow, غدا
day: day, daily, يوم, يومي, يوميه, ايام
week: week, weekly, اسبوع, اسبوعي, اسبوعيه, اسابيع
month: month, monthly, شهر, شهري, شهريه, اشهر, شهور
quarter: quarter, quarterly, ربع, فصل, ربع سنوي, ارباع
year: year, yearly, annual, annually, سنه, عام, سنوي, سنويه, سنوات, اعوام`,

  months: `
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
december: december, dec, ديسمبر, كانون الاول`,

  numbers: `
2: two, اثنين, اثنان
3: three, ثلاثه, ثلاث
4: four, اربعه, اربع
5: five, خمسه, خمس
6: six, سته, ست
7: seven, سبعه, سبع
8: eight, ثمانيه, ثماني
9: nine, تسعه, تسع
10: ten, عشره, عشر
12: twelve, اثنا عشر`
};

/** Words that ask politely and change nothing. */
export const FILLERS = `
how, what, which, whom, whose, when, most of, is, are, was, were, be, been, am, a, an, the, of, in, on, at, to, for, from,
with, with a, with an, with any, and, or, there, here, have, has, had, do, does, did, we, our, us, i, me, my, you, your, they, their, it, its, that,
so, far, please, pls, plz, may i, may we, can, could, would, will, should, give, tell, show, list, find, get, gets, got, own, see, display, want, need,
know, look, let, s, all, any, some, ever, ours, live, come, came, through, via, place, placed, went,
into, find out, than, as, kind of, type of, sort of, but, much, hi, hello, hey, thanks, thank, good morning, then, please,
draw, draw me, anything, something, anyone, someone, everything, altogether, at all, i mean, thats, look after, we work with, offer, belong, belongs, name of, names of, whats, whos, hows, wheres, bring, brings, handle, handled, what's, who's, how's, where's, i'd, select, figure, between, come in, came in, number, about, them, those, these, ones, dr, mr, mrs,
ما, ماذا, من, هو, هي, هم, هل, اي, ايه, في, على, الى, عن, مع, و, او, التي, الذي, الذين, لدينا, عندنا, لدي, عندي, لنا, الينا,
نا, اعرض, اعرض لي, اظهر, اعطني, اريد, ارني, هات, كانت, كان, يكون, تم, بلغ, بلغت, وصل, وصلنا, وصلت, جا, جات, عبر, فيها, فيه,
ارسم, ارسم لي, انضم, يحقق, تحقق, حقق, ذلك, هناك, يوجد, توجد, انواع, نوع, كل ما, جميع, صاحب, صاحبه, لو سمحت, من فضلك, نحن, شركه, كم هو, بين,
خلال, ان, قد, رويه, معظم, غالبيه, اسما, نقدمه, نتعامل معها, ينتمي, حصل, مرحبا, اهلا, السلام عليكم, صباح الخير, شكرا, به, بها, لها, له, يتم, معنا, يعمل, حصلنا, عليها, شييا, شي, قط, ابدا, حتى الان, متى`;

/** What databases keep, and what their columns say of it. Of a short form that fits two, the first is meant. */
export const THINGS = {
  trade: `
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
loan: loan, borrow, borrowed, lend, lent, الإعارات, اعاره, اعارات, استعاره, استعارات, يستعر, استعار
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
shipment: shipment, الشحنات, شحنات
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
student: student, pupil, الطلاب, طالب, طلاب, طالبات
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
price: price, السعر, سعر, اسعار, بكم
cost: cost, التكلفة, تكلفه, تكاليف`,

  descriptions: `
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
cancelled: cancelled, canceled, cancel, cancellation, ملغي, ملغاه, الغيت, الغي, الغاوها, الغاوه, الغا
returned: returned, sent back, مرتجع, مرتجعه, ارجاعه, ارجاعها
delivered: delivered, مسلم, مسلمه, تسليمه, تسليمها
shipped: shipped, ship, مشحون, مشحونه, شحنه, شحنها, يشحن, تشحن
left: left, leave, quit, ترك, تركوا, تركوا العمل, غادر, غادروا
arrived: arrived, arrive, تصل, يصل
paid: paid, payed, مدفوع, مدفوعه, يدفع, تدفع
absent: absent, absence, غايب, غايبه, غايبون, غايبين
discontinued: discontinued, متوقف, متوقفه
no show: no show, no-show`,

  kinds: `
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
