// What the page around every feature asks for.
import type { Subsystem } from './platform.ts';
import { signedIn } from './sessions.ts';

interface Report {
  message: string;
  where: string;
  page: string;
  at: string;
}
const KEPT_REPORTS = 100;

export const shell: Subsystem = {
  name: 'shell',
  tables: [],
  routes(app, platform) {
    const reports: Report[] = [];

    app.post('/api/client-errors', async (asked) => {
      const { message, where, page } = await asked.req.json<Record<string, unknown>>();
      reports.push({
        message: String(message).slice(0, 300),
        where: String(where).slice(0, 200),
        page: String(page).slice(0, 200),
        at: new Date().toISOString(),
      });
      if (reports.length > KEPT_REPORTS) reports.shift();
      return asked.json({});
    });
    app.get('/admin/api/client-errors', (asked) => asked.json({ reports }));

    app.get('/api/session-switch', (asked) => {
      const administrator = signedIn(asked, platform, 'admin');
      return asked.json({
        administration: administrator ? 'open' : 'sign-in',
        role: administrator ? 'ADMIN' : '',
        privateBox: !!signedIn(asked, platform, 'member'),
      });
    });
  },
};
