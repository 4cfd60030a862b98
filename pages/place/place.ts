import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { ipadHome } from '#windows/back/ipad-home.ts';
import { installWindows } from '#windows/install.ts';
import { startFullscreenToggle } from '#windows/other-pages/full-screen-toggle.ts';

const $ = pageFinder<PageIds['place']>();

installWindows();
showTitleBar();

// In a frame the page around closes and enlarges this one; a way back of its own, or to the office, would lead that page into the frame.
const isFramed = window !== window.top;
$('#ways').hidden = isFramed;
if (isFramed) document.querySelector('.place > [href="/office"]')?.remove();
startFullscreenToggle();
ipadHome();
