/** The sample company: a wholesaler of coffee, tea and tableware, told by a seeded random source. */

export interface Customer {
  id: number;
  name: string;
  contact: string;
  email: string | null;
  country: string;
  city: string;
  segment: string;
  tags: string[];
  signed_up_on: string;
  last_seen_at: string | null;
  /** Beyond what a JSON number holds exactly. */
  loyalty_number: string;
  preferences: object;
  notes: string | null;
}

export interface Product {
  id: number;
  sku: string;
  name: string;
  category: string;
  price: number;
  cost: number;
  weight_kg: number;
  attributes: object;
  released_on: string;
  discontinued: boolean;
}

export interface Employee {
  id: number;
  name: string;
  title: string;
  team: string;
  manager_id: number | null;
  languages: string[];
  hired_on: string;
  salary: number;
}

export interface Order {
  id: number;
  customer_id: number;
  employee_id: number | null;
  ordered_at: string;
  shipped_at: string | null;
  status: string;
  channel: string;
  total: number;
  ledger_reference: string;
}

export interface OrderItem {
  order_id: number;
  line: number;
  product_id: number;
  quantity: number;
  unit_price: number;
}

export interface Company {
  employees: Employee[];
  customers: Customer[];
  products: Product[];
  orders: Order[];
  order_items: OrderItem[];
}

const DAY = 86_400_000;
const OPENING = Date.UTC(2023, 0, 1);
const DAYS = 1096;
const CUSTOMERS = 180;

/** Country, share of the customers, hours from UTC, cities. */
const MARKETS: [string, number, string, string[]][] = [
  ['Germany', 5, '+01:00', ['Berlin', 'Hamburg', 'Leipzig', 'Munich']],
  ['France', 4, '+01:00', ['Lyon', 'Paris', 'Nantes']],
  ['United Kingdom', 4, '+00:00', ['Bristol', 'Leeds', 'London']],
  ['Jordan', 3, '+03:00', ['Amman', 'Irbid']],
  ['Egypt', 3, '+02:00', ['Alexandria', 'Cairo']],
  ['United Arab Emirates', 2, '+04:00', ['Dubai', 'Sharjah']],
  ['Canada', 2, '-05:00', ['Montréal', 'Toronto']],
  ['Japan', 1, '+09:00', ['Kyoto', 'Osaka']]
];
const ARABIC_MARKETS = ['Jordan', 'Egypt', 'United Arab Emirates'];

const PLACES = 'Harbour,Juniper,Old Mill,Lantern,Copper,Northgate,Willow,Saltmarsh,Corner,Orchard'.split(',');
const TRADES = 'Café,Tea Room,Bakery,Hotel,Kitchen,Deli,Roastery,Bistro,Market,Provisions'.split(',');
const ARABIC_TRADES = 'مقهى,فندق,مخبز,مطعم,متجر,محمصة'.split(',');
const ARABIC_PLACES = 'النخيل,الواحة,الياسمين,القمر,الميناء,الزيتون,البستان,السلام,الفنار,الندى'.split(',');
const FIRST_NAMES = 'Anna,Ben,Clara,David,Elise,Farid,Greta,Hugo,Ines,Jonas,Karim,Lucy,Mona,Noah'.split(',');
const LAST_NAMES = "Adler,Brandt,Costa,Dubois,Evans,Fischer,Haddad,Ito,Keller,Moreau,O'Neill,Saleh".split(
  ','
);
const ARABIC_NAMES = 'ليلى حداد,عمر صالح,سلمى ناصر,يوسف خليل,هدى منصور,طارق عيسى,نور الدين قاسم'.split(',');

