// The server without a network, for tests of its routes: a fresh data folder, and visitors who keep their cookies.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { createApp } from './app.ts';
import type { App, Platform } from './base/platform.ts';
import { readSettings } from './base/settings.ts';
import type { Site } from './base/site/site.ts';
import { openPlatform } from './start.ts';

export const ORIGIN = 'http://localhost:8080';
export const PASSWORD = 'lantern harbour 7';

export interface Answer {
  status: number;
  headers: Headers;
  // biome-ignore lint/suspicious/noExplicitAny: tests say what they expect of an answer where they look at it
  body: any;
}
export interface Visitor {
  cookies: Map<string, string>;
  get(path: string, headers?: Record<string, string>): Promise<Answer>;
  /** Sends a record as JSON, and a text or bytes as they are. */
  post(path: string, body?: unknown, headers?: Record<string, string>, method?: string): Promise<Answer>;
  signIn(email: string, password?: string): Promise<Answer>;
}

const SITE: Site = {
  markup: async (page) => `<title>{{title}}</title><!-- page ${page} --><!-- drawn here -->`,
  fixed: async (_, kind) => `/assets/window.${kind}`,
  file: async () => undefined,
};

interface TestPlatform {
  platform: Platform;
  app: App;
  visitor(): Visitor;
  /** A visitor who has signed in. */
  signedIn(email: string, password?: string): Promise<Visitor>;
}

/** `environment` holds other settings than usual. */
export function testPlatform(environment: Record<string, string> = {}): TestPlatform {
  const folder = mkdtempSync(join(tmpdir(), 'zunt-'));
  const settings = readSettings({ DATA_DIR: folder, DEMO_PASSWORD: PASSWORD, EXAMPLE_TRADERS: 'no', ...environment });
  const platform = openPlatform(settings, SITE);
  const app = createApp(platform);
  afterAll(() => {
    platform.database.close();
    rmSync(folder, { recursive: true, force: true });
  });

  function visitor(): Visitor {
    const cookies = new Map<string, string>();
    async function ask(path: string, options: RequestInit): Promise<Answer> {
      const headers = new Headers({ Origin: ORIGIN, Host: new URL(ORIGIN).host, 'Content-Type': 'application/json' });
      headers.set('Cookie', [...cookies].map(([name, value]) => `${name}=${value}`).join('; '));
      new Headers(options.headers).forEach((value, name) => void headers.set(name, value));
      const answer = await app.request(`http://${headers.get('Host')}${path}`, { ...options, headers });
      for (const cookie of answer.headers.getSetCookie()) {
        const [, name, value] = /^([^=]+)=([^;]*)/.exec(cookie)!;
        if (value) cookies.set(name!, value);
        else cookies.delete(name!);
      }
      const text = await answer.text();
      return {
        status: answer.status,
        headers: answer.headers,
        body: text && answer.headers.get('Content-Type')?.includes('json') ? JSON.parse(text) : text,
      };
    }
    const post: Visitor['post'] = (path, body = {}, headers = {}, method = 'POST') =>
      ask(path, { method, body: typeof body === 'string' || body instanceof Blob ? body : JSON.stringify(body), headers });
    return {
      cookies,
      post,
      get: (path, headers = {}) => ask(path, { headers }),
      signIn: (email, password = PASSWORD) => post('/auth/sign-in', { email, password }),
    };
  }
  async function signedIn(email: string, password?: string): Promise<Visitor> {
    const signingIn = visitor();
    const { status } = await signingIn.signIn(email, password);
    if (status !== 200) throw new Error(`${email} could not sign in: ${status}`);
    return signingIn;
  }
  return { platform, app, visitor, signedIn };
}
