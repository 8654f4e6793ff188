import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

type Colour = [red: number, green: number, blue: number, alpha: number];

const css = readFileSync(new URL('./app.css', import.meta.url), 'utf8');
const [lightCss, darkCss] = css.split('\n.dark {');
const light = colours(lightCss);
const themes = { light, dark: { ...light, ...colours(darkCss.slice(0, darkCss.indexOf('\n}'))) } };

const SURFACES = ['background', 'bar', 'panel', 'muted'];
const FILLS = ['accent', 'success', 'warning', 'destructive'];
const INKS = ['foreground', 'muted-foreground', ...FILLS];

function colours(text: string): Record<string, Colour> {
  const declarations = text.matchAll(/--color-([\w-]+): (?:#(\w{6})|rgb\((\d+) (\d+) (\d+) \/ ([\d.]+)\))/g);
  return Object.fromEntries(
    Array.from(declarations, ([, name, hex, ...parts]) => [
      name,
      (hex ? [...hex.match(/../g)!.map((pair) => parseInt(pair, 16)), 1] : parts.map(Number)) as Colour
    ])
  );
}

const over = (top: Colour, below: Colour): Colour =>
  [0, 1, 2].map((i) => top[i] * top[3] + below[i] * (1 - top[3])).concat(1) as Colour;

function luminance(colour: Colour) {
  const [red, green, blue] = colour.map((value) => {
    const share = value / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(a: Colour, b: Colour) {
  const [dark, bright] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (bright + 0.05) / (dark + 0.05);
}

test.each(Object.entries(themes))('every text is readable on every surface in the %s theme', (_, theme) => {
  const pairs: [string, Colour, Colour][] = SURFACES.flatMap((surface) => [
    ...INKS.map((ink): [string, Colour, Colour] => [`${ink} on ${surface}`, theme[ink], theme[surface]]),
    ...INKS.map((ink): [string, Colour, Colour] => [
      `${ink} on ${surface} under the pointer`,
      theme[ink],
      over(theme.hover, theme[surface])
    ])
  ]);
  for (const fill of FILLS) {
    const tint = over([...theme[fill].slice(0, 3), 0.15] as unknown as Colour, theme.background);
    pairs.push([`${fill} as fill`, theme[`${fill}-foreground`], theme[fill]]);
    pairs.push([`${fill} on its tint`, theme[fill], tint]);
  }
  expect(pairs.filter(([, ink, surface]) => !(contrast(ink, surface) >= 4.5)).map(([name]) => name)).toEqual(
    []
  );
});