/** Category, names, lowest and highest price, weight. */
const RANGE: [string, string, number, number, number][] = [
  [
    'Coffee',
    'House Espresso,Ethiopia Natural,Colombia Washed,Decaf Blend,Cold Brew Bags,Yemen Haraz,Filter Blend',
    11,
    34,
    1
  ],
  [
    'Tea',
    'Earl Grey,Green Sencha,Mint Leaves,Chamomile,Hibiscus,Assam Breakfast,White Peony,Sage and Thyme',
    6,
    28,
    0.25
  ],
  [
    'Tableware',
    'Stoneware Mug,Espresso Cup,Tea Glass,Serving Tray,Cake Plate,Sugar Bowl,Milk Jug',
    4,
    39,
    0.6
  ],
  [
    'Equipment',
    'Hand Grinder,Gooseneck Kettle,Pour-over Stand,Milk Pitcher,Brass Coffee Pot,Scale',
    19,
    185,
    1.8
  ],
  ['Pantry', 'Date Syrup,Cardamom Pods,Rose Water,Cane Sugar,Almond Biscuits,Dark Chocolate', 3, 18, 0.4]
];

const TEAMS: [string, string][] = [
  ['Sales', 'Account Manager'],
  ['Warehouse', 'Warehouse Specialist'],
  ['Support', 'Customer Advisor'],
  ['Finance', 'Accountant']
];

const LONG_NOTE =
  'Delivers through the back yard, weekdays before nine. The owner prefers one large delivery a month to several ' +
  'small ones and asks for a call when anything is missing. Pays on receipt; two late payments in the first year ' +
  'were a change of bank. Interested in the spring tasting and in private labels for the larger coffee bags.';

