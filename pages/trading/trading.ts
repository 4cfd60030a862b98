import { startTrading } from '#exchange/trading/trading.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
startTrading();
