import { randomBytes, randomUUID } from 'node:crypto';
import type { Connection, ErEdge, ErNode, Membership, Organization, User } from './documents.ts';
import type { ServiceContext } from './service.ts';
import { encrypt } from './secrets.ts';
import { seedConversations } from './seedConversations.ts';

const DAY = 86_400_000;

export interface SignUp {
  firstName: string;
  lastName: string;
  email: string;
}

/** A first look at everything: two organizations with people, connections, environments and conversations. */
export function seed(context: ServiceContext): void {
  context.store.transact(() => {
    const one = addOrganization(context, 'Demo One', 'demo-one');
    const two = addOrganization(context, 'Demo Two', null);

    const maya = addUser(context, 'Maya', 'Lindqvist', {
      isStaff: true,
      introduction: {
        en: 'Administrator of Demo One, member of Demo Two',
        ar: 'مسؤولة في Demo One وعضو في Demo Two'
      }
    });
    const omar = addUser(context, 'Omar', 'Khalil', {
      introduction: { en: 'Member of Demo One', ar: 'عضو في Demo One' }
    });
    const priya = addUser(context, 'Priya', 'Nair');
    const nameless = addUser(context, null, null, { email: 'front-desk@example.com' });
    addUser(context, 'Jonas', 'Weber');

    const environments = furnishFirst(context, one, maya);
    addSample(context, two, 'Shared company database', 'Partner view');
    join(context, maya, one, 'org:admin');
    join(context, maya, two, 'org:member');
    for (const user of [omar, priya, nameless]) join(context, user, one, 'org:member');

    seedConversations(context, environments, { asker: maya, colleague: omar });
  });
}

/** Points the ready connections at the sample database, whose address may be another at each start. */
export function useSampleDatabase(context: ServiceContext, uri: string): void {
  const { store } = context;
  context.sampleDatabaseUri = uri;
  store.transact(() => {
    for (const { _id, organizationId } of store.list('connections', (row) => row.isSample === true)) {
      const { encryptionKey } = store.get('organizations', organizationId)!;
      store.patch('connections', _id, { uris: [encryptedUri(uri, encryptionKey)] });
    }
  });
}

/**
 * A new user, with all rights in an organization that has the sample database too. They have colleagues in the second
 * one: the window goes on in the organization that was open last if it can, and that is mostly the first.
 */
export function signUp(context: ServiceContext, { firstName, lastName, email }: SignUp): User {
  return context.store.transact(() => {
    const user = addUser(context, firstName, lastName || null, { email });
    const own = addOrganization(context, [firstName, lastName].filter(Boolean).join(' '), null);
    addSample(context, own, 'Company database', 'Wholesale');
    join(context, user, own, 'org:admin');
    join(context, user, context.store.list('organizations')[1], 'org:member');
    return user;
  });
}

function addUser(
  { store }: ServiceContext,
  firstName: string | null,
  lastName: string | null,
  fields: Partial<User> = {}
): User {
  const email = `${firstName}.${lastName}@example.com`.toLowerCase();
  return store.insert('users', {
    clerkUserId: `user_${randomBytes(12).toString('hex')}`,
    firstName,
    lastName,
    email,
    ...fields
  });
}

function addOrganization({ store }: ServiceContext, name: string, slug: string | null): Organization {
  return store.insert('organizations', {
    clerkOrgId: `org_${randomBytes(12).toString('hex')}`,
    name,
    slug,
    encryptionKey: randomBytes(32).toString('hex')
  });
}

/** Makes someone a member who follows the environments that everyone does. */
function join(
  { store }: ServiceContext,
  user: User,
  { _id: organizationId }: Organization,
  role: Membership['role']
): void {
  store.insert('memberships', { userId: user._id, organizationId, role });
  for (const { _id } of store.list(
    'connectionLists',
    (row) => row.organizationId === organizationId && row.isForEveryone === true
  ))
    store.insert('connectionListSubscriptions', { userId: user._id, connectionListId: _id });
}

function encryptedUri(uri: string, key: string): Connection['uris'][number] {
  return { encryptedUri: encrypt(uri, key), accessLevel: 'readWrite' };
}

