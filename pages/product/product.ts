import { showTitleBar } from '#page/title-strip.ts';
import { startTurntables } from '#showcase/turntable.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
startTurntables();
