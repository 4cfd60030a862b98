import '#page/client-errors.ts';
import '#calls/load-tones.ts';
import { startCallPage } from '#calls/page/start.ts';
import { installBackSteps } from '#windows/back-steps.ts';
import { guardPresses } from '#windows/press-guard.ts';
import { tellOfCuts } from '#windows/say-at-field.ts';

guardPresses();
tellOfCuts();
installBackSteps();

startCallPage();
// How guests look to themselves: nobody waits for it.
void import('#backgrounds/guest-appearance.ts').catch(() => {});
