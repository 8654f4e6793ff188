import { doerOf } from './lexicon.ts';

/** Words that many of the patterns below have in common. */
const SHARED: Record<string, string> = {
  PEOPLE: '(?:people|customers|clients|guests|patients|users|members|visitors|they)',
  MONTH: '(?:january|february|march|april|in may|june|july|august|september|october|november|december)',
  USUALLY: '(?:mostly |usually |normally )?'
};

const said = ({ raw }: TemplateStringsArray): RegExp =>
  new RegExp(
    raw[0].replace(/[A-Z]{5,}/g, (name) => SHARED[name]),
    'i'
  );

const COUNTED = ['two', 'three', 'four', 'five'];

/** Three or more are more than 2. */
function overOneLess(_: string, ...told: string[]): string {
  const number = told.find(Boolean)!;
  const named = COUNTED.indexOf(number.toLowerCase());
  return `more than ${(named < 0 ? Number(number) : named + 2) - 1}`;
}

function whoDid(text: string, ...[did, deed]: string[]): string {
  const doer = doerOf(deed);
  return doer ? `who ${doer} ${did}` : text;
}

/** What questions say in other words than they mean, and those words. Each is read after the ones above it. */
const IDIOMS: [wording: RegExp, meant: string | ((...parts: string[]) => string)][] = [
  // "Only in 2024" narrows down what was asked before, but "customers who only bought tea" are others.
  [/^\s*(only|just|now)\b/i, ''],
  // Who sold us something is none of our customers.
  [/\bs(?:old|ells?) us\b/i, 'supplied us'],
  // "Whose car is AY65 DCH"
  [/\bwhose ([a-z]+(?: [a-z]+)?) is (?=\S)/i, 'who owns $1 '],
  // Somebody's number is there to call.
  [/(?<=['’]s )number\b(?! of)/i, 'phone number'],
  // "What % of orders", but "10 %"
  [/(?<!\d\s*)%/g, ' percent '],
  // "This may" is a month, and "may I" none.
  [
    /\b(this|next|and|or|vs|than|was|did|is|to|until|since|from|for|between|compared to) may\b(?! (?:i|we|you)\b)/gi,
    '$1 in may'
  ],
  [/\blast may\b(?=.*\bthis in may\b)|(?<=\bthis in may\b.*)\blast may\b/i, 'last in may'],
  // "What do we sell most of", "what sells best", "what do people buy most often"
  [
    said`^\s*what (?:sells (?:the )?(?:best|most)|(?:do|did|have) (?:we|you) (?:sell|sold) (?:the )?(?:most|best)(?: of)?|(?:do|did) PEOPLE (?:(?:mostly|usually) (?:buy|order)(?: from us)?|(?:buy|order)(?: from us)? (?:the )?(?:most|best)(?: often| of)?))\b`,
    'best seller'
  ],
  // "What do people come to us for most often"
  [
    said`^\s*what (?:do|did) (?:people|customers|clients|patients|guests|they|we) USUALLY(?:come (?:in |here |to us |to see us )?for|book|need|ask for|ask us for|get done|have done|do)(?: (?:the )?most(?: often| of)?)\b`,
    'most popular offering'
  ],
  // "Why do people cancel", "what are the complaints about", "how do most customers pay"
  [
    said`^\s*why (?:do|does|did|are|is|were|was|have|has) (?:(?:so |too )?many |most |some |our |the )*PEOPLE?(?= ?\w)`,
    'count by reason '
  ],
  [
    /^\s*what (?:are|were|is) (?:most of |most |the |our )*(complaints?|returns?|refunds?|cancellations?|claims?) (?:about|for)\b/i,
    'count by reason $1'
  ],
  [
    said`^\s*how (?:do|did) (?:most |our |the )*(?:of )?(?:our |the )?PEOPLE USUALLYpay(?: us)?\b`,
    'most common payment method'
  ],
  // "Are bookings up this year"
  [
    /^\s*(?:are|is|were|was|have|has|did) (?:our |the )?(\w+(?: \w+)?) (?:gone |go |going |been )?(?:up|down|rising|falling|dropping|dropped|risen|fallen)(?: or (?:up|down))?(?: (?:on|from|compared to|vs|since))?\b/i,
    'did $1 grow'
  ],
  // "Are we busier in May or in June", "which branch does better"
  [
    /\b(?:quietest|slowest|least busy)(?= (?:day|week|month|season|time|hour|quarter|year)\b)/i,
    'least popular'
  ],
  [/\b(what|which) days? (are we|is it|is the \w+) (?:the )?(?:busiest|fullest)/i, 'busiest day of the week'],
  // "Is May better than June", "which branch does better"
  [
    said`\b(?:(?:do|does|did|doing|done|go|goes|going|went|sells?|sold) )?better(?=\s*(?:$|[?,.!]|(?:than|this|last|in|on|with|or|MONTH)\b))`,
    'more revenue'
  ],
  // "How was last week", "how did we do in May"
  [
    said`^\s*how(?: (?:was|were|did|has|have|business|trade|things|it|we|sales|do|been|go|going|gone|look))+(?= (?:in |on |over |for )?(?:last|this|yesterday|today|MONTH|q[1-4]|20\d\d)\b)`,
    'revenue'
  ],
  // "Repeat customers", "how many clients came back and booked a second time", "who ordered again"
  [
    /\b(?:repeat|returning) (customers?|clients?|guests?|visitors?|patients?|buyers?|members?)\b/i,
    '$1 more than 1 times'
  ],
  [/\bc[ao]me back and (?=\w+ed\b)/i, ''],
  [
    /(?<=\b(?:who|customers|clients|people|guests|patients|visitors) (?:have |has |\w+ed )?)(?:c[ao]me back(?: again)?|again|a second time|twice)(?=\s*(?:$|[?.!,]|(?:this|last|in|since)\b))/i,
    'more than 1 times'
  ],
  // "Who came more than once", "at least 3 orders", "customers who came back"
  [/\b(more|less|fewer) than once\b/i, '$1 than 1 times'],
  [/\b(more|less|fewer) than twice\b/i, '$1 than 2 times'],
  [/\b(more|less|fewer) than (?:one|a single)\b/i, '$1 than 1'],
  [/\bat least (?:once|one)\b/i, 'more than 0'],
  [/\bat least twice\b/i, 'more than 1 times'],
  [
    /\b(?:at least (\d+|two|three|four|five)|(\d+|two|three|four|five) or more)(?= (?!euros?|dollars?|pounds?)[a-z])/i,
    overOneLess
  ],
  // "Which court are we at most often", "which freelancer do we book the most"
  [/\b(?:are we|we are) (?:at|in) most often\b/i, 'is the most popular'],
  [
    /\b(?:gets?|got|is|was|are|were|do|did|have) (?:(?:we|people|customers|clients|guests|patients|members|they) )?(?:book(?:ed)?|hired?|used?|choose|chose|pick(?:ed)?|want(?:ed)?|prefer(?:red)?|like|request(?:ed)?|ask(?:ed)? for|visit(?:ed)?|need(?:ed)?)(?: the)? (most|least)(?: often)?\b/i,
    'is the $1 popular'
  ],
  // "The no-show rate"
  [/\b(no[- ]?show|cancell?ation|rejection) rate\b/i, 'percentage of $1'],
  // "How much do we charge for a haircut"
  [/^\s*(?:how much|what) (?:do|does|would) (?:we|you|they|it) (?:charge|ask|take) for\b/i, 'how much is'],
  // "Revenue over the last 6 months"
  [/\bover (?=the (?:last|past|whole|entire)\b)/i, 'in '],
  // "The sales trend", "how are sales developing"
  [/\b(?:trends?|development) (?:of|in|for)\b(.*)$/i, '$1 by month'],
  [/(?<=\w )(?:trends?|development|developing|evolving)\s*\??\s*$/i, 'by month'],
  // "What's the difference between May and June"
  [/\bdifferences? (?:between|from)\b/i, 'compare'],
  // "How much of our time is billable", "how much time did we spend on the shop"
  [/\bhow much time\b/i, 'how many hours'],
  [
    /(?<=\b(?:how much|share|percent|percentage) of (?:our |the |my )?|\b(?:most|more|least|less) )time\b/i,
    'hours'
  ],
  [
    /^\s*how much of (?:our |the |my )?(?=\w.* (?:is|are|was|were|comes?|came|goes|went) )/i,
    'what share of '
  ],
  // "What percentage of orders gets cancelled"
  [
    /((?:percent|share|portion|proportion).*) (?:gets?|got|goes|go|went|ends? up|turns? out)(?= \w)/i,
    '$1 is'
  ],
  // "What did we take yesterday", "what did the repairs cost"
  [
    /^\s*what(?= (?:did|do|have) we (?:take|earn|gross|raise|spend|pay|charge|invoice|bill)\b| did .*\bcost\b)(?!.*\bmost\b)/i,
    'how much'
  ],
  // What came in was paid, and not only sold.
  [/\bmoney c[ao]me in\b/i, 'payments'],
  [/\b(day|week|month|quarter|year) by \1\b/i, 'by $1'],
  [/\bcosts? us(?= the (?:most|least)(?: money| this| last| in|\W*$))/i, 'spent'],
  [/\b(leased|paid|pay) out\b/i, '$1'],
  // "Which products do we sell the most", and "the most of"
  [/\bsell(?= (?:(?:the )?(?:most|least)\b(?! of)|more|less|fewer)\b)/i, 'sold'],
  [
    /\bwho(?:'s| has| have)? (?:been )?work(?:s|ed|ing) (?:here|for us|with us)(?: for)? (?:the )?longest\b/i,
    'earliest employee'
  ],
  [/\blongest[- ](?:serving|standing)\b/i, 'earliest'],
  // "Which doctor sends us the most people"
  [/(?<=\b(?:send|sent|bring|brought|refer)\w*\b.*\bmost )people\b/i, 'customers'],
  // What somebody sends us has come in.
  [/\b(?:sends?|sent|gives?|gave|given|brings?|brought)(?= us\b)/i, 'made'],
  // What we did sell was sold.
  [/(\b(?:did|didn't|didnt)\b.*)\bsell\b/i, '$1sold'],
  // "Who fixed the most" works here, and "who spent the most" is a customer. Who had the most may be both, and who did the least did perhaps nothing.
  [/^\s*who ((?:has |have )?(\w+))(?= (?:us )?(?:the )?(?:most|best)\b)/i, whoDid],
  [/\b(worked the (?:most|least))\b(?! \w+s\b)/i, '$1 hours'],
  // Who paid the most paid no more often than others.
  [/\b(?:pays?|paid)(?: us)?(?= (?:the )?(?:most|least)\b(?! \w+s\b))/i, 'spent'],
  // What is to be done hasn't been done yet.
  // "Orders that still have to be shipped", "invoices to be paid", "what do we still need to deliver"
  [
    /\b(?:(?:still|yet) )?(?:(?:have|has|need|needs|waiting|left|are|is|still|yet) )?to be (?=\w+(?:ed|id|nt)\b)|\bstill (?:have|has|need|needs) to (?=\w)|(?<=\bdo we )(?:have|need) to (?=(?:deliver|pay|ship|return|finish|complete|collect)\b)/gi,
    'not yet '
  ],
  // What they owe us isn't paid yet; what we owe is another matter.
  [/\b(?:are we|we are|we're) (?:still )?owed\b/i, 'not paid'],
  [/(?<!\bwe (still )?)\b(still )?(owed?|owes|owing)\b( us)?/i, 'not paid'],
  [/\bnot paid (?=the most\b)/i, 'not paid money '],
  // "What does it cost" asks for its price.
  [/(\bdo(?:es)?\b.*)\bcost\b(?! us\b)/i, '$1price'],
  [/\brun(s|ning)? out(?= (on|in|next|this|by|before|within|today|tomorrow)\b)/i, 'expire']
];

export const putPlainly = (question: string): string =>
  IDIOMS.reduce((text, [wording, meant]) => text.replace(wording, meant as string), question);
