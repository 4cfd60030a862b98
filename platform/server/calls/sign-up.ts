// Guests of a call can ask for a space of their own. A form counts only with a fresh stamp, which programs that fill forms do not have.
import { randomBytes } from 'node:crypto';
import { forGuests } from '../base/people/access.ts';
import type { App } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, text, textUpTo } from '../base/requests/fields.ts';

const VALID_MS = 3600_000;
const MOST_STAMPS = 10_000;
/** Until when each stamp can be used. */
const stamps = new Map<string, number>();

export function signUpRoutes(app: App): void {
  app.get('/api/watchdog/stamp', forGuests, (asked) => {
    for (const [stamp, until] of stamps) {
      if (until > Date.now() && stamps.size < MOST_STAMPS) break;
      stamps.delete(stamp);
    }
    const stamp = randomBytes(18).toString('base64url');
    stamps.set(stamp, Date.now() + VALID_MS);
    asked.header('Cache-Control', 'no-store');
    return asked.json({ stamp });
  });

  app.post('/api/register', forGuests, async (asked) => {
    const { watchdog, website, email } = await readFields(asked, { watchdog: text, website: text, email: textUpTo(320) });
    const until = stamps.get(watchdog) ?? 0;
    stamps.delete(watchdog);
    // A field that nobody sees was filled: no person did that, and no program needs to know.
    if (website) return asked.json({});
    if (until < Date.now()) refuse(400, 'This form has expired. Please try again.');
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email.trim())) refuse(400, 'Enter your email address.');
    refuse(503, 'This server sends no mail to the outside, so it cannot invite you yet.');
  });
}
