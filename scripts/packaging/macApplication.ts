import { execFileSync } from 'node:child_process';
import { chmodSync, cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { PackageInfo } from '../../host/desktop/appFolder.ts';

/** Makes an application bundle of an application folder and packs it. */
export function makeMacApplication(folder: string, { version }: PackageInfo, file: string): void {
  const place = mkdtempSync(join(tmpdir(), 'halcyr-mac-'));
  const contents = join(place, 'Halcyr.app', 'Contents');
  try {
    mkdirSync(join(contents, 'MacOS'), { recursive: true });
    cpSync(folder, join(contents, 'Resources', 'app'), { recursive: true });
    const icon = join(contents, 'Resources', 'halcyr.icns');
    execFileSync('sips', ['-s', 'format', 'icns', join(folder, 'host/icon.png'), '--out', icon]);
    const launcher = join(contents, 'MacOS', 'halcyr');
    writeFileSync(launcher, '#!/bin/sh\nexec "$(dirname "$0")/../Resources/app/halcyr" "$@"\n');
    chmodSync(launcher, 0o755);
    const info = {
      CFBundleName: 'Halcyr',
      CFBundleIdentifier: 'app.halcyr',
      CFBundleVersion: version,
      CFBundleShortVersionString: version,
      CFBundlePackageType: 'APPL',
      CFBundleExecutable: 'halcyr',
      CFBundleIconFile: 'halcyr',
      NSHighResolutionCapable: true
    };
    writeFileSync(join(contents, 'Info.plist'), JSON.stringify(info));
    execFileSync('plutil', ['-convert', 'xml1', join(contents, 'Info.plist')]);
    rmSync(file, { force: true });
    execFileSync('ditto', ['-c', '-k', '--keepParent', join(place, 'Halcyr.app'), file]);
  } finally {
    rmSync(place, { recursive: true, force: true });
  }
}
