/**
 * Arabic words under the English ones that they are read as. What databases keep is in the vocabulary. Hamzas, vowels,
 * "the" and what else a word is bent with are left out when they are looked up.
 */

/** How a question is put together. */
export const ARABIC_QUESTIONS = `
total number of: عدد إجمالي, العدد الإجمالي, إجمالي عدد, مجموع عدد, العدد الكلي
number of: عدد, كم عدد, كم هو عدد, كم كان عدد, كم بلغ عدد, قديش عدد, كام عدد
how many: كم, كام, قديش, قديه
how much: كم بلغت, كم بلغ, كم تبلغ, كم يبلغ
how often: كم مرة, كام مرة
how many people: كم واحد, كام واحد
for how much: بكم, بكام, بقديش
we pay: دفعنا, ندفع, سددنا, نسدد
revenue: إيرادات, إيراد, مداخيل, دخل, مدخول, عوائد
sales: مبيعات, عمليات البيع
sale: عملية بيع, عمليات بيع
value: قيمة
spending: إنفاق, مشتريات
average: متوسط, معدل, وسطي, بالمتوسط, في المتوسط
total: مجموع, إجمالي, كامل
percentage of: نسبة
best: أفضل, أحسن
biggest: أكبر, أضخم
highest: أعلى
strongest: أقوى
most: أكثر, أكتر, أكبر عدد من, أكبر عدد, أعلى عدد من, أعلى عدد, أكثر عدد من, أكثر من غيره, أكثر من غيرها, أكثر من غيرهم, أكثر شي, أكثر شيء
most popular: أكثر شعبية, أكثر رواجا, أكثر طلبا
busiest: أكثر ازدحاما, أكثر انشغالا
worst: أسوأ
least: أقل
fewest: أقل عدد من, أقل عدد
lowest: أدنى
smallest: أصغر
weakest: أضعف
late: متأخر
due: مستحق
not paid amounts: المبالغ المستحقة, مبالغ مستحقة
we owe: ندين, علينا ديون
overdue: متأخر عن السداد, متأخر عن الدفع, فات موعد سداده, فات موعد سدادها
delay: تأخير
late fees: غرامات التأخير, غرامة التأخير, رسوم التأخير
longest: أطول
shortest: أقصر
heaviest: أثقل
fastest: أسرع
newest: أحدث
new: جديد, جدد
aged: سنا, عمرا, بالعمر, بالسن, في العمر
earliest: أقدم
most expensive: أغلى, أثمن
cheapest: أرخص
each: كل, كل واحد من
sell: يباع, تباع
best selling: أكثر مبيعا, أكثر بيعا, أكتر مبيعا
sold: مبيع, مباع
by: حسب, بحسب, على حسب, وفق, وفقا, تبعا
in terms of: من حيث, من ناحية
at least: على الأقل
at most: على الأكثر, كحد أقصى, بحد أقصى
over: أكثر من, أكتر من, تزيد عن, تزيد على, يزيد عن, يزيد على, أكبر من, أعلى من, تتجاوز, يتجاوز, فوق
more expensive than: أغلى من
less than: أقل من, تقل عن, يقل عن, أصغر من, أدنى من, تحت
cheaper than: أرخص من
compare: قارن, قارن بين
compared to: مقارنة, بالمقارنة
versus: مقابل
grew: زادت, زاد, نمت, نما, ارتفعت, ارتفع, تحسنت
growth: نمو, زيادة
are we doing: كيف حال, كيف وضع
single: واحد
difference between: فرق بين, الفرق بين
different: مختلف
still: ما زال, مازال, ما زالت, مازالت, ما زالوا, مازالوا, لا يزال, لا تزال, لا يزالون, لسه, لسا
no longer: لم نعد, لم يعد, لم تعد, لم يعودوا, ما عاد, ما عدنا, ما عادت, ما عادوا
any more: بعد الآن
active: نشط, نشيط, فعال
available: متوفر, متاح, متوافر
open: مفتوح
closed: مغلق, مقفل, مسكر
empty: فارغ, فاضي
working hours: ساعات العمل, ساعات عمل
monthly rent: إيجار شهري, الإيجار الشهري
hourly: بالساعة, للساعة, في الساعة
hourly rate: سعر الساعة, أجرة الساعة, أجر الساعة
daily rate: سعر اليوم, أجرة اليوم, إيجار يومي, الإيجار اليومي, سعر الإيجار اليومي
method: طريقة, وسيلة
shipping: الشحن
left: ترك العمل, تركوا العمل, ترك المدرسة, تركوا المدرسة, ترك الشركة, تركوا الشركة
without: بدون, من دون, دون, بلا, من غير
except: عدا, ما عدا, باستثناء, ما عدى
not: غير, ليس, ليست, ليسوا, مش, مو, مب
didn't: لم
doesn't: لا
that didn't: اللي ما, الذي ما, التي ما, الذين ما, يلي ما
not any: مافي, ما في, مفيش, ماكو, ما فيش
without any: ماعنده, ماعندها, ماعندهم, معندوش, معندهاش, معندهمش, ماله, مالها, مالهم, ما عنده, ما عندها, ما عندهم, ما له, ما لها, ما لهم, ما فيه, ما فيها, ليس لديه, ليس لديها, ليس لديهم, ليس له, ليس لها, ليس لهم, ليس عنده, ليس عندها, ليس عندهم, ليس فيه, ليس فيها, لا يملك, لا تملك, لا يملكون, لم يكن له, لم تكن له, لم يكن لها, لم تكن لها, لم يكن لديه, لم يكن لديها, لم يكن لديهم, لم تكن لديهم, لم يكن عنده, لم يكن عندهم
tables: جدول, جداول
data: بيانات, قاعدة البيانات
chart: رسم بياني, مخطط, شارت
where: أين, وين, فين, من أين, من وين, منين
who: مين, منو, من هو, من هي, من هم, من الذي, من التي, من الذين
employees: من يعمل, من يشتغل, مين يعمل, مين بيشتغل, مين يشتغل`;

