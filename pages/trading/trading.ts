import { startTrading } from '#exchange/trading/trading.ts';
import { showTitleBar } from '#page/title-strip.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
startTrading();
