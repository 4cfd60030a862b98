import type { HttpBindings } from '@hono/node-server';
import type { Context, Hono } from 'hono';
import type { Database } from './data/database.ts';
import type { Person } from './people/sessions.ts';
import type { Settings } from './settings.ts';
import type { Site } from './site/site.ts';

/** What every route may use. */
export interface Platform {
  settings: Settings;
  database: Database;
  site: Site;
}

/** What a request brings along to its route. */
export interface AskedWith {
  Bindings: HttpBindings;
  /** Who asks. Routes under `/api/`, `/marketplace/api/` and `/admin/api/` are only reached by somebody. */
  Variables: { person: Person; device?: string };
}
export type App = Hono<AskedWith>;
export type Asked = Context<AskedWith>;

/** One subsystem's side of the server, in one file: its tables, its routes and its example data. */
export interface Subsystem {
  name: string;
  tables: readonly string[];
  routes(app: App, platform: Platform): void;
  /** Example data, added once to a data folder. */
  seed?(platform: Platform): void;
  /** What a busy member has after years, for `npm run seed -- --large`. */
  seedMuch?(platform: Platform): void;
}
