import { showTitleBar } from '#page/title-strip.ts';
import { openExhibition } from '#showcase/stage.ts';
import { startFullscreenToggle } from '#windows/full-screen-toggle.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
startFullscreenToggle();
// In a frame the page around closes this one.
document.getElementById('back')!.hidden = window !== window.top;
openExhibition(document.getElementById('zuntstarStage')!);