function furnishFirst({ store, clock }: ServiceContext, organization: Organization, admin: User) {
  const { _id: organizationId, encryptionKey } = organization;
  const addWorker = (name: string, status: 'active' | 'revoked', lastSeenAt: number | null) => {
    const key = `hcw_${randomBytes(24).toString('base64url')}`;
    return store.insert('connectorWorkers', {
      organizationId,
      name,
      status,
      lastSeenAt,
      keyPrefix: key.slice(0, 8),
      ...(lastSeenAt && { version: '1.8.2' }),
      encryptedKey: encrypt(key, encryptionKey)
    })._id;
  };
  const officeWorker = addWorker('Office server', 'active', clock());
  addWorker('New data centre', 'active', null);
  const oldWorker = addWorker('Old warehouse', 'revoked', clock() - 40 * DAY);
  addWorker('Trial laptop', 'revoked', clock() - 200 * DAY);

  const addConnection = (name: string, type: Connection['type'], uri: string, fields: Partial<Connection>) =>
    store.insert('connections', {
      organizationId,
      name,
      type,
      uris: [encryptedUri(uri, encryptionKey)],
      ...fields
    })._id;
  const company = addConnection('Company database', 'postgres', 'postgresql://localhost/company', {
    isSample: true
  });
  const ledger = addConnection('Ledger', 'as400', 'SYSTEM=ledger.example;UID=reader', {
    runtime: 'connector',
    connectorWorkerId: officeWorker
  });
  const stock = addConnection('Warehouse stock', 'mssql', 'mssql://reader@stock.example:1433/stock', {
    runtime: 'connector',
    connectorWorkerId: oldWorker
  });

  const wholesale = store.insert('connectionLists', {
    organizationId,
    name: 'Wholesale',
    connectionIds: [company],
    isForEveryone: true,
    summary: 'Customers, products and three years of orders of a coffee and tea wholesaler.',
    summaryFull: ENVIRONMENT_SUMMARY,
    summaryGeneratedAt: clock() - 3 * DAY
  });
  const ledgerAndStock = store.insert('connectionLists', {
    organizationId,
    name: 'Ledger and stock',
    connectionIds: [ledger, stock],
    isForEveryone: true
  });
  store.insert('connectionLists', { organizationId, name: 'Audit 2024', connectionIds: [company] });

  const connectionListId = wholesale._id;
  store.insert('erDiagrams', { connectionListId, nodes: DIAGRAM_NODES, edges: DIAGRAM_EDGES });
  for (const [scope, source, content] of MEMORIES)
    store.insert('environmentMemories', { connectionListId, scope, source, content, userId: admin._id });
  return { wholesale, ledgerAndStock };
}

function addSample(
  { store, sampleDatabaseUri }: ServiceContext,
  { _id: organizationId, encryptionKey }: Organization,
  connectionName: string,
  environmentName: string
): void {
  const connection = store.insert('connections', {
    organizationId,
    name: connectionName,
    type: 'postgres',
    isSample: true,
    uris: [encryptedUri(sampleDatabaseUri ?? 'postgresql://localhost/company', encryptionKey)]
  });
  store.insert('connectionLists', {
    organizationId,
    name: environmentName,
    connectionIds: [connection._id],
    isForEveryone: true
  });
}

const ENVIRONMENT_SUMMARY = `## What is in here

A wholesaler of coffee, tea and tableware, from January 2023 to December 2025.

- **orders** and **order_items** hold every sale; cancelled orders stay in the table with their status.
- **customers** are cafés, hotels, shops and offices in eight countries. Some names are Arabic.
- **products** carry price and cost, so margins can be worked out.
- **employees** looked after about two thirds of the orders.

Money has no currency column: all amounts are in euros.`;

const MEMORIES: ['shared' | 'user', string | undefined, string][] = [
  ['shared', undefined, 'Leave cancelled orders out of every revenue figure.'],
  ['shared', 'ai', 'orders.total already includes all lines; there is no need to add up order_items for it.'],
  ['user', undefined, 'I think in calendar quarters, not in the last 90 days.'],
  ['user', 'ai', 'Prefers a short table to a long explanation.']
];

/** "name type", with "*" after a key and "?" after what may be null. */
const DIAGRAM_TABLES: [string, number, number, string][] = [
  ['employees', 0, 0, 'id* integer,name text,title text,team text,manager_id? integer,hired_on date'],
  ['customers', 0, 320, 'id* integer,name text,email? text,country text,city text,segment text,notes? text'],
  [
    'orders',
    340,
    160,
    'id* integer,customer_id integer,employee_id? integer,ordered_at timestamptz,status text,total numeric'
  ],
  [
    'order_items',
    680,
    160,
    'order_id* integer,line* integer,product_id integer,quantity integer,unit_price numeric'
  ],
  ['products', 1020, 160, 'id* integer,sku text,name text,category text,price numeric,cost numeric']
];

const DIAGRAM_NODES: ErNode[] = DIAGRAM_TABLES.map(([table, x, y, columns]) => ({
  schema: 'public',
  table,
  position: { x, y },
  columns: columns.split(',').map((column) => {
    const [name, type] = column.split(' ');
    return {
      name: name.replace(/[*?]/, ''),
      type,
      isPrimaryKey: name.endsWith('*'),
      isNullable: name.endsWith('?')
    };
  })
}));

const edge = (from: string, to: string, source: ErEdge['source'], reason: string): ErEdge => {
  const [fromTable, fromColumn] = from.split('.');
  const [toTable, toColumn] = to.split('.');
  const ends = { fromSchema: 'public', fromTable, fromColumn, toSchema: 'public', toTable, toColumn };
  return { id: randomUUID(), ...ends, source, reason };
};

const DECLARED = 'Declared as a foreign key.';

const DIAGRAM_EDGES: ErEdge[] = [
  edge('orders.customer_id', 'customers.id', 'ai_declared', DECLARED),
  edge('orders.employee_id', 'employees.id', 'ai_declared', DECLARED),
  edge('order_items.order_id', 'orders.id', 'ai_declared', DECLARED),
  edge('order_items.product_id', 'products.id', 'ai_inferred', 'Same name, and every value has its product.'),
  edge('employees.manager_id', 'employees.id', 'user', '')
];
