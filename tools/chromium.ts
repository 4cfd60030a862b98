import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { StartRefusal } from '../platform/server/base/start-refusal.ts';

/** The first has no window of its own, which takes less than half the work. */
const NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge'];
/** A Mac and Windows have theirs outside the PATH. */
const APPLICATIONS = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:/Program Files/Google/Chrome/Application/chrome.exe',
  'C:/Program Files (x86)/Microsoft/Edge/Application/msedge.exe',
];

function runnable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const candidates = [process.env.CHROMIUM ?? '', ...NAMES.flatMap((name) => folders.map((folder) => join(folder, name))), ...APPLICATIONS];
  return candidates.find((file) => file && runnable(file));
}

/** The browser that tests and photographs use: the one installed, else Debian's package. */
export function requireChromium(): string {
  const found = findChromium();
  if (found) return found;
  // Elsewhere nobody should be asked for a password in vain.
  if (runnable('/usr/bin/apt-get')) {
    console.log('Installing Chromium…');
    const install = "sh -c 'apt-get update -qq && (apt-get install -y -qq chromium-headless-shell || apt-get install -y -qq chromium)'";
    spawnSync(process.getuid?.() === 0 ? install : `sudo ${install}`, { shell: true, stdio: ['ignore', 'ignore', 'inherit'] });
  }
  const installed = findChromium();
  if (!installed) throw new StartRefusal('No Chromium was found. Install one, or name it in the setting CHROMIUM.');
  return installed;
}
