import { showTitleBar } from '#page/title-strip.ts';
import { openExhibition } from '#showcase/stage.ts';
import { startFullscreenToggle } from '#windows/full-screen-toggle.ts';
import { installWindows } from '#windows/install.ts';
import { ipadHome } from '#windows/ipad-home.ts';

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