/** The same company each time: nothing here reads the clock or a true random source. */
export function inventCompany(): Company {
  const random = seededRandom(20_230_101);
  const between = (low: number, high: number) => low + Math.floor(random() * (high - low + 1));
  const pick = <T>(list: readonly T[]) => list[between(0, list.length - 1)];
  const chance = (share: number) => random() < share;
  const isoDay = (day: number) => new Date(OPENING + day * DAY).toISOString().slice(0, 10);
  const markets = MARKETS.flatMap((market) => Array<typeof market>(market[1]).fill(market));

  const employees: Employee[] = Array.from({ length: 22 }, (_, index) => {
    const [team, title] = TEAMS[index % TEAMS.length];
    const leads = index < TEAMS.length;
    const isArabic = index % 5 === 3;
    return {
      id: index + 1,
      name: isArabic ? pick(ARABIC_NAMES) : `${pick(FIRST_NAMES)} ${pick(LAST_NAMES)}`,
      title: leads ? `Head of ${team}` : title,
      team,
      manager_id: index === 0 ? null : leads ? 1 : (index % TEAMS.length) + 1,
      languages: isArabic ? ['ar', 'en'] : pick([['en'], ['de', 'en'], ['en', 'fr']]),
      hired_on: isoDay(between(leads ? -2000 : -900, leads ? -800 : 700)),
      salary: (leads ? 68_000 : 39_000) + between(0, 24) * 500
    };
  });

  const products: Product[] = RANGE.flatMap(([category, names, low, high, weight]) =>
    names.split(',').map((name) => {
      const price = between(low, high) + pick([0, 0.5, 0.9, 0.95]);
      return {
        id: 0,
        sku: '',
        name,
        category,
        price,
        cost: money(price * (0.45 + random() * 0.2)),
        weight_kg: weight,
        attributes: {
          origin: pick(['Ethiopia', 'Japan', 'Jordan', 'Portugal', null]),
          organic: chance(0.4),
          sizes: pick([['S', 'L'], ['250 g', '1 kg'], []])
        },
        released_on: isoDay(between(-700, 300)),
        discontinued: chance(0.08)
      };
    })
  ).map((product, index) => ({
    ...product,
    id: index + 1,
    sku: `${product.category.slice(0, 2).toUpperCase()}-${1001 + index}`
  }));

  const names = new Set<string>();
  const customers: Customer[] = Array.from({ length: CUSTOMERS }, (_, index) => {
    const [country, , zone, cities] = pick(markets);
    const city = pick(cities);
    const isArabic = ARABIC_MARKETS.includes(country) && chance(0.7);
    let name = isArabic ? `${pick(ARABIC_TRADES)} ${pick(ARABIC_PLACES)}` : `${pick(PLACES)} ${pick(TRADES)}`;
    if (names.has(name)) name = `${name} ${isArabic ? '–' : 'of'} ${city}`;
    if (names.has(name)) name = `${name} ${index + 1}`;
    names.add(name);
    const joined = between(0, index < CUSTOMERS / 2 ? 30 : 900);
    return {
      id: index + 1,
      name,
      contact: isArabic ? pick(ARABIC_NAMES) : `${pick(FIRST_NAMES)} ${pick(LAST_NAMES)}`,
      email: chance(0.12) ? null : `orders@customer-${index + 1}.example`,
      country,
      city,
      segment: pick(['Café', 'Café', 'Hotel', 'Retail', 'Office']),
      tags: pick([[], ['wholesale'], ['wholesale', 'priority'], ['seasonal']]),
      signed_up_on: isoDay(joined),
      last_seen_at: chance(0.15)
        ? null
        : `${isoDay(between(joined, DAYS - 1))}T${clock(between(7, 20))}${zone}`,
      loyalty_number: String(9_007_199_254_740_993n + BigInt(index) * 7_919n),
      preferences: {
        newsletter: chance(0.5),
        delivery: { days: pick([['Mon', 'Thu'], ['Tue'], ['Fri']]), before: pick(['09:00', '12:00']) }
      },
      notes: chance(0.1) ? LONG_NOTE : chance(0.3) ? 'Prefers to be called in the morning.' : null
    };
  });

  const sellers = employees.filter((employee) => employee.team === 'Sales');
  const orders: Order[] = [];
  const items: OrderItem[] = [];
  for (let day = 0; day < DAYS; day++) {
    const today = isoDay(day);
    const known = customers.filter((customer) => customer.signed_up_on <= today);
    // Growth over the years, a busy end of the year, quiet weekends.
    const month = new Date(OPENING + day * DAY).getUTCMonth();
    const weekend = [0, 6].includes(new Date(OPENING + day * DAY).getUTCDay());
    const busyness = (2 + day / 350) * (month >= 10 ? 1.6 : month === 7 ? 0.7 : 1) * (weekend ? 0.4 : 1);
    for (let count = Math.round(busyness * (0.5 + random())); count > 0 && known.length > 0; count--) {
      // Squaring favours the first customers, so that some stand out.
      const customer = known[Math.floor(random() ** 2 * known.length)];
      const zone = MARKETS.find(([country]) => country === customer.country)![2];
      const id = orders.length + 1;
      const lines = Array.from({ length: between(1, 5) }, (_, index) => {
        const product = pick(products);
        const quantity = between(1, product.price > 60 ? 3 : 24);
        return { order_id: id, line: index + 1, product_id: product.id, quantity, unit_price: product.price };
      });
      const status = chance(0.05)
        ? 'cancelled'
        : day > DAYS - 6
          ? 'pending'
          : chance(0.04)
            ? 'returned'
            : 'delivered';
      orders.push({
        id,
        customer_id: customer.id,
        employee_id: chance(0.3) ? null : pick(sellers).id,
        ordered_at: `${today}T${clock(between(7, 18))}${zone}`,
        shipped_at:
          status === 'delivered' || status === 'returned'
            ? `${isoDay(day + between(1, 4))}T${clock(between(8, 16))}Z`
            : null,
        status,
        channel: pick(['web', 'web', 'phone', 'partner']),
        total: money(lines.reduce((sum, line) => sum + line.quantity * line.unit_price, 0)),
        ledger_reference: String(9_100_000_000_000_000_000n + BigInt(id) * 104_729n)
      });
      items.push(...lines);
    }
  }
  return { employees, customers, products, orders, order_items: items };

  function clock(hour: number): string {
    return `${String(hour).padStart(2, '0')}:${String(between(0, 59)).padStart(2, '0')}:00`;
  }
}

/** An amount in whole cents. */
export const money = (amount: number) => Math.round(amount * 100) / 100;

/** Mulberry32. */
function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
