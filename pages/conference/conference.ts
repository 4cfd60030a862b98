import '#page/client-errors.ts';
import '#calls/load-tones.ts';
import { startCallPage } from '#calls/page/start.ts';

startCallPage();
// How guests look to themselves: nobody waits for it.
void import('#backgrounds/guest-appearance.ts').catch(() => {});
