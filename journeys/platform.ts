// A running system of one's own for each test file: a free port, fresh data, and people in browsers.
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Locator,
  type Page,
  type Response,
} from 'playwright';
import { afterAll, afterEach, beforeEach } from 'vitest';
import { requireChromium } from '../tools/chromium.ts';

export const PASSWORD = 'lantern harbour 7';

/** What a test waits for may take its time on a busy machine. */
const PATIENCE_MS = 60_000;

/** For `visit`: a phone in somebody's hand. */
export const PHONE = {
  viewport: { width: 390, height: 844 },
  screen: { width: 390, height: 844 },
  isMobile: true,
  hasTouch: true,
  userAgent: 'Mozilla/5.0 (Linux; Android 15) AppleWebKit/537.36 Chrome/140.0 Mobile Safari/537.36',
} satisfies BrowserContextOptions;

/** What somebody does who comes back to a window: it asks at once what is new, which it else does every few seconds. */
export async function comeBackTo(page: { evaluate(work: () => void): Promise<unknown> }): Promise<void> {
  await page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
}

/** What comes after this long has come, whatever the browser says. */
const HEARD_MS = 3000;
const atMost = (work: Promise<unknown>): Promise<unknown> =>
  Promise.race([work.catch(() => {}), new Promise((resolve) => setTimeout(resolve, HEARD_MS).unref())]);

/** Until an answer is there whole. Chromium has never called one finished that had come. */
export const wholeAnswer = async (answer: Promise<Response>): Promise<unknown> => atMost((await answer).finished());

/** The next frame that somebody sees. A page that a press has left or closed shows none. */
const shown = (page: Page): Promise<unknown> =>
  atMost(page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))));

const PRESSES = ['click', 'dblclick', 'tap', 'check', 'uncheck', 'press'] as const;
type Press = (...how: unknown[]) => Promise<void>;

/** Chromium may say that a press is done before its page has heard it: by the page's next frame it has, so each press ends with that. */
function hearPresses(page: Page): void {
  const waiting = (press: Press, pageOf: (pressed: unknown) => Page): Press =>
    async function (this: unknown, ...how) {
      await press.apply(this, how);
      await shown(pageOf(this));
    };
  const locators = Object.getPrototypeOf(page.locator('html')) as Record<string, Press> & { hearsPresses?: boolean };
  if (!locators.hearsPresses)
    for (const name of PRESSES) locators[name] = waiting(locators[name]!, (pressed) => (pressed as Locator).page());
  Object.defineProperty(locators, 'hearsPresses', { value: true });
  for (const device of [page, page.keyboard, page.mouse, page.touchscreen] as unknown as Record<string, Press>[])
    for (const name of PRESSES) if (device[name]) device[name] = waiting(device[name], () => page);
}

export interface RunningPlatform {
  address: string;
  dataFolder: string;
  /** All that the server has printed since its start. */
  said(): string;
  /** A person with a browser of their own, signed in when an address is given. */
  visit(email?: string, options?: BrowserContextOptions & { canDoublePress?: boolean }): Promise<Page>;
  /** Plays trouble on the next requests of a path, or of all that begin with `/path/*`: refused, delayed, taken twice, or done and left unanswered. */
  next(trouble: {
    path: string;
    method?: string;
    count?: number;
    status?: number;
    body?: unknown;
    delay?: number;
    drop?: boolean;
    twice?: boolean;
  }): Promise<void>;
  /** Asks one of the routes under `/demo/`, which play what comes from outside. */
  demo(path: string, body: unknown): Promise<unknown>;
  /** Kills the server as a power cut would and starts it again on the same port and data, once `whileDown` is through. */
  restart(whileDown?: () => Promise<unknown>): Promise<void>;
  stop(): Promise<void>;
}

