import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync
} from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import type { Plugin } from 'vite';

const root = resolve(import.meta.dirname, '../..');

type Part = 'screens' | 'host';
const listOf = (part: Part) => join(root, 'dist', `${part}.packages`);

const PACKAGE = /^.*(?<=^|[\\/])node_modules[\\/](?:@[^\\/]+[\\/])?[^\\/]+(?=[\\/])/;

/**
 * What no bundler names: the app server's frame holds some already, styles are written anew, and a font is copied.
 */
const UNNAMED = [
  '@sveltejs/adapter-node',
  'sirv',
  'totalist',
  'mrmime',
  '@polka/url',
  'tailwindcss',
  '@expo-google-fonts/noto-sans-arabic'
];

/** Writes down from which packages the modules of a bundle come. */
export function notePackages(part: Part, modules: string[]): void {
  const folders = new Set(modules.flatMap((module) => PACKAGE.exec(module.replace('\0', ''))?.[0] ?? []));
  mkdirSync(dirname(listOf(part)), { recursive: true });
  appendFileSync(listOf(part), [...folders].map((folder) => `${resolve(root, folder)}\n`).join(''));
}

/** Before a part is built anew. */
export const forgetPackages = (part: Part): void => rmSync(listOf(part), { force: true });

export const noteScreens = (): Plugin => ({
  name: 'note-packages',
  apply: 'build',
  generateBundle(_options, bundle) {
    const files = Object.values(bundle);
    notePackages(
      'screens',
      files.flatMap((file) => (file.type === 'chunk' ? file.moduleIds : file.originalFileNames))
    );
  }
});

const isLicence = (name: string) => /^(licen[cs]e|notice|copying)/i.test(name);

/** The licence and notice files of a package, or what it says of itself where it has none. */
function licenceOf(folder: string, { license, author }: Record<string, unknown>): string {
  const files = readdirSync(folder, { withFileTypes: true }).filter(({ name }) => isLicence(name));
  const texts = files.flatMap((file) => {
    const path = join(folder, file.name);
    const paths = file.isDirectory() ? readdirSync(path).map((name) => join(path, name)) : [path];
    return paths.map((path) => readFileSync(path, 'utf8').trim());
  });
  const maker = typeof author === 'string' ? author : (author as { name?: string } | undefined)?.name;
  return texts.join('\n\n') || `${license}${maker ? `, by ${maker}` : ''}`;
}

/**
 * Writes the licences of all that is in the built application, of the `copied` packages and of Node.js into one file.
 */
export function writeLicences(file: string, copied: Iterable<string>, nodeLicence: string): void {
  const noted = (['screens', 'host'] as const).flatMap((part) =>
    readFileSync(listOf(part), 'utf8').trim().split('\n')
  );
  const unnamed = UNNAMED.map((name) => join(root, 'node_modules', name));
  /** Many share one text. */
  const packages = new Map<string, Set<string>>();
  for (const folder of new Set([...noted, ...unnamed, ...copied])) {
    if (!existsSync(join(folder, 'package.json'))) continue;
    const info = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
    const text = licenceOf(folder, info);
    packages.set(text, (packages.get(text) ?? new Set()).add(`${info.name} ${info.version}`));
  }
  packages.set(readFileSync(nodeLicence, 'utf8').trim(), new Set(['Node.js']));
  const line = '-'.repeat(80);
  const parts = [...packages].map(([text, names]) => `${[...names].sort().join(', ')}\n\n${text}\n`);
  writeFileSync(
    file,
    `Halcyr contains the following software.\n\n${line}\n${parts.sort().join(`\n${line}\n`)}`
  );
}
