/**
 * What words of questions and names mean. Each line gives a meaning and the ways to say it, without endings, and behind
 * ">" what else they may stand for where nothing is called so, the nearest first. Things have their Arabic names here, too:
 * several of them as they stand in our own sentences, then one, then what else they are called.
 */

/** How a question is put together. */
export const QUESTIONS = {
  figures: `
count: how many, number of, count, count of
amount: how much, how much is, how much are, how much for
money: revenue, sales, sale, turnover, income, earning, taking, order value, value, spend, spent, spending, worth, bring in, brought in, did we earn, did we take, earn us, earned us
sell: sell, sold, selling, bought, buy
average: average, avg, mean, typical
total: total, sum, overall, altogether
share: percentage, percentage of, percent, percent of, per cent, per cent of, share, share of, proportion, proportion of, portion, portion of, fraction of`,

  order: `
most: most of them, most of those, most often, top, best, busiest, most, biggest, highest, largest, greatest, strongest, maximum, most popular, popular, best selling, most common, most frequent
late: late, overdue, past due, past their due date
most+length: longest
least+length: shortest
most+weight: heaviest
least+weight: lightest
most+temperature: hottest, warmest
least+temperature: coldest, coolest
most+speed: fastest
least+speed: slowest
most+height: tallest
most+distance: farthest, furthest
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
doer: by the, by a, by an, by us, by them
over: over, above, more than, greater than, larger than, bigger than, exceeding, cost more than, cost over, more expensive than
under: under, below, less than, smaller than, cheaper than, cost less than, cost under, less expensive than
compare: compare, compared to, compared with, comparison, vs, versus, against
grow: grow, grew, growth, growing, increase, increased, go up, gone up, is business going, is it going, are we doing
more: more, busier, more popular
different: different, various, distinct, unique`,

  states: `
had: did we have, do we have, we had, did we open, have we opened
yet: yet, still
ended: anymore, any more, any longer, no longer
current: available, active, alive, on sale
vacant: vacant, empty, unoccupied, free
stocked: in stock, what's in stock, whats in stock, what is in stock, on stock, on hand, left in stock, in inventory, do we have left, have we got left, do we still have, are left, is left, remaining, are remaining, is remaining
soldOut: sold out, out of stock, run out, run out of, ran out, ran out of, used up, none left
scarce: are low, getting low, reorder, to reorder, need reordering, restock, need to order more, we need to order, we have to order, have to order more, should order more, must order more, order more of, running low, running low on, low on, low in stock, low on stock, low stock, running out, running out of, below minimum, below the minimum, below minimum stock, below the minimum stock, under the minimum stock
now+here: here now, here right now, here at the moment, here today, here tonight, still here
now: now, right now, at the moment, at present, presently, currently, these days, as of now, as of today
not: not, no, non, without, except, excluding, never, nobody, no one, none, didn't, haven't, hasn't, don't, doesn't, isn't, aren't, didnt, havent, hasnt, dont, doesnt, isnt, arent`,

  asked: `
tables: table, schema, data, database
chart: chart, graph, plot, diagram, chart of, graph of
where: where
inside: what's in, whats in, what is in, what's on, whats on, what is on, what goes into
when: when
who: who, people, person`,

  times: `
last: last, past, previous
next: next, upcoming, coming up, come up, up next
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
weekday: weekday, day of the week, day of week, days of the week
hour of day: time of day, time of the day, hour of the day, hour of day
week: week, weekly
month: month, monthly
quarter: quarter, quarterly
year: year, yearly, annual, annually`,

  months: `
january: january, jan
february: february, feb
march: march, mar
april: april, apr
month of may: in may, of may, last may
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
on our books, on the books, how, what, which, whom, whose, most of, is, are, was, were, be, been, am, a, an, the, of, in, on, at, to, for, from,
with, with a, with an, with any, and, or, there, here, have, has, had, do, does, did, we, our, us, i, me, my, you, your, they, their, it, its, that,
so, far, please, pls, plz, may i, may we, can, could, would, will, should, give, tell, show, list, find, get, gets, got, own, see, display, want, need,
know, look, let, s, all, any, some, ever, ours, live, come from, come through, come via, through, via, place, placed, went,
into, find out, than, as, kind of, type of, sort of, but, much, hi, hello, hey, thanks, thank, good morning, then, please,
draw, draw me, anything, something, anyone, someone, everything, altogether, at all, i mean, thats, look after,  we work with, offer, belong, belongs, name of, names of, whats, whos, hows, wheres, bring, brings, what's, who's, how's, where's, i'd, select, figure, between, number, about, them, those, these, ones, because, because of, dr, mr, mrs`;

/** What databases keep, and what their columns say of it. Of a short form that fits two, the first is meant. */
export const THINGS = {
  trade: `
order: order, ordered, purchase, الطلبات, طلب, طلبات, طلبية, طلبيات
customer: customer, costumer, client, buyer, العملاء, عميل, عملاء, زبون, زبائن
product: product, item, article, goods, المنتجات, منتج, منتجات, سلعة, سلع
thing: thing, stuff
offering: offering
employee: employee, staff, worker, colleague, people work, people working, work, sales rep, rep, salesperson, seller, الموظفين, موظف, موظفين, موظفون, بائع, بائعين
supplier: supplier, vendor, الموردين, مورد, موردين
invoice: invoice, bill, billed, invoiced, الفواتير, فاتورة, فواتير
payment: payment, remittance, المدفوعات, دفعة, دفعات, مدفوعات, الدفع
user: user, المستخدمين, مستخدم > member, account
account: account, الحسابات, حساب, حسابات
subscription: subscription, subscriber, الاشتراكات, اشتراك, اشتراكات
plan: plan, الباقات, باقة, باقات, خطة, خطط
ticket: ticket, التذاكر, تذكرة, تذاكر
project: project, المشاريع, مشروع, مشاريع
expense: expense, disbursement, expenditure, outlay, المصروفات, مصروف, مصروفات, مصاريف
donation: donation, التبرعات, تبرع, تبرعات
signup: signup, sign up, sign ups, registration, التسجيلات, تسجيل, تسجيلات
fee: fee, الرسوم, رسم, رسوم, أجرة
reason: reason, cause, السبب, سبب, أسباب`,

  bookings: `
booking: booking, reservation, الحجوزات, حجز, حجوزات
appointment: appointment, المواعيد, موعد, مواعيد
visit: visit, الزيارات, زيارة, زيارات
rental: rental, الإيجارات, إيجار, إيجارات
loan: loan, borrow, borrowed, lend, lent, الإعارات, إعارة, إعارات, استعارة, استعارات
room: room, الغرف, غرفة, غرف
guest: guest, الضيوف, ضيف, ضيوف, نزيل, نزلاء
session: session, الجلسات, جلسة, جلسات
event: event, الفعاليات, فعالية, فعاليات
seat: seat, المقاعد, مقعد, مقاعد, كرسي, كراسي
venue: venue, hall, القاعات, قاعة, قاعات, صالة, صالات`,

  places: `
branch: branch, الفروع, فرع, فروع
warehouse: warehouse, المستودعات, مستودع, مستودعات
country: country, nation, البلد, بلد, بلدان, دولة, دول
city: city, town, المدينة, مدينة, مدن, بلدة, بلدات
station: station, المحطات, محطة, محطات`,

  transport: `
trip: trip, sailing, voyage, الرحلات, رحلة, رحلات
shipment: shipment, الشحنات, شحنة, شحنات
vessel: vessel, boat, السفن, سفينة, سفن
port: port, harbour, الموانئ, ميناء, موانئ
passenger: passenger, الركاب, راكب, ركاب
vehicle: vehicle, المركبات, مركبة, مركبات
car: car, السيارات, سيارة, سيارات
driver: driver, السائقين, سائق, سائقين`,

  health: `
animal: animal, الحيوانات, حيوان, حيوانات
treatment: treatment, العلاجات, علاج, علاجات
patient: patient, المرضى, مريض, مرضى
doctor: doctor, physician, vet, الأطباء, طبيب, أطباء, دكتور, دكاترة
diagnosis: diagnosis, التشخيصات, تشخيص, تشخيصات`,

  learning: `
student: student, pupil, الطلاب, طالب, طلاب, طلبة
teacher: teacher, instructor, form teacher, class teacher, homeroom teacher, form tutor, المعلمين, معلم, معلمين, معلمون, مدرس, مدرسين
class: class, الصفوف, صف, صفوف
subject: subject, المواد, مادة, مواد
grade: grade, الدرجات, درجة, درجات, علامة, علامات
exam: exam, الامتحانات, امتحان, امتحانات
institute: institute, المعاهد, معهد, معاهد`,

  culture: `
performance: performance, العروض, عرض, عروض
production: production, shows, المسرحيات, مسرحية, مسرحيات
season: season, المواسم, موسم, مواسم
exhibition: exhibition, المعارض, معرض, معارض
book: book, الكتب, كتاب, كتب
film: film, movie, الأفلام, فيلم, أفلام
actor: actor, الممثلين, ممثل, ممثلين
album: album, الألبومات, ألبوم, ألبومات
track: track, song, الأغاني, أغنية, أغاني
artist: artist, الفنانين, فنان, فنانين`,

  work: `
workshop: workshop, الورش, ورشة, ورش
tool: tool, الأدوات, أداة, أدوات
machine: machine, الآلات, آلة, آلات
repair: repair, الإصلاحات, إصلاح, إصلاحات
volunteer: volunteer, المتطوعين, متطوع, متطوعين, متطوعون
material: material, الخامات, خامة, خامات
telescope: telescope, التلسكوبات, تلسكوب, تلسكوبات
observer: observer, الراصدين, راصد, راصدين`,

  farming: `
wine: wine, النبيذ, نبيذ
bottle: bottle, الزجاجات, زجاجة, زجاجات
tank: tank, الخزانات, خزان, خزانات
harvest: harvest, المحاصيل, محصول, محاصيل`,

  measures: `
temperature: temperature, درجة الحرارة, درجة حرارة, حرارة
length: length, duration, how long, running time, running minutes, milliseconds, المدة, مدة
hectare: hectare, ha, هكتار
kilo: kilo, kilogram, kg, كيلوغرام, كيلو
millilitre: millilitre, ml, مليلتر
litre: litre, liter, l, لتر
km: km, kilometer, kilometre, كيلومتر
age: age, how old, العمر, عمر, أعمار
weight: weight, how heavy, الوزن, وزن
quantity: quantity, qty, unit, piece, الكمية, كمية, كميات
rating: rating, التقييم, تقييم`,

  money: `
budget: budget, الميزانية, ميزانية
salary: salary, wage, الراتب, راتب, رواتب, أجر, أجور
price: price, السعر, سعر, أسعار
cost: cost, التكلفة, تكلفة, تكاليف`,

  descriptions: `
type: type, kind, النوع, نوع
category: category, الفئة, فئة, فئات, صنف, أصناف
segment: segment, الشريحة, شريحة, شرائح
status: status, state, الحالة, حالة, حالات
channel: channel, القناة, قناة, قنوات
team: team, department, dept, الفريق, فريق, فرق, قسم, أقسام
priority: priority, الأولوية, أولوية
specialty: specialty, speciality, التخصص, تخصص, تخصصات
email: email, e-mail, email address, mail, البريد, بريد, إيميل, إيميلات
title: title, position, المسمى, مسمى, وظيفة
name: name, الاسم, اسم`,

  workers: `
manager: manager, boss, supervisor, line manager, المديرون, مدير, مدراء, مشرف
assistant: assistant, المساعدون, مساعد
trainer: trainer, coach, المدربون, مدرب > teacher
guide: guide, المرشدون, مرشد
technician: technician, الفنيون, فني > mechanic
mechanic: mechanic, الميكانيكيون, ميكانيكي > technician
translator: translator, interpreter, المترجمون, مترجم
therapist: therapist, المعالجون, معالج > doctor
engineer: engineer, المهندسون, مهندس
nurse: nurse, الممرضون, ممرض, ممرضات, ممرضة
dentist: dentist, أطباء الأسنان, طبيب أسنان > doctor
lawyer: lawyer, attorney, solicitor, المحامون, محامي, محام
cleaner: cleaner, عمال النظافة, عامل نظافة
cook: cook, chef, الطهاة, طاه, طباخ
waiter: waiter, waitress, النوادل, نادل
baker: baker, الخبازون, خباز
courier: courier, السعاة, ساعي
stylist: stylist, hairdresser, barber, hair stylist, المصففون, مصفف, حلاق
consultant: consultant, advisor, adviser, counsellor, counselor, الاستشاريون, استشاري, مستشار
officer: officer, الضباط, ضابط
freelancer: freelancer, المستقلون, مستقل
photographer: photographer, المصورون, مصور
groomer: groomer
inspector: inspector, المفتشون, مفتش
gardener: gardener, البستانيون, بستاني
operator: operator, المشغلون, مشغل
designer: designer, المصممون, مصمم
developer: developer, programmer, المطورون, مطور, مبرمج
pilot: pilot, الطيارون, طيار
captain: captain, skipper, القباطنة, قبطان`,

  people: `
member: member, الأعضاء, عضو > subscriber, user, customer, reader
person: person, الأشخاص, شخص
child: child, children, kid, الأطفال, طفل
parent: parent, guardian, الأهالي, ولي أمر, أولياء
family: family, household, العائلات, عائلة, أسرة, أسر
contact: contact, جهات الاتصال, جهة اتصال
visitor: visitor, الزوار, زائر > guest
participant: participant, attendee, delegate, المشاركون, مشارك > registration
applicant: applicant, candidate, المتقدمون, متقدم, مرشح > application
owner: owner, proprietor, الملاك, مالك > customer, member
agent: agent, broker, الوكلاء, وكيل, سمسار
farmer: farmer, grower, المزارعون, فلاح
author: author, writer, المؤلفون, مؤلف, كاتب
company: company, firm, الشركات, شركة
organization: organization, organisation, المنظمات, منظمة, مؤسسة, جمعية
donor: donor, المتبرعون, متبرع, مانح
beneficiary: beneficiary, المستفيدون, مستفيد
sponsor: sponsor, الرعاة, راع, راعي
tenant: tenant, renter, lodger, المستأجرون, مستأجر
landlord: landlord, المؤجرون, مؤجر
carrier: carrier, haulier, شركات النقل, شركة نقل, ناقل
contractor: contractor, subcontractor, المقاولون, مقاول
manufacturer: manufacturer, maker, الشركات المصنعة, شركة مصنعة`,

  selling: `
order line: order line, order item, بنود الطلب, بند
quote: quote, quotation, عروض الأسعار, عرض سعر
offer: special offer, promotion, العروض الخاصة, عرض خاص
discount: discount, rebate, الخصم, خصم, تخفيض
coupon: coupon, voucher, gift card, القسائم, قسيمة, كوبون
basket: basket, cart, سلال التسوق, سلة
return: return, المرتجعات
refund: refund, المبالغ المستردة, استرداد, مبلغ مسترد
complaint: complaint, الشكاوى, شكوى
delivery: delivery, drop off, عمليات التوصيل, توصيل
inventory: inventory, الجرد, جرد
stock: stock, المخزون, مخزون
brand: brand, الماركات, ماركة, علامة تجارية
model: model, الموديلات, موديل, طراز
lead: lead, prospect, العملاء المحتملون, عميل محتمل
deal: deal, opportunity, الصفقات, صفقة
contract: contract, agreement, العقود, عقد
commission: commission, العمولات, عمولة
till: till, cash register, الصناديق, صندوق
receipt: receipt, الإيصالات, إيصال
purchase order: purchase order, أوامر الشراء, أمر شراء`,

  stocks: `
ingredient: ingredient, المكونات, مكون
recipe: recipe, الوصفات, وصفة
waste: waste, wastage, spoilage, الهدر, هدر, نفايات
batch: batch, التشغيلات, تشغيلة
lot: lot, اللوطات, لوط
shelf: shelf, shelves, الرفوف, رف
pallet: pallet, المنصات, طبلية
container: container, الحاويات, حاوية
package: package, parcel, الطرود, طرد
part: part, spare part, قطع الغيار, قطعة غيار, قطعة
equipment: equipment, gear, appliance, المعدات, معدة
asset: asset, الأصول, أصل
device: device, gadget, الأجهزة, جهاز
reorder level: reorder level, reorder point, minimum stock, min stock, الحد الأدنى, حد أدنى`,

  staff: `
shift: shift, الورديات, وردية, مناوبة
timesheet: timesheet, time entry, time sheet, سجلات الدوام, دوام
absence: absence, sick leave, الغيابات, غياب
holiday: holiday, vacation, annual leave, day off, الإجازات, إجازة, عطلة
training: training, التدريبات, تدريب
skill: skill, المهارات, مهارة
certificate: certificate, certification, الشهادات, شهادة
role: role, الأدوار, دور
job: job, الأشغال, شغل
work order: work order, workshop job, job card, أوامر العمل, أمر عمل
task: task, todo, المهام, مهمة
vacancy: vacancy, job opening, الشواغر, شاغر
waiting list: waiting list, waitlist, قائمة الانتظار, قوائم الانتظار
application: application, الطلبات المقدمة, طلب تقديم
payroll: payroll, كشوف الرواتب, كشف رواتب
bonus: bonus, المكافآت, مكافأة`,

  banking: `
transaction: transaction, المعاملات, معاملة
transfer: transfer, التحويلات, تحويل
margin: margin, هوامش الربح, هامش ربح
balance: balance, الأرصدة, رصيد
price list: price list, tariff, قوائم الأسعار, قائمة أسعار
deposit: deposit, down payment, العربون, عربون, إيداع, وديعة
tax: tax, vat, الضرائب, ضريبة
profit: profit, الأرباح, ربح
debt: debt, الديون, دين
fine: fine, penalty, الغرامات, غرامة
grant: grant, المنح, منحة
investment: investment, الاستثمارات, استثمار
installment: installment, instalment, الأقساط, قسط
currency: currency, العملة, عملة
bank: bank, البنوك, بنك, مصرف
card: card, البطاقات, بطاقة
policy: policy, insurance policy, بوالص التأمين, بوليصة
insurance: insurance, التأمين, تأمين
claim: claim, المطالبات, مطالبة
premium: premium, أقساط التأمين, قسط تأمين
amount: amount, المبالغ, مبلغ
tip: tip, gratuity, البقشيش, بقشيش, إكرامية`,

  hospitality: `
stay: stay, الإقامات, إقامة
night: night, الليالي, ليلة
check in: check in, checkin, checking in, checked in, تسجيل الوصول
check out: check out, checkout, checking out, checked out, تسجيل المغادرة
service: service, الخدمات, خدمة
extra: extra, add on, الإضافات, إضافة
restaurant: restaurant, المطاعم, مطعم
menu: menu, قوائم الطعام, قائمة طعام
meal: meal, الوجبات, وجبة
snack: snack, الوجبات الخفيفة, وجبة خفيفة, سناكات, سناك
dish: dish, الأطباق, طبق
drink: drink, beverage, المشروبات, مشروب
table: table, الطاولات, طاولة
floor: floor, storey, الطوابق, طابق
bed: bed, أسرّة النوم, سرير
cleaning: cleaning, housekeeping, عمليات التنظيف, تنظيف
campsite: campsite, pitch, المخيمات, مخيم`,

  moving: `
flight: flight, الرحلات الجوية, رحلة جوية
airport: airport, المطارات, مطار
airline: airline, شركات الطيران, شركة طيران
aircraft: aircraft, airplane, aeroplane, plane, الطائرات, طائرة
train: train, القطارات, قطار
bus: bus, الحافلات, حافلة, باص
truck: truck, lorry, الشاحنات, شاحنة
van: van, الفانات, فان
bike: bike, bicycle, الدراجات, دراجة
motorcycle: motorcycle, motorbike, الدراجات النارية, دراجة نارية
taxi: taxi, cab, سيارات الأجرة, تاكسي
trailer: trailer, المقطورات, مقطورة
route: route, المسارات, مسار, طريق
stop: stop, المواقف, موقف, محطة توقف
ride: ride, journey, المشاوير, مشوار
fare: fare, أجور السفر, أجرة السفر
fuel: fuel, الوقود, وقود
mileage: mileage, odometer, المسافات المقطوعة, مسافة مقطوعة
license plate: license plate, licence plate, number plate, plate number, لوحات السيارات, لوحة سيارة
parking: parking, parking space, parking spot, مواقف السيارات, موقف سيارات
cargo: cargo, freight, الحمولات, حمولة, بضاعة
customs: customs, الجمارك, جمارك
delay: delay, التأخيرات, تأخير
destination: destination, الوجهات, وجهة
origin: origin, point of departure, المنشأ, منشأ
address: address, العناوين, عنوان`,

  property: `
property: property, العقارات, عقار
building: building, المباني, مبنى, بناية
apartment: apartment, flat, الشقق, شقة
house: house, المنازل, منزل, بيت
lease: lease, tenancy, عقود الإيجار, عقد إيجار
rent: rent, مبالغ الإيجار, مبلغ الإيجار
viewing: viewing, المعاينات, معاينة
area: area, المساحة, مساحة
construction site: construction site, building site, مواقع البناء, موقع بناء
permit: permit, التصاريح, تصريح
land: land, الأراضي, أرض
meter: meter, electricity meter, water meter, العدادات, عداد
reading: reading, meter reading, القراءات, قراءة
consumption: consumption, usage, الاستهلاك, استهلاك`,

  caring: `
clinic: clinic, العيادات, عيادة
hospital: hospital, المستشفيات, مستشفى
ward: ward, الأجنحة, جناح
consultation: consultation, الاستشارات, استشارة
eye test: eye test, فحوصات النظر, فحص نظر
test: test, الاختبارات, اختبار
surgery: surgery, operation, العمليات, عملية
procedure: procedure, الإجراءات, إجراء
prescription: prescription, الوصفات الطبية, وصفة طبية
medication: medication, medicine, drug, الأدوية, دواء
vaccine: vaccine, اللقاحات, لقاح
vaccination: vaccination, jab, shot, التطعيمات, تطعيم
allergy: allergy, الحساسية, حساسية
symptom: symptom, الأعراض, عرض مرضي
disease: disease, illness, الأمراض, مرض
lab: lab, laboratory, المختبرات, مختبر, معمل
lab test: lab test, الفحوصات, فحص, تحليل
sample: sample, specimen, العينات, عينة
result: result, النتائج, نتيجة
referral: referral, الإحالات, إحالة
tooth: tooth, teeth, الأسنان, سن
blood type: blood type, blood group, فصيلة الدم, زمرة الدم
pet: pet, الحيوانات الأليفة, حيوان أليف
species: species, الفصائل, فصيلة
breed: breed, السلالات, سلالة
shelter: shelter, الملاجئ, ملجأ, مأوى
adoption: adoption, التبني, تبني
caretaker: caretaker, carer, keeper, مقدمو الرعاية, مقدم رعاية`,

  teaching: `
school: school, المدارس, مدرسة
course: course, الدورات, دورة, كورس
lesson: lesson, الدروس, درس, حصة, حصص
program: program, programme, البرامج, برنامج
enrollment: enrollment, enrolment, طلبات الالتحاق, التحاق
attendance: attendance, الحضور, حضور
homework: homework, assignment, الواجبات, واجب
mark: mark
score: score, point, النقاط, نقطة
semester: semester, term, الفصول الدراسية, فصل دراسي
classroom: classroom, قاعات الدرس, قاعة درس
language: language, اللغات, لغة
level: level, المستويات, مستوى
scholarship: scholarship, bursary, المنح الدراسية, منحة دراسية
curriculum: curriculum, syllabus, المناهج, منهج
faculty: faculty, الكليات, كلية`,

  sport: `
match: match, fixture, المباريات, مباراة
game: game, الألعاب, لعبة
player: player, اللاعبون, لاعب
goal: goal, الأهداف, هدف
league: league, الدوريات, دوري
tournament: tournament, competition, contest, البطولات, بطولة, مسابقة
referee: referee, umpire, الحكام, حكم
race: race, السباقات, سباق
club: club, الأندية, نادي, ناد
membership: membership, العضويات, عضوية
workout: workout, exercise, التمارين, تمرين
gym: gym, fitness centre, fitness center, صالات الرياضة, صالة رياضة, نادي رياضي
pool: pool, swimming pool, المسابح, مسبح
court: court, الملاعب, ملعب
lane: lane, الحارات, حارة
prize: prize, award, الجوائز, جائزة`,

  art: `
museum: museum, المتاحف, متحف
gallery: gallery, صالات العرض, صالة عرض
artwork: artwork, work of art, piece of art, الأعمال الفنية, عمل فني
object: object, exhibit, artefact, artifact, المعروضات, معروض, قطعة أثرية
collection: collection, المجموعات, مجموعة
theatre: theatre, theater, المسارح, مسرح
play: play
concert: concert, gig, الحفلات الموسيقية, حفلة موسيقية
festival: festival, المهرجانات, مهرجان
screening: screening, showing, showtime, عروض الأفلام, عرض فيلم
cinema: cinema, movie theater, دور السينما, سينما
cast: cast, طاقم التمثيل, طاقم تمثيل
director: director, المخرجون, مخرج
musician: musician, العازفون, عازف
act: act
band: band, الفرق الموسيقية, فرقة موسيقية
instrument: instrument, الآلات الموسيقية, آلة موسيقية
genre: genre, التصنيفات, تصنيف
playlist: playlist, قوائم التشغيل, قائمة تشغيل
photo: photo, photograph, picture, image, الصور, صورة
library: library, المكتبات, مكتبة
publisher: publisher, publishing house, دور النشر, دار نشر, ناشر
magazine: magazine, journal, المجلات, مجلة
newspaper: newspaper, الصحف, صحيفة, جريدة
edition: edition, الطبعات, طبعة
copy: copy, النسخ, نسخة
chapter: chapter, الفصول, فصل من كتاب
word: word, الكلمات, كلمة
page: page, الصفحات, صفحة
reader: reader, borrower, القراء, قارئ > member, user, customer`,

  giving: `
charity: charity, الجمعيات الخيرية, جمعية خيرية
campaign: campaign, appeal, fundraiser, الحملات, حملة
pledge: pledge, التعهدات, تعهد
fund: fund, الصناديق المالية, صندوق مالي
parish: parish, congregation, الرعايا, رعية
mosque: mosque, المساجد, مسجد, جامع
church: church, الكنائس, كنيسة
sponsorship: sponsorship, الرعايات, رعاية, كفالة
meeting: meeting, الاجتماعات, اجتماع
committee: committee, board, اللجان, لجنة
vote: vote, ballot, الأصوات, صوت
newsletter: newsletter, النشرات, نشرة
invitation: invitation, invite, الدعوات, دعوة`,

  offices: `
case: case, legal matter, matter, القضايا, قضية
hearing: hearing, court date, جلسات المحكمة, جلسة محكمة
document: document, doc, الوثائق, وثيقة, مستند, مستندات
file: file, الملفات, ملف
letter: letter, الرسائل, رسالة
message: message, الرسائل النصية, رسالة نصية
note: note, remark, الملاحظات, ملاحظة
comment: comment, التعليقات, تعليق
report: report, التقارير, تقرير
form: form, الاستمارات, استمارة, نموذج
request: request, enquiry, inquiry, الاستفسارات, استفسار
license: license, licence, الرخص, رخصة, ترخيص
resident: resident, inhabitant, السكان, ساكن, مقيم
citizen: citizen, المواطنون, مواطن
district: district, neighbourhood, neighborhood, borough, الأحياء السكنية, حي سكني
street: street, road, الشوارع, شارع
region: region, province, county, المناطق, منطقة, محافظة
election: election, الانتخابات, انتخاب
survey: survey, questionnaire, الاستبيانات, استبيان
question: question, الأسئلة, سؤال
answer: answer, response, الأجوبة, جواب, إجابة
inspection: inspection, التفتيشات, تفتيش, معاينة فنية
accident: accident, حوادث السير, حادث
incident: incident, الحوادث, حادثة
violation: violation, offence, offense, المخالفات, مخالفة
audit: audit, عمليات التدقيق, تدقيق
call: call, phone call, المكالمات, مكالمة, اتصال
reminder: reminder, التذكيرات, تذكير`,

  making: `
factory: factory, المصانع, مصنع
production run: production run, production order, أوامر الإنتاج, أمر إنتاج
production line: production line, assembly line, خطوط الإنتاج, خط إنتاج
defect: defect, fault, flaw, العيوب, عيب, خلل
breakdown: breakdown, outage, الأعطال, عطل
maintenance: maintenance, maintenance request, upkeep, الصيانة, صيانة, طلب صيانة, طلبات صيانة, طلبات الصيانة
installation: installation, التركيبات, تركيب
component: component, العناصر, عنصر
design: design, التصاميم, تصميم
paper: paper, الورق, ورق
print job: print job, أعمال الطباعة, عمل طباعة
fabric: fabric, cloth, textile, الأقمشة, قماش
metal: metal, المعادن, معدن
wood: wood, timber, lumber, الأخشاب, خشب
energy: energy, الطاقة, طاقة
electricity: electricity, الكهرباء, كهرباء
water: water, المياه, مياه
gas: gas, الغاز, غاز
speed: speed, how fast, السرعة, سرعة
output: output, المردود, مردود`,

  land: `
farm: farm, المزارع, مزرعة
field: field, الحقول, حقل
crop: crop, المزروعات, مزروع
plant: plant, النباتات, نبتة, نبات
flower: flower, الأزهار, زهرة, ورد
tree: tree, الأشجار, شجرة
seed: seed, البذور, بذرة
fertilizer: fertilizer, fertiliser, الأسمدة, سماد
vineyard: vineyard, الكروم, كرم
grape: grape, العنب, عنب
greenhouse: greenhouse, البيوت الزجاجية, بيت زجاجي
herd: herd, flock, القطعان, قطيع
cow: cow, cattle, الأبقار, بقرة
sheep: sheep, الأغنام, خروف, غنم
goat: goat, الماعز, ماعز
horse: horse, الخيول, حصان, خيل
bird: bird, الطيور, طائر, طير
fish: fish, الأسماك, سمكة, سمك
egg: egg, البيض, بيضة, بيض
milk: milk, الحليب, حليب
feed: feed, العلف, علف
hive: hive, beehive, خلايا النحل, خلية نحل
honey: honey, العسل, عسل
forest: forest, woodland, الغابات, غابة
weather: weather, الطقس, طقس
rain: rain, rainfall, precipitation, الأمطار, مطر
humidity: humidity, الرطوبة, رطوبة
sensor: sensor, probe, المستشعرات, مستشعر, حساس
measurement: measurement, القياسات, قياس
observation: observation, sighting, المشاهدات, مشاهدة, رصد`,

  computing: `
server: server, الخوادم, خادم
software: software, البرمجيات, برمجية
login: login, log in, sign in, عمليات الدخول, دخول
click: click, النقرات, نقرة
download: download, التنزيلات, تنزيل
error: error, exception, الأخطاء, خطأ
bug: bug, علل البرامج, علة
feature: feature, الميزات, ميزة
release: release, version, الإصدارات, إصدار
issue: issue, problem, المشكلات, مشكلة, مشاكل
alert: alert, alarm, warning, التنبيهات, تنبيه, إنذار
post: post, المنشورات, منشور
follower: follower, المتابعون, متابع
ad: ad, advert, advertisement, الإعلانات, إعلان
domain: domain, النطاقات, نطاق`,

  telling: `
color: color, colour, اللون, لون, ألوان
size: size, how big, how large, الحجم, حجم, مقاس
height: height, how tall, how high, الارتفاع, ارتفاع
depth: depth, how deep, العمق, عمق
distance: distance, how far, المسافة, مسافة
capacity: capacity, السعة, سعة
volume: volume, الحجم الكلي
strength: strength, القوة, قوة
hour: hour, الساعات, ساعة
minute: minute, الدقائق, دقيقة
gender: gender, sex, الجنس, جنس
nationality: nationality, الجنسية, جنسية
birthday: birthday, born, date of birth, birth date, birthdate, dob, تاريخ الميلاد, تاريخ ميلاد, عيد ميلاد
location: location, الأماكن, مكان
zone: zone, النطاقات الجغرافية
postcode: postcode, postal code, zip code, zip, الرمز البريدي, رمز بريدي
description: description, الوصف, وصف
method: method, الطريقة, طريقة
source: source, المصادر, مصدر
group: group, المجموعات البشرية, فوج
stage: stage, phase, المراحل, مرحلة
quality: quality, الجودة, جودة
review: review, feedback, testimonial, التقييمات, مراجعة, مراجعات
star: star, النجوم, نجمة
deadline: deadline, due date, المواعيد النهائية, موعد نهائي
expiry date: expiry date, expiration date, best before date, use by date, تواريخ الانتهاء, تاريخ انتهاء
start date: start date, تاريخ البدء, تاريخ بداية`
};

/**
 * What else things are called, the nearest first, where no table has the name that a question gives them: trips may be tours,
 * and cases matters. What is behind the colon may be of a kind of what is before it, and is taken for that only where no
 * kinds are told apart.
 */
export const ALIKE = `
play: production
offering: service, treatment, procedure, class, course, workshop, tour, trip, activity, package, product
thing: product, service, tool, part, ingredient, object
act: artist, performance
trip: tour, departure, journey, ride, sailing, crossing, excursion, charter, job
flight: sector, leg
route: round, line, itinerary
job: work order, repair, repair order, service order, job order, maintenance, maintenance order, service job, case
maintenance: repair, servicing, overhaul
case: file, dossier, mandate, lawsuit, proceeding
project: job, engagement, assignment, mandate, undertaking, case
order: job, commission, sales order, customer order, requisition
request: requisition, order, test order, application
purchase order: supplier order, procurement order, purchase requisition
appointment: visit, consultation, encounter, booking, session, slot
visit: appointment, consultation, encounter, check in
booking: reservation, hire, charter, job
stay: booking, reservation, visit, admission
rental: hire, rental agreement, rental contract, loan, booking
loan: lending, borrowing, circulation, issue, check out, rental
treatment: service, procedure, therapy, remedy
procedure: operation, intervention, treatment
operation: procedure, intervention
test: exam, assessment, analysis, assay, lab test, investigation, examination
eye test: test, exam, refraction, sight test
exam: test, assessment, quiz
grade: mark, score, result
score: rating, result
class: course, lesson, session, training, workshop
course: class, training, program, module, workshop
lesson: session, class, appointment, period
session: appointment, hearing, lesson, class
resident: tenant, lodger
enrollment: registration, signup, participation, admission, booking
training: course, workshop, seminar
event: happening, occasion
performance: concert, show, gig, screening
screening: session, performance, showtime
production: play, show
exhibition: show
artwork: object, work, exhibit, painting
film: title, feature
book: title, publication, volume
song: recording
album: release
match: game, fixture, encounter
tournament: championship, cup, event
membership: subscription, contract
subscription: membership, contract
plan: package, tier, membership type
contract: lease, agreement, rental agreement, policy, subscription
tenancy: lease, contract, rental
policy: contract, cover
claim: case, damage
payment: transaction, receipt
transaction: payment, sale, movement, entry, posting
receipt: till, sale, transaction
expense: cost, outgoing
invoice: bill
installment: premium, payment
quote: estimate, proposal, offer, tender, bid
estimate: quote, offer
deal: opportunity, lead, pitch, prospect
pitch: proposal, tender, bid, plot, site, stand, space
profit: margin, gain
voucher: gift voucher, coupon, gift card
discount: promotion, reduction
return: returned good
refund: return, credit note, credit
complaint: grievance
issue: ticket, fault, incident, defect, support request, support case
ticket: issue, support request, support case, help request
incident: accident, event, occurrence
defect: fault, issue, failure, nonconformity, non conformity
breakdown: fault, defect, incident, failure, outage
inspection: check, audit, examination, inspection visit
audit: inspection, review
certificate: qualification, license, credential, accreditation
absence: leave, time off, leave request, leave of absence, holiday, sick leave
shift: roster, duty, rota, schedule
timesheet: time entry, time log, work log, working time, hour
task: activity, action, to do, work item
vacancy: position, opening, job, posting, requisition
application: submission, candidacy
placement: assignment, posting
shipment: consignment, delivery, dispatch, job, package
delivery: shipment, consignment, drop, dispatch, delivery note, package
package: parcel
warehouse: depot, store, storage location
branch: shop, store, location, site, outlet, depot, office, salon, studio, clinic, restaurant
department: section, division
property: building, estate, listing, house
apartment: property, dwelling, home
room: chamber, suite, classroom, cabin
classroom: room
berth: mooring, slip, dock
parking: bay, slot, space
field: plot, paddock, block, parcel
region: area, territory, zone, district
machine: equipment, device, asset
equipment: machine, tool, device, asset, instrument
tool: equipment
device: equipment, appliance, device model, asset
instrument: equipment, device
part: component, spare, article, material
ingredient: raw material, material, component
material: raw material, stock item
chemical: reagent, substance
dish: meal, menu item, course
meal: dish, menu item
menu item: dish, product
recipe: formula, formulation
batch: production run, production order, lot, brew
production run: production order, batch
waste: write off, shrinkage
vehicle: car, truck, van, taxi, bus, coach, motorcycle, trailer, bike, scooter
vessel: ship, boat, yacht, barge, sailboat
pet: animal, patient
animal: pet, cattle, livestock, horse, cat, dog, cow, sheep, goat, pony, pig, bird
hive: colony
tank: vat, barrel, cask, container
harvest: crop, picking, yield
measurement: reading, observation, measure
reading: measurement, observation
observation: sighting, measurement
sample: specimen, probe
donation: gift, contribution, offering
pledge: commitment, promise
campaign: appeal, drive, fundraiser
sponsorship: patronage
review: rating, evaluation, feedback, appraisal
star: rating, score
document: file, attachment, policy
message: text, conversation
post: article, story
release: version, deployment
server: host, node, instance
alert: alarm, warning, notification
feature: function, feature request
survey: questionnaire, poll
meeting: appointment, session
funeral: burial, cremation, service
grave: plot, burial plot
type: category, kind
subject: topic, material
role: title, position, function
size: area, capacity
seat: place, capacity
product: medication, book, wine, drink, snack, dish, cake, toy, plant, flower, bike, tire
house: greenhouse
leave: holiday, sick leave, absence, time off
time off: holiday, sick leave
leave request: holiday, sick leave
work order: job, repair, repair order, service order, maintenance, ticket
consignment: shipment, delivery, package
file: case, document
lawsuit: case
proceeding: case
journey: trip, tour, departure, ride
ride: trip, journey, job
tour: trip, departure, excursion
departure: trip, sailing, flight
excursion: trip, tour
movement: transaction
opening: vacancy
workshop: course, class, event
seminar: course, training, event
show: performance, production, event, screening
concert: performance, event
assignment: placement, job
hire: rental, booking
lot: batch
stall: pitch
dock: berth
outlet: branch
site: branch, location
proposal: quote, offer
tender: quote, bid
bid: quote, offer
gift: donation
contribution: donation
fault: defect, issue
lab test: test, analysis
analysis: test, lab test
session: appointment, class, lesson, screening
program: course, class`;

/** What people do, and what tells of it: no more than that a verb says. */
export const DEEDS = {
  selling: `
purchase: purchase > order, sale
deliver: deliver, drop off > delivery, shipment
offer: offer > offer, quote
refund: refund, give back, pay back, paid back > refund
bring: bring > delivery, had
return: return, bring back, send back, come back > return, returned
exchange: exchange, swap > exchange, return
complain: complain > complaint
throw away: throw away, throw out, waste, discard, bin, spoil > waste
restock: restock, reorder > supplier order, purchase order
stock: stock, store > stock
review: review, rated > review, rating
recommend: recommend, refer > referral`,

  booking: `
book: book, reserve > booking, reservation, appointment, class booking
rent out: rent, rent out, hire, hire out, let out, lease, lease out > rental, hire, lease, loan
lend: lend out, lend, check out, borrow > loan, rental
stay: stay, sleep > stay, booking
check in: check in > check in, stay, arrival
come in: come, come in > check in, appointment, visit, booking, had
visit: visit, drop by > visit, appointment, check in
attend: attend, take part, turn up, show up > attendance, registration, enrollment, visit, check in, booking
meet: meet > meeting, appointment
sign up: sign up > registration, enrollment, signup, membership, booking
enrol: register, enrol, enroll > registration, enrollment, signup, membership
join: join > membership, member
host: host, hold, organise, organize > event, session
exhibit: exhibit, on display, on show > exhibition
show: show, screen > screening, exhibition, performance
place: place > placement, order, had`,

  working: `
working: working > employee, technician, mechanic, teacher
worked: worked > shift, timesheet
handle: handle, deal with, process, carry out > job, case, ticket, order, had
serve: serve > order, visit, appointment, had
translate: translate > translation, project, job
repair: repair, fix, mend > repair, job, work order
service: service, maintain > maintenance, service
break: break, break down, fail > breakdown, defect, repair
install: install, fit > installation
inspect: inspect, check > inspection
clean: clean > cleaning
make: make, produce, manufacture, build, bake, brew, cook > production, batch, production order, had
print: print > print job
train: train > training, session
take off: take off, off, away, absent, on leave, not at work > leave, holiday, absence, time off
call in sick: call in sick > absence, sick leave
on holiday: holiday, vacation, sick > absence, leave, time off
apply: apply > application
hire: recruit > employee`,

  moving: `
ship: ship, send out, dispatch, despatch, send > shipment, delivery
move: move, carry, transport, haul > shipment, trip, delivery, movement, had
travel: travel, ride, drive > trip, ride, journey
fly: fly > flight
sail: sail > sailing, trip, voyage
load: load > load, shipment
refuel: refuel, fill up, tank up > fuel, refueling
crash: crash > accident`,

  caring: `
treat: treat, see > treatment, visit, appointment, had
operate: operate on, operate > surgery
examine: examine > examination, exam, visit
vaccinate: vaccinate, jab > vaccination
diagnose: diagnose > diagnosis
admit: admit > admission, stay
test: test > test, lab test, sample
rescue: rescue > rescue, intake
feed: feed > feeding
die: die, pass away > death`,

  teaching: `
teach: teach, give lessons > lesson, class, course
study: study, learn, take lessons > enrollment, course
pass: pass > result
tutor: tutor > lesson, session`,

  giving: `
donate: donate, give, contribute, chip in > donation, contribution, gift
pledge: pledge, promise > pledge
volunteer: volunteer, help out > volunteer shift, shift
help: help, support > beneficiary`,

  growing: `
harvest: harvest, pick, gather, reap > harvest
plant: plant, sow > planting
water: water, irrigate > irrigation
breed: breed > birth, litter
catch: catch > catch
fell: fell, cut down > felling`,

  playing: `
play: play > match, game, performance
win: win > win, prize
score: score > goal, score
run: race > race
train hard: work out, exercise > workout, session`,

  writing: `
write: write > article, post, book
publish: publish > publication, article, post
read: read > reading, loan
call: call, phone, ring > call
mail: email, mail, text > email, message
log: log, record, measure > measurement, observation, reading
observe: observe, spot, sight > observation, sighting
report: report > report, incident, issue
survey: survey > survey, response
finish: finish, complete, get done > completed
start work: start work, start working, start here > hired, start
begin: begin > start
pick up: pick up > collected
hold people: holds, hold, seats, fits, fit in, fit into > capacity
happen: happen, occur, take place > had
manage: manage, run, operate, own, supply, farm, employ, represent, cater for > had
run out: run out, expire > expiry date, end date, end
born: born > birthday, birth date
insure: insure > policy
steal: steal > theft
lose: lose > loss
sue: sue > case`,

  belonging: `
own: own, belong, bought, rented, live > customer
take care: work on, take care of, looking after, in charge, responsible, assign, handling, handled > employee`
};

/** Verbs that change within, by what was done. */
export const IRREGULAR =
  'ate eat, began begin, begun begin, bought buy, bred breed, broke break, broken break, brought bring, built build, came come, caught catch, chose choose, chosen choose, dealt deal, drank drink, driven drive, drove drive, dug dig, eaten eat, fallen fall, fed feed, flew fly, flown fly, fought fight, found find, froze freeze, frozen freeze, gave give, given give, gone go, grew grow, grown grow, heard hear, held hold, hid hide, hidden hide, hung hang, kept keep, knew know, known know, laid lay, learnt learn, left leave, lent lend, lost lose, made make, met meet, ran run, rang ring, ridden ride, rode ride, rung ring, sang sing, saw see, seen see, sent send, sewn sew, shot shoot, shown show, slept sleep, sold sell, sown sow, spent spend, spoke speak, spoken speak, stole steal, stolen steal, stood stand, struck strike, sung sing, swam swim, swum swim, taken take, taught teach, thought think, threw throw, thrown throw, told tell, took take, understood understand, went go, withdrawn withdraw, withdrew withdraw, woke wake, won win, wore wear, worn wear, woven weave, written write, wrote write';

/** Who does it, of those who work here and those whom they work for. */
export const DOERS = `
employee: work, do, did, done, sell, fix, repair, mend, deliver, drive, finish, complete, close, solve, resolve, handle, answer, treat, examine, teach, clean, install, inspect, serve, win, bill, log, process, pack, pick, translate, guide, build, assemble, test, approve, write, cook, bake, cut, groom, train, coach, maintain, service, record, register, operate, supervise
customer: spend, pay, order, book, rent, reserve, complain, cancel, return, borrow, donate, hire, subscribe`;

/** What such columns hold, where it is said in more ways than one. */
export const VALUES = {
  states: `
pending: pending, open, outstanding, waiting, قيد الانتظار, معلق, معلقه
cancelled: cancelled, canceled, cancel, cancellation, ملغي, ملغاه
returned: returned, sent back, مرتجع, مرتجعه
delivered: delivered, مسلم, مسلمه
shipped: shipped, ship, مشحون, مشحونه
left: left, leave, quit
departure: departure, departing, leaving
bought: did we buy, have we bought, we bought, did we purchase, have we purchased, we purchased
arrived: arrived, arrive, arriving, arrival
paid: paid, payed, مدفوع, مدفوعه
absent: absent, absence, غايب, غايبه, غايبون, غايبين
discontinued: discontinued, متوقف, متوقفه
no show: no show, no-show, didn't show up, did not show up, didn't turn up, did not turn up`,

  kinds: `
musical: musical, موسيقي, موسيقية, غنائي
female: female, f, woman, women, girl, أنثى, إناث, نساء, بنات, سيدات, امرأة
male: male, m, man, men, boy, ذكر, ذكور, رجال, رجل, أولاد
web: web, website, online, internet, موقع, انترنت
phone number: phone number, telephone number, phone no, contact number, رقم هاتف, أرقام هواتف, أرقام الهواتف, رقم تلفون, رقم تليفون, رقم جوال, رقم موبايل, رقم المحمول
phone: phone, telephone, tel, هاتف, تلفون, جوال, موبايل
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
germany: germany, german, ألمانيا, ألماني
france: france, french, فرنسا, فرنسي
austria: austria, austrian, النمسا, نمساوي
egypt: egypt, egyptian, مصر, مصري
spain: spain, spanish, إسبانيا, إسباني
italy: italy, italian, إيطاليا, إيطالي
portugal: portugal, portuguese, البرتغال, برتغالي
netherlands: netherlands, dutch, holland, هولندا, هولندي
belgium: belgium, belgian, بلجيكا, بلجيكي
switzerland: switzerland, swiss, سويسرا, سويسري
poland: poland, polish, بولندا, بولندي
greece: greece, greek, اليونان, يوناني
ireland: ireland, irish, أيرلندا, أيرلندي
sweden: sweden, swedish, السويد, سويدي
norway: norway, norwegian, النرويج, نرويجي
denmark: denmark, danish, الدنمارك, دنماركي
finland: finland, finnish, فنلندا, فنلندي
czechia: czechia, czech, czech republic, التشيك, تشيكي
hungary: hungary, hungarian, المجر, مجري
romania: romania, romanian, رومانيا, روماني
ukraine: ukraine, ukrainian, أوكرانيا, أوكراني
russia: russia, russian, روسيا, روسي
turkey: turkey, turkish, türkiye, تركيا, تركي
canada: canada, canadian, كندا, كندي
mexico: mexico, mexican, المكسيك, مكسيكي
brazil: brazil, brazilian, البرازيل, برازيلي
argentina: argentina, argentinian, argentine, الأرجنتين, أرجنتيني
china: china, chinese, الصين, صيني
japan: japan, japanese, اليابان, ياباني
south korea: south korea, korea, korean, كوريا الجنوبية, كوريا, كوري
india: india, indian, الهند, هندي
pakistan: pakistan, pakistani, باكستان, باكستاني
bangladesh: bangladesh, bangladeshi, بنغلاديش, بنغلاديشي
philippines: philippines, filipino, الفلبين, فلبيني
indonesia: indonesia, indonesian, إندونيسيا, إندونيسي
australia: australia, australian, أستراليا, أسترالي
saudi arabia: saudi arabia, saudi, ksa, السعودية, المملكة العربية السعودية, سعودي
kuwait: kuwait, kuwaiti, الكويت, كويتي
qatar: qatar, qatari, قطر, قطري
bahrain: bahrain, bahraini, البحرين, بحريني
oman: oman, omani, عمان, عماني
yemen: yemen, yemeni, اليمن, يمني
jordan: jordan, jordanian, الأردن, أردني
lebanon: lebanon, lebanese, لبنان, لبناني
syria: syria, syrian, سوريا, سوري
palestine: palestine, palestinian, فلسطين, فلسطيني
iraq: iraq, iraqi, العراق, عراقي
iran: iran, iranian, إيران, إيراني
morocco: morocco, moroccan, المغرب, مغربي
algeria: algeria, algerian, الجزائر, جزائري
tunisia: tunisia, tunisian, تونس, تونسي
libya: libya, libyan, ليبيا, ليبي
sudan: sudan, sudanese, السودان, سوداني
nigeria: nigeria, nigerian, نيجيريا, نيجيري
kenya: kenya, kenyan, كينيا, كيني
south africa: south africa, south african, جنوب أفريقيا, جنوب أفريقي
united kingdom: united kingdom, uk, british, britain, great britain, england, بريطانيا, المملكة المتحدة, بريطاني
united arab emirates: united arab emirates, uae, emirates, emirati, الإمارات, إماراتي
united states: united states, usa, american, us of america, america, أمريكا, الولايات المتحدة, أمريكي
dubai: dubai, دبي
cairo: cairo, قاهره
paris: paris, باريس
london: london, لندن
berlin: berlin, برلين
hamburg: hamburg, هامبورغ`,

  dealings: `
approved: approved, accepted, موافق عليه, موافق عليها, معتمد
rejected: rejected, declined, refused, denied, turned down, مرفوض
confirmed: confirmed, مؤكد
completed: completed, finished, مكتمل, منجز, منتهي
in progress: in progress, are we working on, we are working on, we're working on, being worked on, ongoing, underway, under way, قيد التنفيذ
scheduled: scheduled, مجدول, مقرر
draft: draft, مسودة
failed: failed, فاشل, راسب
expired: expired, expire, expires, expiring, expiry, lapse, منتهي الصلاحية
damaged: damaged, تالف, متضرر
lost: lost, missing, مفقود, ضائع
reserved: محجوز
suspended: suspended, on hold, معلق مؤقتا, موقوف
urgent: urgent, عاجل, مستعجل
high: high, عالي, عال, مرتفع
medium: medium, متوسط المستوى
low: low, منخفض
retired: retired, متقاعد
married: married, متزوج
single: single, أعزب, عازب`,

  paying: `
cash: cash, نقدا, نقدي, كاش
card: card, credit card, debit card, بطاقة, بطاقة ائتمان, بالبطاقة
bank transfer: bank transfer, wire transfer, wire, تحويل بنكي, حوالة بنكية, حوالة
cheque: cheque, شيك
direct debit: direct debit, standing order, خصم مباشر`,

  people: `
adult: adult, grown up, بالغ, بالغين, كبار
senior: senior, pensioner, elderly, مسن, كبار السن
private: private, خاص
public: public, حكومي
business: business, corporate, تجاري
full time: full time, full-time, دوام كامل
part time: part time, part-time, دوام جزئي
permanent: permanent, دائم
temporary: temporary, temp, مؤقت
beginner: beginner, مبتدئ, مبتدئين
intermediate: intermediate
advanced: advanced
accountant: accountant, محاسب
secretary: secretary, سكرتير
receptionist: receptionist, موظف استقبال
electrician: electrician, فني كهرباء
plumber: plumber, سباك
carpenter: carpenter, نجار
painter: painter, دهان, رسام
guard: guard, حارس`,

  departments: `
marketing: marketing, تسويق
accounting: accounting, محاسبة
finance: finance, مالية
human resources: human resources, hr, موارد بشرية
IT: تقنية المعلومات
purchasing: purchasing, procurement, قسم المشتريات
customer service: customer service, خدمة العملاء
administration: administration, admin, إدارة
logistics: logistics, لوجستيات
research: research, أبحاث, بحث`,

  subjects: `
maths: maths, math, mathematics, رياضيات
physics: physics, فيزياء
chemistry: chemistry, كيمياء
biology: biology, علم الأحياء
science: science, علوم
history: history, مادة التاريخ
geography: geography, جغرافيا
music: music, مادة الموسيقى
art: art, فن, فنون
physical education: physical education, pe, تربية رياضية, تربية بدنية
religion: religion, تربية دينية
english: english, إنجليزية, إنجليزي, انكليزية, انكليزي
arabic: arabic, عربية, عربي`,

  foods: `
bread: bread, خبز
cake: cake, كعك, كيك
pastry: pastry, معجنات, حلويات
meat: meat, لحم, لحوم
beef: beef, لحم بقر
chicken: chicken, دجاج, دجاجة
rice: rice, أرز, رز
pasta: pasta, معكرونة, باستا
vegetable: vegetable, veg, veggies, خضار, خضروات
fruit: fruit, فواكه, فاكهة
apple: apple, تفاح, تفاحة
orange: orange, برتقال, برتقالي
banana: banana, موز
lemon: lemon, ليمون
tomato: tomato, بندورة, طماطم
potato: potato, بطاطا, بطاطس
onion: onion, بصل
olive: olive, زيتون
olive oil: olive oil, زيت زيتون, زيت الزيتون
cheese: cheese, جبن, جبنة
butter: butter, زبدة
sugar: sugar, سكر
salt: salt, ملح
flour: flour, طحين, دقيق
chocolate: chocolate, شوكولاتة, شوكولا
juice: juice, عصير
beer: beer, بيرة
breakfast: breakfast, فطور, إفطار
lunch: lunch, وجبة الغداء
dinner: dinner, supper, عشاء
dairy: dairy, ألبان
wheat: wheat, قمح
barley: barley, شعير
corn: corn, maize, ذرة
vegetarian: vegetarian, نباتي
organic: organic, عضوي`,

  materials: `
steel: steel, فولاذ, صلب
iron: iron, حديد
copper: copper, نحاس
brass: brass, نحاس أصفر
aluminium: aluminium, aluminum, ألمنيوم, ألومنيوم
lead: رصاص
gold: gold, ذهب
silver: silver, فضة
glass: glass, زجاج
plastic: plastic, بلاستيك
cardboard: cardboard, كرتون
cotton: cotton, قطن
wool: wool, صوف
leather: leather, جلد
stone: stone, حجر
concrete: concrete, خرسانة, إسمنت
poster: poster, ملصق, ملصقات
flyer: flyer, leaflet, منشور دعائي, منشورات دعائية
brochure: brochure, كتيب, كتيبات`,

  things: `
laptop: laptop, لابتوب, حاسوب محمول
computer: computer, حاسوب, كمبيوتر
printer: printer, طابعة, طابعات
monitor: monitor, screen, شاشة, شاشات
chair: chair, كرسي, كراسي
sofa: sofa, couch, أريكة, كنبة
desk: desk, طاولة مكتب
shoe: shoe, حذاء, أحذية
shirt: shirt, قميص, قمصان
dress: dress, فستان, فساتين
toy: toy, دمية, ألعاب أطفال
excavator: excavator, digger, حفارة, حفارات
generator: generator, مولد, مولدات
drill: drill, مثقاب, مثاقب
saw: saw, منشار, مناشير
hammer: hammer, مطرقة, مطارق
ladder: ladder, سلالم
pump: pump, مضخة, مضخات
tyre: tyre, tire, إطار, إطارات
engine: engine, motor, محرك, محركات
brake: brake, فرامل, مكابح
battery: battery, بطارية, بطاريات
diesel: diesel, ديزل
petrol: petrol, gasoline, بنزين
hybrid: hybrid, هجين`,

  animals: `
rabbit: rabbit, bunny, أرنب, أرانب
turtle: turtle, tortoise, سلحفاة, سلاحف
parrot: parrot, ببغاء
camel: camel, إبل
donkey: donkey, حمار, حمير
pig: pig, خنزير
duck: duck, بطة, بط
puppy: puppy, جرو
kitten: kitten, قطة صغيرة`,

  happenings: `
wedding: wedding, زفاف, زواج, حفل زفاف, حفلة زفاف, أعراس, عرس
birthday party: birthday party, حفلة عيد ميلاد
conference: conference, مؤتمر
lecture: lecture, talk, محاضرة, محاضرات
yoga: yoga, يوغا
football: football, soccer, كرة القدم
basketball: basketball, كرة السلة
tennis: tennis, تنس
swimming: swimming, سباحة
checkup: checkup, check up, check-up, فحص دوري
filling: filling, حشوة, حشوات
root canal: root canal, سحب عصب, علاج عصب
extraction: extraction, خلع
fire: fire, حريق, حرائق
theft: theft, burglary, سرقة, سرقات
plumbing: plumbing, سباكة
heating: heating, تدفئة
lift: lift, elevator, مصعد, مصاعد
roof: roof, سقف`,

  ways: `
import: import, استيراد, واردات, وارد
export: export, تصدير, صادرات, صادر
air: air, جوي, جوا
sea: sea, ocean, بحري, بحرا
road: بري, برا
domestic: domestic, محلي, داخلي
international: international, دولي
used: used, second hand, secondhand, second-hand, مستعمل
digital: digital, رقمي
printed: printed, مطبوع
north: north, northern, شمال, شمالي
south: south, southern, جنوب, جنوبي
east: east, eastern, شرق, شرقي
west: west, western, غرب, غربي
small: small, صغير
large: large, big, كبير
black: black, أسود, سوداء
blue: blue, أزرق, زرقاء
green: green, أخضر, خضراء
yellow: yellow, أصفر, صفراء
brown: brown, لون بني
pink: pink, وردي
grey: grey, gray, رمادي`,

  cities: `
riyadh: riyadh, الرياض
jeddah: jeddah, جدة
mecca: mecca, makkah, مكة
medina: medina, madinah, المدينة المنورة
amman: amman, عمان
beirut: beirut, بيروت
damascus: damascus, دمشق
aleppo: aleppo, حلب
baghdad: baghdad, بغداد
doha: doha, الدوحة
muscat: muscat, مسقط
manama: manama, المنامة
abu dhabi: abu dhabi, أبو ظبي, أبوظبي
sharjah: sharjah, الشارقة
alexandria: alexandria, الإسكندرية
casablanca: casablanca, الدار البيضاء
rabat: rabat, الرباط
tunis: tunis, تونس العاصمة
algiers: algiers, الجزائر العاصمة
istanbul: istanbul, إسطنبول, اسطنبول
ankara: ankara, أنقرة
madrid: madrid, مدريد
barcelona: barcelona, برشلونة
rome: rome, روما
milan: milan, ميلانو
vienna: vienna, فيينا
zurich: zurich, زيورخ
geneva: geneva, جنيف
munich: munich, ميونخ, ميونيخ
frankfurt: frankfurt, فرانكفورت
amsterdam: amsterdam, أمستردام
brussels: brussels, بروكسل
athens: athens, أثينا
moscow: moscow, موسكو
new york: new york, نيويورك
tokyo: tokyo, طوكيو
shanghai: shanghai, شنغهاي
singapore: singapore, سنغافورة
manchester: manchester, مانشستر
liverpool: liverpool, ليفربول
leeds: leeds, ليدز
birmingham: birmingham, برمنغهام
edinburgh: edinburgh, إدنبرة
dublin: dublin, دبلن`
};

/** What our own Arabic sentences call the rest. */
export const SPOKEN = `
money: الإيرادات
sales: المبيعات
day: اليوم
weekday: يوم الأسبوع
hour of day: ساعة اليوم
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
left: مغادرين
retired: مستبعدة
refunded: مستردة
order product: بنود الطلبات
currency: العملة
returns: المرتجعات
sale date: تاريخ البيع
since: منذ
percent: النسبة
weight kg: الوزن بالكيلوغرام
contact: جهة الاتصال
signed up on: تاريخ التسجيل
shipped: مشحونة
date: التاريخ
due: تاريخ الاستحقاق
event date: تاريخ الفعالية
start time: وقت البداية
limit: الحد
credit limit: الحد الائتماني
hourly rate: سعر الساعة
daily rate: سعر اليوم
monthly rent: الإيجار الشهري
shipping cost: تكلفة الشحن
birth year: سنة الميلاد
death year: سنة الوفاة
payment method: طريقة الدفع
recurring: متكرر
order date: تاريخ الطلب
full name: الاسم الكامل
first name: الاسم الأول
last name: اسم العائلة
title: العنوان
birth date: تاريخ الميلاد
start date: تاريخ البداية
end date: تاريخ النهاية
total amount: المبلغ الإجمالي
unit price: سعر الوحدة
year built: سنة البناء
built year: سنة البناء`;

/** People and firms are called so, but "green" is more often the colour than Mr Green. */
export const RARELY_NAMES = `
amber angel apple archer art autumn baker bank barber bay beach bell berry best big bill bird bishop black
bloom blue bond book bridge bright brook brown burger butcher butler cake camp cards care carpenter case
castle central champion chance chase cherry city classic clay clean clear cliff cloud clover coffee cook
cooper copper coral corner cotton country court cross crown crystal daisy dale data day dean dental diamond
digital drew eagle earth east eastern elite emerald express fair faith family farmer fast field fish fisher
flower food forest fox frank fresh frost fruit garden gardener gate general ginger glass global gold golden
good grace grand grant grass gray green grey grove hall happy harbour hardy hazel heath heather heritage
hill holly holy home honey hope horn house hunt hunter iris iron island ivy jade jewel joy judge june kind
king knight lake lane large lemon liberty light lily little local long lotus love low maple marble mark
market marsh mason may medical mercy metro mill miller mobile modern moon moss mountain natural new noble
north northern nurse oak ocean old olive online orange orchid organic page palm paper park parker pearl
penny pepper pine pink pool port porter potter power premium price prime prince public pure purple queen
quick rainbow rapid red reed rice rich ring river robin rock rose rosemary royal ruby safe sage sand school
sea season sharp shepherd short silver skinner sky small smart snow social solar solid south southern spice
spring square star steel stone storm strand street strong summer sun sunny super sweet swift tailor tea
thorn tiger total tower town travel turner union united urban valley vegan victory violet walker wall ward
water waters way weaver wells west western white wild will willow wine winter wise wolf wood world yellow
young youth`;

/** What stands behind the name of a thing, and is none: "D-Lock Heavy", "Marrakech Long Weekend". */
export const QUALITIES = `
adult afternoon automatic basic black blue bottom brown child classic cold complete custom day deluxe digital double dry east economy
electric evening express extra family female fresh front frozen full gold green grey group half heavy hot individual junior kid large
left light long luxury male manual max maxi medium men mini morning narrow natural new night north old organic original pair pink
plus premium private pro rear red regular right senior short silver single small soft south special standard student sweet tall thick
thin top triple twin week weekend west white wide women yellow`;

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