/** Times. A dual is two of them. */
export const ARABIC_TIMES = `
last time: آخر مرة
last: ماضي, سابق, آخر, أخير, فائت, منصرم, اللي فات, اللي فاتت, اللي راح, اللي راحت, اللي مضى, اللي مضت
next: قادم, مقبل, جاي, جاية, جايه, تالي, اللي جاي, اللي جاية
this: هذي, هذا, هذه, هاي, هاد, ده, دي, حالي, ذا
first: أول, أولى
second: ثاني, تاني
third: ثالث, تالت
fourth: رابع
since: منذ, ابتداء من, اعتبارا من
after: بعد
before: قبل
until the end of: حتى, لغاية
this year: منذ بداية العام, منذ بداية السنة, من بداية العام, من بداية السنة, منذ أول السنة, من أول السنة
this month: منذ بداية الشهر, من بداية الشهر, من أول الشهر
today: اليوم, النهارده
tonight: الليلة
yesterday: أمس, يوم أمس, امبارح, مبارح, البارحة
tomorrow: غدا, بكره, بكرا
day: يوم
days: أيام
weekday: يوم من أيام الأسبوع, أيام الأسبوع, يوم في الأسبوع, يوم بالأسبوع
time of day: ساعة من اليوم, ساعات اليوم, وقت من اليوم
monday: يوم الاثنين, يوم الإثنين
tuesday: ثلاثاء, يوم الثلاثاء
wednesday: أربعاء, يوم الأربعاء
thursday: خميس, يوم الخميس
friday: جمعة, يوم الجمعة
saturday: سبت, يوم السبت
sunday: يوم الأحد
2 days: يومين, يومان
daily: يومي
per day: يوميا, في اليوم, باليوم, لليوم
week: أسبوع
weeks: أسابيع
2 weeks: أسبوعين, أسبوعان
weekly: أسبوعي
per week: أسبوعيا
month: شهر
months: أشهر, شهور
2 months: شهرين, شهران
monthly: شهري
per month: شهريا, شهرا بشهر, شهر بشهر
quarter: ربع
quarters: أرباع
half: نصف
quarterly: ربع سنوي, فصلي
year: سنة, عام
years: سنوات, أعوام, سنين
2 years: سنتين, سنتان, عامين, عامان
yearly: سنوي
per year: سنويا
january: يناير, كانون الثاني, جانفي
february: فبراير, شباط, فيفري
march: مارس, آذار
april: أبريل, إبريل, نيسان, أفريل
in may: مايو, أيار
june: يونيو, يونيه, حزيران, جوان
july: يوليو, يوليه, تموز, جويلية
august: أغسطس, آب, أوت
september: سبتمبر, أيلول
october: أكتوبر, تشرين الأول
november: نوفمبر, تشرين الثاني
december: ديسمبر, كانون الأول
2: اثنين, اثنان, اثنتين, اتنين
3: ثلاثة, ثلاث, تلاتة, تلات
4: أربعة, أربع
5: خمسة, خمس
6: ستة, ست
7: سبعة, سبع
8: ثمانية, ثماني, تمانية, ثمان
9: تسعة, تسع
10: عشرة, عشر
12: اثنا عشر, اثني عشر
15: خمسة عشر, خمس عشرة
20: عشرين, عشرون
30: ثلاثين, ثلاثون
50: خمسين, خمسون
100: مئة, مائة, مية
200: مئتين, مائتين, ميتين
500: خمسمئة, خمسمائة, خمسمية
1000: ألف`;

