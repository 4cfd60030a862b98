// Runs one of the project's tools: `node tools/run.mjs start`. Installs the packages first where they are missing or old,
// so that a fresh clone needs nothing but Node.js.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const [major, minor] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19) || major === 21 || (major === 22 && minor < 2)) {
  console.error(`ZUNT needs Node.js 20.19, 22.2 or later; this is ${process.versions.node}.`);
  process.exit(1);
}
// `import.meta.dirname` is not known to the older ones.
const root = join(import.meta.dirname, '..');
// The tools that build it take these signs for a part of an address or of a pattern.
if (/[#?*]/.test(root)) {
  console.error(`ZUNT can't be built in ${root}: rename the folder so that its path has no "#", "?" or "*".`);
  process.exit(1);
}

// Whoever ends npm by its number ends npm and its shell alone: without this the system would run on, unseen.
const shell = process.ppid;
if (process.env.npm_lifecycle_event) setInterval(() => process.ppid !== shell && process.kill(process.pid), 500).unref();

const wanted = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');
const mark = join(root, 'node_modules', '.installed-lock');
const isInstalled = () => existsSync(mark) && readFileSync(mark, 'utf8') === wanted;

/** Two commands may begin side by side in a fresh clone: one installs, the other waits for it. */
const lock = join(root, '.build', 'installing');
while (!isInstalled()) {
  const mine = `${lock}-${process.pid}`;
  mkdirSync(join(root, '.build'), { recursive: true });
  writeFileSync(mine, String(process.pid));
  try {
    // A link appears whole, with the number of the process that holds it.
    linkSync(mine, lock);
  } catch ({ code }) {
    // Some disks have no links, such as most memory sticks: there nobody is waited for.
    if (code === 'EEXIST') {
      if (!isRunning(Number(readIfThere(lock)))) rmSync(lock, { force: true });
      await new Promise((resolve) => setTimeout(resolve, 300));
      continue;
    }
  } finally {
    rmSync(mine);
  }
  console.log('Installing packages…');
  // Windows finds npm by its shell alone. The tests' packages come also where the machine is set to leave them out.
  const { status } = spawnSync('npm ci --include=dev --no-audit --no-fund --loglevel=error', { cwd: root, stdio: 'inherit', shell: true });
  if (status === 0) writeFileSync(mark, wanted);
  rmSync(lock, { force: true });
  if (status !== 0) process.exit(status ?? 1);
}

function readIfThere(path) {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}

/** In a container the next start has the number of the last. */
function isRunning(pid) {
  try {
    return pid > 0 && pid !== process.pid && process.kill(pid, 0);
  } catch {
    return false;
  }
}

process.chdir(root);
const [, , tool] = process.argv;
process.argv.splice(2, 1);
const { register } = await import('tsx/esm/api');
register();
// What is written down from the markup is there before anything that imports it, also in a fresh clone.
const { describePages } = await import('./describe-pages.ts');
describePages();
const { sayRefusal } = await import('../platform/server/base/start-refusal.ts');
await sayRefusal(() => import(`./${tool}.ts`));
