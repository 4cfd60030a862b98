// Everything that must hold before a change lands: types, lint and format, the tests in Node and in the browser, the journeys.
// Arguments go on to the test runner: `npm test -- client/mail`.
import { spawn } from 'node:child_process';
import { StartRefusal } from '../platform/server/base/start-refusal.ts';
import { buildWhenChanged } from './build.ts';
import { requireChromium } from './chromium.ts';
import { describePages } from './describe-pages.ts';
import { buildServer } from './server-build.ts';

const WEB = '.build/test';

function step(name: string, command: string[]): Promise<boolean> {
  const started = performance.now();
  return new Promise((resolve) => {
    const output: Buffer[] = [];
    const child = spawn('node', command, {
      // The long one shows how far it is.
      stdio: name === 'tests' ? 'inherit' : 'pipe',
      env: {
        ...process.env,
        // The tests expect English dates, and Chromium saves no name with an umlaut on a machine without a language.
        LC_ALL: 'C.UTF-8',
        WEB_DIR: WEB,
        SERVER: `${WEB}/server.mjs`,
        ...(process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' }),
      },
    });
    for (const stream of [child.stdout, child.stderr]) stream?.on('data', (part: Buffer) => output.push(part));
    child.on('close', (code) => {
      console.log(`${code === 0 ? '✓' : '✗'} ${name} (${((performance.now() - started) / 1000).toFixed(1)} s)`);
      if (code !== 0) process.stdout.write(Buffer.concat(output));
      resolve(code === 0);
    });
  });
}

const colours = process.stdout.isTTY ? 'force' : 'off';
const types = (config: string) => step(`types, ${config}`, ['node_modules/typescript/bin/tsc', '-p', config]);

// The test runner stumbles over them and would wait for ever.
if (/['%]/.test(process.cwd())) throw new StartRefusal(`The tests can't run in ${process.cwd()}: its path has a "'" or a "%".`);
describePages();
requireChromium();
const checks = await Promise.all([
  types('tsconfig.json'),
  types('tsconfig.server.json'),
  types('tsconfig.tools.json'),
  step('lint and format', ['node_modules/@biomejs/biome/bin/biome', 'ci', '--error-on-warnings', `--colors=${colours}`]),
]);
await buildWhenChanged(WEB);
await buildServer(WEB);
const tests = await step('tests', ['node_modules/vitest/vitest.mjs', 'run', ...process.argv.slice(2)]);
const good = tests && checks.every(Boolean);
console.log(good ? 'All is well.' : 'Something above needs mending.');
process.exit(good ? 0 : 1);
