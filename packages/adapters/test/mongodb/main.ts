/**
 * A little MongoDB for trying out the application and for measuring, as a process of its own:
 * `node --import tsx packages/adapters/test/mongodb/main.ts` prints its address. Whoever starts it from code gets that
 * as a message, and a collection of as many facts as `FACTS` says.
 */
import type { Document } from 'mongodb';
import { startMongodb } from './server.ts';
import { createShop } from './shop.ts';

// Not to be taken for a process of the application.
process.title = 'mongodb';

if (process.send) {
  const { uri } = await startMongodb({ shop: { facts: createFacts(Number(process.env.FACTS)) } });
  process.send({ uri });
  process.on('disconnect', () => process.exit());
} else {
  const { uri } = await startMongodb(
    { admin: {}, shop: await createShop() },
    { port: Number(process.argv[2] ?? 0) }
  );
  console.log(uri);
}

/** Distinct enough to be honest work for whoever reads them, and few enough to fit into memory. */
function createFacts(count: number): Document[] {
  const start = Date.UTC(2020, 0);
  const facts = Array.from({ length: Math.min(count, 20_000) }, (_, id) => ({
    id,
    shop: id % 1000,
    customer: `Customer ${id}`,
    code: String(id * 7919).padStart(32, '0'),
    total: id * 0.37,
    at: new Date(start + id * 60_000),
    day: new Date(start + (id % 2000) * 86_400_000),
    paid: id % 3 === 0,
    extra: { n: id, tag: 'a' },
    score: id % 5 > 0 ? id / 7 : null
  }));
  return Array.from({ length: count }, (_, index) => facts[index % facts.length]);
}
