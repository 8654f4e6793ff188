/** `npm run package`: what people install, in `dist-package/`; `releases/` in it is the feed of updates as it stands. */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import type { PackageInfo } from '../host/desktop/appFolder.ts';
import { buildApplication } from './build.ts';
import { ownSettings, writeSettings } from './localSettings.ts';
import { collectApplication, writePackageInfo } from './packaging/applicationFolder.ts';
import { debianFileName, makeDebianPackage } from './packaging/debian.ts';
import { publicKeyOf, publish, readSigningKey } from './packaging/feed.ts';
import { makeMacApplication } from './packaging/macApplication.ts';
import { fetchNode } from './packaging/nodeRuntime.ts';
import { makeSingleFile } from './packaging/singleFile.ts';
import { hasCommand } from './setup.ts';

const root = resolve(import.meta.dirname, '..');
const output = join(root, 'dist-package');
const system = `${process.platform}-${process.arch}`;
const folder = join(output, `halcyr-${system}`);

const { HALCYR_SIGNING_KEY } = process.env;
const key = HALCYR_SIGNING_KEY ? readSigningKey(HALCYR_SIGNING_KEY) : null;
const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
const info: PackageInfo = { version, ...(key && { updateKey: publicKeyOf(key) }) };

// First, since it may fail.
const node = fetchNode(join(output, 'node'));
await buildApplication(ownSettings());
// `npm start` leaves its own settings there.
rmSync(join(root, 'dist/.env'), { force: true });
if (existsSync(join(root, '.env'))) writeSettings(join(root, 'dist'), ownSettings());
collectApplication(join(root, 'dist'), folder, info, node);

console.log('Packing (a minute or two) …');
const releases = join(output, 'releases');
const made = join(releases, version);
mkdirSync(made, { recursive: true });
const packed: string[] = [];
let installer: string | undefined;
const single = join(made, `halcyr-${system}.${process.platform === 'linux' ? 'run' : 'zip'}`);
if (process.platform === 'linux') {
  makeSingleFile(folder, info, single);
  if (hasCommand('dpkg-deb')) {
    installer = join(made, debianFileName(version));
    makeDebianPackage(folder, info, installer);
    packed.push(installer);
  } else console.log('No Debian package: that takes the program dpkg-deb.');
} else if (process.platform === 'darwin') makeMacApplication(folder, info, single);
else execFileSync('tar', ['-a', '-cf', single, '-C', output, `halcyr-${system}`]);
packed.unshift(single);
writePackageInfo(folder, info);

if (key) publish(releases, key, { version, file: single, installer });
console.log(`Packaged:
  ${[...packed, folder].map((path) => relative(root, path)).join('\n  ')}
${
  key
    ? 'Updates: dist-package/releases is the signed feed; put it on the web site that signs people in, as /releases.'
    : 'These never update themselves: HALCYR_SIGNING_KEY names no key to sign with.'
}`);
if (!ownSettings().HALCYR_AUTH_URL)
  console.log('Nobody can sign in to these yet: HALCYR_AUTH_URL in .env names no sign-in page.');
