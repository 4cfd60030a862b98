import { openExhibition } from '#showcase/stage.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { ipadHome } from '#windows/back/ipad-home.ts';
import { installWindows } from '#windows/install.ts';
import { startFullscreenToggle } from '#windows/other-pages/full-screen-toggle.ts';

installWindows();
showTitleBar();
startFullscreenToggle();
// In a frame the page around closes this one.
document.getElementById('back')!.hidden = window !== window.top;
ipadHome();

const MOST_WAIT = 1000;
const stage = document.getElementById('zuntstarStage')!;
/** Building the car keeps the browser busy: its photograph is seen first. */
async function photographSeen(): Promise<void> {
  const photograph = stage.querySelector('img')!.decode();
  const wait = new Promise((resolve) => setTimeout(resolve, MOST_WAIT));
  await Promise.race([photograph.catch(() => {}), wait]);
  // A hidden page draws no frames, and needs none yet.
  await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
}
void photographSeen().then(() => openExhibition(stage));
