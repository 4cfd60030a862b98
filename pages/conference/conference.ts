import '#page/client-errors.ts';
import '#calls/load-tones.ts';
import { startCallPage } from '#calls/page/start.ts';
import { guardPresses } from '#windows/press-guard.ts';

guardPresses();

startCallPage();
// How guests look to themselves: nobody waits for it.
void import('#backgrounds/guest-appearance.ts').catch(() => {});
