import { watchHands } from '#windows/keyboard/writing-on.ts';
import '#page/asking/client-errors.ts';
import '#calls/load-tones.ts';
import { leaveForAnother } from '#calls/page/leave.ts';
import { startCallPage } from '#calls/page/start.ts';
import { tellOfCuts } from '#ui/say-at-field.ts';
import { installBackSteps } from '#windows/back/back-entries.ts';
import { guardPresses } from '#windows/keyboard/press-guard.ts';
import { bringPicturesAgain } from '#windows/lost/lost-pictures.ts';

guardPresses();
tellOfCuts();
installBackSteps();
bringPicturesAgain(window);
watchHands();

startCallPage();
// How guests look to themselves: nobody waits for it.
void import('#backgrounds/guest-appearance.ts').catch(() => {});
// Members are called here, too: on a phone no other page of theirs is in sight.
if (document.querySelector('main')!.dataset.profile && window === window.top)
  void import('#messenger/office-calls/ring-on-page.ts').then(({ ringOnPage }) => ringOnPage(leaveForAnother)).catch(() => {});
