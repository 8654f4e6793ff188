/** What questions say in other words than they mean, and those words. Each is read after the ones above it. */
const IDIOMS: [said: RegExp, meant: string][] = [
  // "Only in 2024" narrows down what was asked before, but "customers who only bought tea" are others.
  [/^\s*(only|just|now)\b/i, ''],
  // "What did we take yesterday", "what did the repairs cost"
  [
    /^\s*what(?= (?:did|do|have) we (?:take|earn|gross|raise|spend|pay|charge)\b| did .*\bcost\b)(?!.*\bmost\b)/i,
    'how much'
  ],
  [/\b(day|week|month|quarter|year) by \1\b/i, 'by $1'],
  [/\bcosts? us(?= the (?:most|least)(?: money| this| last| in|\W*$))/i, 'spent'],
  [/\b(leased|paid|pay) out\b/i, '$1'],
  // "Which products do we sell the most", and "the most of"
  [/\bsell(?= the (?:most|least)\b(?! of))/i, 'sold'],
  [/\bthe (most|least) of(?=\W*$| (?:this|last|in)\b)/i, 'the $1'],
  // What somebody sends us has come in.
  [/\b(?:sends?|sent|gives?|gave|given|brings?|brought)(?= us\b)/i, 'made'],
  // What we did sell was sold.
  [/(\b(?:did|didn't|didnt)\b.*)\bsell\b/i, '$1sold'],
  // Who did the most repairs works here, and who had the most is a customer.
  [/^\s*who(?= (did|does) the (most|fewest|least)\b)/i, 'which employee'],
  // What is to be done hasn't been done yet.
  // "Orders that still have to be shipped", "invoices to be paid", "what do we still need to deliver"
  [
    /\b(?:(?:still|yet) )?(?:(?:have|has|need|needs|waiting|left|are|is|still|yet) )?to be (?=\w+(?:ed|id|nt)\b)|\bstill (?:have|has|need|needs) to (?=\w)|(?<=\bdo we )(?:have|need) to (?=(?:deliver|pay|ship|return|finish|complete|collect)\b)/gi,
    'not yet '
  ],
  // What they owe us isn't paid yet; what we owe is another matter.
  [/\b(?:are we|we are|we're) (?:still )?owed\b/i, 'not paid'],
  [/(?<!\bwe (still )?)\b(still )?(owed?|owes|owing)\b( us)?/i, 'not paid'],
  // "What does it cost" asks for its price.
  [/(\bdo(?:es)?\b.*)\bcost\b(?! us\b)/i, '$1price'],
  [/\brun(s|ning)? out(?= (on|in|next|this|by|before|within|today|tomorrow)\b)/i, 'expire']
];

export const putPlainly = (question: string): string =>
  IDIOMS.reduce((text, [said, meant]) => text.replace(said, meant), question);