/** Words that only ask, or tell how the next one belongs to those before. */
export const ARABIC_FILLERS = `
because of: بسبب, نتيجة
in: في, ضمن, داخل, خلال, أثناء
from: من, منه, منها, منهم
to: إلى, إليه, إليها, إليهم
on: على, عليها, عليه, عليهم
number: رقم
we did: عملنا, سوينا, قمنا
about: عن, حول, عنه, عنها, عنهم
between: بين, ما بين
with: مع, معه, معها, معهم, صاحب, ذات, ذو
me: لي
with us: العمل عندنا, العمل لدينا, العمل معنا, من عنا, من عندنا, معنا, إلينا, لنا, علينا, منا, مننا
via: عبر, عن طريق, بواسطة, من خلال
and: و
or: أو
that: الذي, التي, الذين, اللي, يلي, اللواتي, أن, ذلك
has: لديه, لديها, لديهم, عنده, عندها, عندهم, له, لها, لهم, فيه, فيها, فيهم, به, بها, حصل, حصل على, حصلت على, يحقق, تحقق, حقق, حققت
do we have: عندنا, لدينا, عنا, لدي, عندي
we got: جانا, جتنا, اجانا, اجتنا, يجينا, تجينا, يصلنا, تصلنا, يأتينا, تأتينا, وصلنا, وصلتنا, جاءنا, جاءتنا, جانا, حصلنا, حصلنا على, حصلنا عليها, وصل, وصلت, جاء, جاءت
which: أي, أية, أنهي
what: ما, ماذا, ما هو, ما هي, ما هم, شو, إيش, ايش, وش, إيه, شنو
is: هو, هي, هم, كان, كانت, كانوا, يكون, تكون, بلغ, بلغت, يبلغ, تبلغ, تم, تمت, يتم, قد, رح, راح
is there: يوجد, توجد, هناك, موجود
how: كيف, إزاي, شلون
when: متى, إمتى
do: هل
all: جميع, كافة, كل ما
show me: رتب, رتب لي, أعرف, نعرف, معرفة, عطني, عطيني, هات لي, هاتلي, جيب لي, جيبلي, قائمة, لستة, اعرض, اعرض لي, أظهر, أظهر لي, أرني, أعطني, أعطيني, أعطينا, وريني, ورني, هات, جيب, أريد, بدي, عايز, عاوز, أبغى, أبي, رؤية
draw: ارسم, ارسم لي
please: من فضلك, لو سمحت, رجاء, الرجاء, فضلا, ممكن
names of: أسماء
kind of: أنواع
most of: معظم, غالبية, أغلب
now: الآن, حاليا, الحين, هلأ, هلق, دلوقتي, هسه, في الوقت الحالي
so far: حتى اليوم, لحد اليوم, لغاية اليوم, إلى اليوم, حتى الآن, إلى الآن, لحد الآن, لغاية الآن, لحد دلوقتي, حتى هذه اللحظة
ever: قط, أبدا, شيء, شيئا, شي, أي شيء
we: نحن, احنا
we offer: نقدم, نقدمه, نقدمها
we work with: نتعامل معها, نتعامل معهم, نتعامل معه
belongs: ينتمي, تنتمي, ينتمون
are: يعمل, يعملون, يشتغل, يشتغلون
hello: مرحبا, أهلا, السلام عليكم, مساء الخير, هلا
good morning: صباح الخير
thanks: شكرا`;

