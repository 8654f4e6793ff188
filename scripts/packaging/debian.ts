import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { SYSTEM_ENTRY, type PackageInfo } from '../../host/desktop/appFolder.ts';
import { writePackageInfo } from './applicationFolder.ts';

const ARCHITECTURES: Partial<Record<NodeJS.Architecture, string>> = { x64: 'amd64', arm64: 'arm64' };

const OTHER_BROWSERS = 'google-chrome-stable | microsoft-edge-stable | brave-browser';

const DEPENDS = [
  'libc6',
  'libstdc++6',
  `chromium | ${OTHER_BROWSERS}`,
  // Without it Chromium doesn't start in containers.
  `chromium-sandbox | ${OTHER_BROWSERS}`,
  'zenity | kdialog',
  'xdg-utils',
  // Makes the system know our addresses.
  'desktop-file-utils'
];

const DESKTOP_ENTRY = `[Desktop Entry]
Type=Application
Name=Halcyr
Comment=Chat with your data
Exec=/usr/bin/halcyr %U
Icon=halcyr
Terminal=false
Categories=Development;Utility;
MimeType=x-scheme-handler/halcyr;
StartupWMClass=Halcyr
`;

const architecture = () => ARCHITECTURES[process.arch] ?? process.arch;

export const debianFileName = (version: string) => `halcyr_${version}_${architecture()}.deb`;

/** Makes a Debian package of an application folder. */
export function makeDebianPackage(folder: string, info: PackageInfo, file: string): void {
  const tree = mkdtempSync(join(tmpdir(), 'halcyr-debian-'));
  const place = (path: string, content: string) => {
    mkdirSync(dirname(join(tree, path)), { recursive: true });
    writeFileSync(join(tree, path), content);
  };
  try {
    const application = join(tree, 'usr/lib/halcyr');
    cpSync(folder, application, { recursive: true });
    writePackageInfo(application, { ...info, installedAs: 'debian' });
    mkdirSync(join(tree, 'usr/bin'));
    symlinkSync('../lib/halcyr/halcyr', join(tree, 'usr/bin/halcyr'));
    mkdirSync(join(tree, 'usr/share/doc/halcyr'), { recursive: true });
    symlinkSync('../../../lib/halcyr/LICENSES.txt', join(tree, 'usr/share/doc/halcyr/copyright'));
    place(`usr/share/applications/${SYSTEM_ENTRY}`, DESKTOP_ENTRY);
    const icon = 'usr/share/icons/hicolor/256x256/apps/halcyr.png';
    mkdirSync(dirname(join(tree, icon)), { recursive: true });
    cpSync(join(folder, 'host/icon.png'), join(tree, icon));

    const [kilobytes] = execFileSync('du', ['-sk', tree], { encoding: 'utf8' }).split('\t');
    place(
      'DEBIAN/control',
      `Package: halcyr
Version: ${info.version.replace('-', '~')}
Architecture: ${architecture()}
Maintainer: Halcyr <support@halcyr.example>
Installed-Size: ${kilobytes}
Depends: ${DEPENDS.join(', ')}
Section: database
Priority: optional
Description: Ask an AI agent questions about your own databases
 The agent works out the query, your computer runs it on the database, and the
 answer arrives as text and tables.
`
    );
    execFileSync('chmod', ['-R', 'u+rwX,go=rX', tree]);
    mkdirSync(dirname(file), { recursive: true });
    execFileSync('dpkg-deb', ['--root-owner-group', '-Zxz', '--build', tree, file], { stdio: 'ignore' });
  } finally {
    rmSync(tree, { recursive: true, force: true });
  }
}
