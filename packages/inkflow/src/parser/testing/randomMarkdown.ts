import type { Random } from './random';

const WORDS = [
  'lorem',
  'ipsum',
  'a',
  'I',
  '42',
  'snake_case',
  'é',
  '👩‍👩‍👧',
  '🇪🇬',
  'مرحبا',
  'بالعالم',
  'AT&amp;T',
  'R&D &#65;&#x1F600;&#0;',
  '1.',
  '-',
  'a<b and c>d',
  'f(*) 5*3*2',
  'x*y*z 2**3',
  '"b"',
  '`a||b`'
];
const LABELS = ['a', 'b', 'Foo bar', 'constructor', '1', 'ß', '^1'];
const DESTINATIONS = ['/x', '<a b>', 'https://example.com/?a=1&b=2', 'javascript:alert(1)', 'x(y', '#', 'OK'];
const INLINE_TAGS = [
  'b',
  'i',
  'a href="/x?a=1&amp;b=2"',
  'a',
  'code',
  'kbd',
  'span title="x y"',
  'pre',
  'sub'
];
const BLOCK_TAGS = ['div', 'details', 'p', 'table', 'section class="x"', 'pre', 'script', 'li', 'textarea'];
const STRAY = [
  '*',
  '**',
  '_',
  '~~',
  '`',
  '``',
  '[',
  ']',
  '](',
  '![',
  '<',
  '</',
  '<b',
  '<!--',
  '-->',
  '\\',
  '|',
  ' ',
  '>',
  '"',
  '(',
  ')',
  ')\n',
  '"\n',
  ']: /x'
];

const tagName = (tag: string): string => tag.split(' ', 1)[0];

/** One random document of every construct, well-formed and not, with line ends of either kind. */
export function randomMarkdown(random: Random): string {
  const blocks = Array.from({ length: 1 + random.below(9) }, () => randomBlock(random, 2));
  const text = blocks
    .map(
      (block) =>
        block + random.pick(['\n\n', '\n\n', '\n\n', '\n', '\n\n\n', ' \n', '\n  \n', '\n\t\n\n', ''])
    )
    .join('');
  return random.chance(0.06) ? text.replaceAll('\n', '\r\n') : text;
}

function randomLine(random: Random, depth = 2): string {
  return Array.from({ length: 1 + random.below(5) }, () => randomInline(random, depth)).join(
    random.pick([' ', ' ', ''])
  );
}

function randomInline(random: Random, depth: number): string {
  const inner = (): string => (depth > 0 ? randomLine(random, depth - 1) : random.pick(WORDS));
  const label = random.pick(LABELS);
  const tag = random.pick(INLINE_TAGS);
  const choices: (() => string)[] = [
    () => random.pick(WORDS),
    () => random.pick(WORDS),
    () => random.pick(WORDS),
    () => `*${inner()}*`,
    () => `**${inner()}**`,
    () => `~~${inner()}~~`,
    () => `\`${random.pick(WORDS)}\``,
    () => `[${inner()}](${random.pick(DESTINATIONS)})`,
    () => `![${inner()}](${random.pick(DESTINATIONS)} "title")`,
    () => `[${label}]`,
    () => `[${inner()}][${label.toUpperCase()}]`,
    () => `[${label.replace(' ', '\n')}][]`,
    () =>
      random.pick(['<https://example.com>', 'www.example.com', 'me@example.com', 'https://example.com/a_b']),
    () => `<${tag}>${inner()}</${tagName(tag)}>`,
    () => random.pick([`<${tag}>`, `</${tagName(tag)}>`, '<br>', '<br/>', '<img src="x.png">']),
    () => random.pick(["<a m='><'/>", "<a m='><'\n/>", '<code title="><">', '<user>', '</String>']),
    () => random.pick(['  \n', '\\\n', '\n']),
    () => random.pick(['$x$', '$5', 'US$ 5', '\\(x\\)', '$$']),
    () => (random.chance(0.1) ? random.pick(['_', '*', '*_', 'a']).repeat(99 + random.below(1200)) : 'b'),
    () => random.pick(STRAY)
  ];
  return random.pick(choices)();
}

function randomBlock(random: Random, depth: number): string {
  const line = (): string => randomLine(random);
  const nested = (): string => (depth > 0 ? randomBlock(random, depth - 1) : line());
  const tag = random.pick(BLOCK_TAGS);
  const fence = random.pick(['```', '~~~', '````']);
  const choices: (() => string)[] = [
    line,
    line,
    () => `${line()}\n${line()}`,
    () => `${'#'.repeat(1 + random.below(6))} ${line()}`,
    () => `${line()}\n${random.pick(['===', '---', '-'])}`,
    () => random.pick(['---', '***', '- - -', '* * *', '___']),
    () => randomList(random, nested),
    () => randomList(random, nested),
    () => prefixLines(nested(), random.pick(['> ', '>', '> > '])),
    () => `${fence}${random.pick(['', 'ts', 'ts title="x"'])}\n${line()}\n\n${line()}\n${fence}`,
    () => `${fence}\n${line()}`,
    () => prefixLines(line(), random.pick(['    ', '\t'])),
    () => randomTable(random, line),
    () => `<${tag}>\n${nested()}\n</${tagName(tag)}>`,
    () => `<${tag}>\n\n${nested()}\n\n</${tagName(tag)}>`,
    () => `<details><summary>${line()}</summary>\n\n${nested()}\n\n${nested()}\n\n</details>`,
    () =>
      random.pick([
        `<${tag}>`,
        `</${tagName(tag)}>`,
        '<!-- a\n\nb -->',
        '<!-- a',
        '<?php',
        '<!DOCTYPE html>',
        '<br>'
      ]),
    () => random.pick(['$$\nx\n$$', '$$\nx\n\ny\n$$', '\\[\nx', '\\[x\\]', '\\begin{align}x\\end{align}']),
    () => randomDefinitions(random),
    () => randomDefinitions(random)
  ];
  return random.pick(choices)();
}

function randomList(random: Random, item: () => string): string {
  const marker = random.pick(['- ', '* ', '1. ', '2) ', '- [ ] ', '-   ', '-\t']);
  const indent = random.pick(['  ', '   ', '    ']);
  const items = Array.from(
    { length: 1 + random.below(4) },
    () => marker + item().replaceAll('\n', `\n${indent}`)
  );
  return items.join(random.pick(['\n', '\n', '\n\n']));
}

function randomTable(random: Random, line: () => string): string {
  const cell = (): string => line().replaceAll('\n', ' ');
  const rows = Array.from(
    { length: random.below(4) },
    () => `\n| ${cell()} | ${random.pick(['', cell()])} |`
  );
  return `| ${cell()} | b |\n${random.pick(['| --- | :-: |', '|-|-', '---|---:'])}${rows.join('')}`;
}

function randomDefinitions(random: Random): string {
  const define = (): string => {
    const title = random.pick(['', '', ' "t"', "\n 'title'", ' (t', ' "t', '\n"t', ' junk']);
    return `[${random.pick(LABELS)}]: ${random.pick(DESTINATIONS)}${title}`;
  };
  return Array.from({ length: 1 + random.below(3) }, define).join('\n');
}

const prefixLines = (text: string, prefix: string): string => prefix + text.replaceAll('\n', `\n${prefix}`);