/**
 * Verbs: in English as it was done and as one does it (and another, where that says something else), in Arabic as he did
 * it, as he does it where that doesn't follow, and what it is called.
 */
export const ARABIC_VERBS = `
sold, sell, sells: باع, بيع
bought, buy: اشترى, شراء
ordered, order: طلب, طلب
booked, booked: حجز, حجز
requested, request: طلب, طلب
paid, pay: دفع, دفع
paid, pay: سدد, سداد, تسديد
spent, spend: أنفق, إنفاق
spent, spend: صرف, صرف
raised, raise: جمع, جمع
gained, gain: كسب, كسب
cost, cost: كلف, تكلفة
cancelled, cancel: ألغى, إلغاء
returned, return: أرجع, إرجاع
returned, return: أعاد, إعادة
refunded, refund: رد, رد
delivered, delivered: سلم, توصيل, تسليم
arrived, arrive: وصل, يصل, وصول
shipped, ship: شحن, شحن
sent, send: أرسل, إرسال
left, leave: ترك, مغادرة
left, leave: غادر, مغادرة
left, leave: استقال, يستقيل, استقالة
departed, depart: انطلق, انطلاق
joined, join: انضم, انضمام
joined, join: التحق, التحاق
registered, register: سجل, تسجيل
registered, register: تسجل, تسجيل
subscribed, subscribe: اشترك, اشتراك
hired, hire: وظف, توظيف
hired, hire: عين, تعيين
started, start: بدأ, بداية
ended, end: انتهى, نهاية
opened, open: فتح, فتح
opened, open: افتتح, افتتاح
closed, close: أغلق, إغلاق
issued, issue: أصدر, إصدار
issued, issue: صدر, صدور
received, receive: استلم, استلام
received, receive: تلقى, تلقي
donated, donate: تبرع, تبرع
rented, rent: استأجر, استئجار
borrowed, borrow: استعار, يستعير, استعارة
lent, lend: أعار, إعارة
repaired, repair: أصلح, إصلاح
repaired, repair: صلح, تصليح
died, die: مات, يموت, موت
died, die: توفي, وفاة
owed, owe: دان, يدين
driven, drive: قطع, قيادة
took, take: استغرق, استغراق
used, use: استخدم, استخدام
used, use: استعمل, استعمال
gave, give: أعطى, إعطاء
gave, give: عطى
held, hold: عقد, انعقاد
visited, visit: زار, يزور, زيارة
completed, complete: اكتمل, اكتمال
completed, complete: أنجز, إنجاز
finished, finish: خلص, انتهاء
created, create: أنشأ, إنشاء
added, add: أضاف, إضافة
acquired, acquire: اقتنى, اقتناء
reported, report: أبلغ, إبلاغ
scheduled, schedule: جدول, جدولة
posted, post: نشر, نشر
harvested, harvest: قطف, قطف
harvested, harvest: حصد, حصاد
produced, produce: أنتج, إنتاج
built, build: بنى, بناء
attended, attend: حضر, حضور
wasted, waste: أهدر, إهدار
expired, expire: انتهت صلاحيته, انتهاء الصلاحية`;

