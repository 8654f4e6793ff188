interface Verb {
  /** "He ordered", "they ordered" */
  did: string[];
  weDid: string[];
  /** "He orders", "we order" */
  does: string[];
  /** "It was ordered", "ordered" */
  isDone: string[];
}

/** A verb in all persons. A long vowel at its end falls before others, and one in the middle where the ending has none. */
export function conjugate(did: string, given?: string): Verb {
  const isOpen = did.endsWith('ي');
  const isHollow = did.at(-2) === 'ا';
  const withVowel = (vowel: string) => did.slice(0, -2) + vowel + did.at(-1);
  const bareDid = did.replace(/^ا(?=...)/, '');
  const does = given?.slice(1) ?? (isHollow ? withVowel('ي').replace(/^ا(?=...)/, '') : bareDid);
  const stem = isOpen ? did.slice(0, -1) : did;
  const root = isOpen ? does.slice(0, -1) : does;
  const short = isHollow ? does.slice(0, -2) + does.at(-1) : root;
  const persons = [did, `${stem}ت`, `${stem}وا`, ...(isOpen ? [`${stem}ا`, `${did}ت`] : [])];
  const [first, second, third, ...rest] = bareDid;
  const isPlain = third !== undefined && rest.length === 0 && !isHollow && !isOpen;
  return {
    did: persons,
    // "حل" has its last letter twice.
    weDid: did.length === 2 ? [`${did}${did[1]}نا`, `${did}ينا`] : [`${isHollow ? withVowel('') : did}نا`],
    does: [
      ...[...'يتنا'].flatMap((person) => [person + does, person + short]),
      ...[...'يت'].flatMap((person) => [`${person}${root}ون`, `${person}${root}وا`])
    ],
    isDone: [
      ...['ان', 'ات', 'ين', 'تن', 'يت', 'تت'].flatMap((was) =>
        persons.map((form) => was + form.replace(/^ا/, ''))
      ),
      // "Cakes were sold"
      ...(isHollow ? [`${withVowel('ي')}ت`, `${withVowel('ي')}وا`] : []),
      ...(isPlain ? [`م${first}${second}و${third}`] : []),
      // Who gave a donation was not given.
      ...(first === 'ت' ? [] : [`م${bareDid}`])
    ]
  };
}
