import { goesOn, goOn, pointsBack } from './context.ts';
import type { Database } from './database.ts';
import { asUnknown, correctSpelling, loosen, mayBeValue, readQuestion, type Mention } from './mentions.ts';
import { understand } from './understanding/understand.ts';

/** In characters. A longer text is none that rules could read, and trying it word by word would hold up everybody. */
const LONGEST_QUESTION = 2000;

/** The pieces of a question, together with those before it that it goes on from; the last one comes first. */
export async function recognizeInContext(
  database: Database,
  question: string,
  earlier: string[],
  today: string
): Promise<Mention[]> {
  const mentions = await recognize(database, question, today);
  if (!goesOn(question, mentions)) {
    const pointer = earlier.length > 0 && pointsBack(question);
    // Without what "them" are, the rest would be another question.
    return pointer ? [...mentions, { is: 'unknown', meaning: pointer, raw: pointer }] : mentions;
  }
  const changes: Mention[][] = [];
  let context: Mention[] = [];
  for (const content of earlier) {
    const said = await recognize(database, content, today);
    if (goesOn(content, said)) changes.unshift(said);
    else if (said.length > 0) {
      context = said;
      break;
    }
  }
  for (const change of changes) {
    const asked = goOn(context, change);
    const { intent, missing } = understand(asked, database.schema, today);
    // What wasn't understood changed nothing.
    if (intent && missing.length === 0) context = asked;
  }
  return goOn(context, mentions);
}

export async function recognize(database: Database, question: string, today: string): Promise<Mention[]> {
  if (question.length > LONGEST_QUESTION) return [{ is: 'unknown', meaning: question, raw: question }];
  const { schema } = database;
  const read = async (text: string) =>
    loosen(await database.recognize(readQuestion(text, schema, today)), schema);
  let mentions = await read(question);
  const corrected = correctSpelling(question, mentions, schema);
  if (corrected) mentions = await read(corrected);
  const { missing } = understand(mentions, schema, today);
  if (missing.length === 0 || goesOn(question, mentions)) return mentions;
  // "Approved" may be the time of one thing and the status of another.
  const isOpen = (mention: Mention) => missing.includes(mention.raw) && mayBeValue(mention);
  const found = await database.recognize(
    mentions.map((mention) => (isOpen(mention) ? asUnknown(mention) : mention))
  );
  return found.map(
    (mention) =>
      (mention.is === 'unknown' && mentions.find((each) => each.raw === mention.raw && isOpen(each))) ||
      mention
  );
}
