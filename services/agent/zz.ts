import { createServices } from '../index.ts';
import { openDesktop } from './scriptedDesktop.ts';
const t = Date.now();
const services = createServices({ ports: { web: 0, agent: 0, extracts: 0, data: 0 } });
services.switches.agent.fullSpeed = true;
await services.start();
console.log('start', Date.now() - t);
const { store } = services;
const maya = store.list('users')[0];
const d = await openDesktop(services, maya._id);
const list = store.list('connectionLists')[0];
for (const q of process.argv.slice(2)) {
  const c = store.insert('conversations', {
    userId: maya._id,
    organizationId: list.organizationId,
    connectionListId: list._id
  });
  const end = await d.ask(c._id, q);
  const row = store.list('conversationMessages', (m) => m.conversationId === c._id).at(-1)!;
  console.log('=====', q, end.type, row.status, JSON.stringify(row.metadata).slice(0, 900));
  console.log(row.content);
  await new Promise((r) => setTimeout(r, 10));
  console.log(store.get('conversations', c._id));
}
d.socket.close();
await services.stop();