interface Served {
  server: ChildProcess;
  port: number;
  said(): string;
}
async function serve(port: number, dataFolder: string, settings: Record<string, string>): Promise<Served> {
  const program = process.env.SERVER ? [process.env.SERVER] : ['--import', 'tsx', 'platform/server/main.ts'];
  const server = spawn('node', program, {
    env: {
      ...process.env,
      PORT: String(port),
      DATA_DIR: dataFolder,
      DEMO_PASSWORD: PASSWORD,
      HTTPS_PORT: '',
      EXAMPLE_TRADERS: 'no',
      ...settings,
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  return new Promise((resolve, reject) => {
    let said = '';
    server.stdout.on('data', (part: Buffer) => {
      said += part;
      const ready = /ready at http:\/\/localhost:(\d+)/.exec(said);
      if (ready) resolve({ server, port: Number(ready[1]), said: () => said });
    });
    server.on('exit', (code) => reject(new Error(`The server ended with ${code}: ${said}`)));
  });
}

/** A camera for calls: five small pictures a second. The browser's own made-up camera keeps two processors busy in each call. */
function smallCamera(folder: string): string[] {
  const [width, height] = [160, 120];
  const pictures = [60, 120, 180].flatMap((light) => [
    'FRAME\n',
    Buffer.alloc(width * height, light),
    Buffer.alloc((width * height) / 2, 128),
  ]);
  const film = join(folder, 'camera.y4m');
  writeFileSync(
    film,
    Buffer.concat([`YUV4MPEG2 W${width} H${height} F5:1 Ip A1:1 C420jpeg\n`, ...pictures].map((part) => Buffer.from(part as string))),
  );
  return ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${film}`, '--use-fake-ui-for-media-stream'];
}

/**
 * Starts a system for this test file; it ends with the file. With `camera`, people have a made-up camera, microphone and screen.
 * `settings` are environment variables.
 */
export async function startPlatform({ camera = false, settings = {} as Record<string, string> } = {}): Promise<RunningPlatform> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'zunt-'));
  let { server, port, said } = await serve(0, dataFolder, settings);
  const address = `http://localhost:${port}`;
  let browser: Browser | undefined;
  /** Of the test that runs: an open page costs all others time. Those of a whole file stay. */
  let visits: BrowserContext[] | undefined;
  beforeEach(() => {
    visits = [];
  });
  afterEach(async () => {
    // In an ordinary Chromium a page that is just on its way may not close. It ends with the browser.
    await atMost(Promise.all((visits ?? []).map((context) => context.close())));
    visits = undefined;
  });

  const end = (signal: NodeJS.Signals): Promise<void> =>
    new Promise((resolve) => {
      server.removeAllListeners('exit');
      server.once('exit', () => resolve());
      server.kill(signal);
    });
  const platform: RunningPlatform = {
    address,
    dataFolder,
    said: () => said(),
    async visit(email, { canDoublePress = false, ...options } = {}) {
      // Chromium itself crashes now and then. The next try has a new one.
      if (!browser?.isConnected())
        browser = await chromium.launch({ executablePath: requireChromium(), args: camera ? smallCamera(dataFolder) : [] });
      const context = await browser.newContext({
        baseURL: address,
        viewport: { width: 1440, height: 900 },
        locale: 'en-GB',
        reducedMotion: 'reduce',
        ...options,
      });
      visits?.push(context);
      context.on('page', hearPresses);
      context.setDefaultTimeout(PATIENCE_MS);
      // A test decides within a millisecond, where the page takes a person's second press for the first one's double.
      if (!canDoublePress) await context.addInitScript('window.zuntPressGuard = true');
      if (email) {
        const answer = await context.request.post('/auth/sign-in', { data: { email, password: PASSWORD }, headers: { Origin: address } });
        if (!answer.ok()) throw new Error(`${email} could not sign in: ${answer.status()}`);
      }
      return context.newPage();
    },
    next: async (trouble) => void (await platform.demo('next', trouble)),
    async demo(path, body) {
      const headers = { 'Content-Type': 'application/json', Origin: address };
      const answer = await fetch(`${address}/demo/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
      if (!answer.ok) throw new Error(`/demo/${path} answered ${answer.status}: ${await answer.text()}`);
      return answer.json();
    },
    async restart(whileDown) {
      await end('SIGKILL');
      await whileDown?.();
      ({ server, said } = await serve(port, dataFolder, settings));
    },
    async stop() {
      await browser?.close();
      await end('SIGKILL');
      rmSync(dataFolder, { recursive: true, force: true });
    },
  };
  afterAll(() => platform.stop());
  return platform;
}