/** What else databases keep, each as one and as several. A word that the vocabulary has in Arabic isn't needed here. */
export const ARABIC_NOUNS = {
  people: `
people: ناس, أفراد
vet: بيطري, بيطريين, طبيب بيطري, أطباء بيطريين, الأطباء البيطريين
agent: مندوب, مندوبين, وسيط, وسطاء
director: مخرج, مخرجين
adult: بالغ, بالغين
captain: قبطان, قباطنة
crew: طاقم, طواقم
accountant: محاسب, محاسبين
singer: مطرب, مطربين, مغني
designer: مصمم, مصممين
subscriber: مشترك, مشتركين`,

  trade: `
credit: ائتمان
money: مال, أموال, فلوس, مصاري, نقود
delivery: توصيلة, توصيلات, تسليمات
shop: دكان, دكاكين
market: سوق, أسواق
import: استيراد, واردات
export: تصدير, صادرات
request: التماس, التماسات
loan: قرض, قروض
purchase: عملية شراء, عمليات شراء
rental: تأجير, تأجيرات, عملية تأجير, عمليات تأجير`,

  places: `
region: إقليم, أقاليم
building: عمارة, عمارات
house: فيلا, فلل
plot: قطعة أرض, قطع أراضي
pharmacy: صيدلية, صيدليات
kitchen: مطبخ, مطابخ
bar: بار, بارات
gym: صالة رياضية, صالات رياضية
garden: حديقة, حدائق
garage: كراج, كراجات
parking space: موقف سيارة, مواقف سيارات, مواقف السيارات
sea: بحر, بحار
view: إطلالة, إطلالات`,

  things: `
translator: مترجم, مترجمين
word: كلمة, كلمات
snack: سناك, سناكات, وجبة خفيفة, وجبات خفيفة
frame: إطار, إطارات
glasses: نظارة, نظارات
exam: اختبار, اختبارات
fuel: بنزين, ديزل
thing: شيء, أشياء, أغراض
work: عمل, أعمال
painting: رسمة, رسمات
event: مناسبة, مناسبات, حفلة, حفلات, حفل
wedding: زفاف, حفل زفاف, حفلات زفاف, حفلات الزفاف, عرس, أعراس
birthday: عيد ميلاد, أعياد ميلاد, أعياد الميلاد
contribution: مساهمة, مساهمات
ship: باخرة, بواخر
digger: حفارة, حفارات
crane: رافعة, رافعات
generator: مولد, مولدات
engine: محرك, محركات
laptop: لابتوب, لابتوبات, حاسوب محمول
printer: طابعة, طابعات
phone: هاتف محمول, هواتف
maths: رياضيات
science: علوم
physics: فيزياء
chemistry: كيمياء
music: موسيقى
sport: رياضة
saw: منشار, مناشير
drill: مثقاب, مثاقب, دريل
ladder: سلم, سلالم
computer: كمبيوتر, كمبيوترات, حاسوب, حواسيب
damage: ضرر, أضرار
operation: عملية جراحية, عمليات جراحية, العمليات الجراحية
rabbit: أرنب, أرانب
turtle: سلحفاة, سلاحف
crop: محصول زراعي, محاصيل زراعية
recipe: وصفة طعام, وصفات الطعام
key: مفتاح, مفاتيح
sheet: ورقة, أوراق
poster: ملصق, ملصقات, بوستر
date: تاريخ, تواريخ
code: رمز, رموز, كود, أكواد
limit: حد, حدود
newsletter: نشرة بريدية, نشرات بريدية, النشرة البريدية, النشرة
water: ماء, مياه`
};

/** What their columns hold. */
export const ARABIC_VALUES = `
card: فيزا, كارت
cash: نقدا, كاش, نقدي, نقد
bank transfer: تحويل بنكي, حوالة بنكية, حوالة
cheque: شيك, شيكات
confirmed: مؤكد
completed: مكتمل, منجز
approved: معتمد, موافق عليه
rejected: مرفوض
in progress: قيد التنفيذ, قيد العمل, جار
in transit: في الطريق
draft: مسودة, مسودات
scheduled: مجدول
expired: منتهي, منتهي الصلاحية
urgent: عاجل, مستعجل
emergency: طارئ, طوارئ
free: مجاني
broken: معطل, مكسور, خربان
vegetarian: نباتي
private: خاص
public: عام للجميع, حكومي
organic: عضوي
online: أونلاين, اون لاين
copper: نحاس
brass: نحاس أصفر
iron: حديد
steel: فولاذ, صلب
aluminium: ألمنيوم, ألومنيوم
lead: رصاص
gold: ذهب
silver: فضة
plastic: بلاستيك
cardboard: كرتون
glass: زجاج
cotton: قطن
bread: خبز
cake: كعكة, كعك, كيك
croissant: كرواسون
flour: طحين, دقيق
sugar: سكر
cheese: جبنة, جبن
meat: لحم, لحوم
chicken: دجاج, فراخ
rice: رز, أرز
vegetable: خضار, خضروات
fruit: فاكهة, فواكه
olive: زيتون
oil: زيت, زيوت
juice: عصير, عصائر
food: طعام, أكل, أغذية
clothes: ملابس
black: أسود, سوداء
blue: أزرق, زرقاء
green: أخضر, خضراء
yellow: أصفر, صفراء
summer: صيف
winter: شتاء
spring: ربيع
autumn: خريف`;
