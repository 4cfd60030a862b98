import { startSharedTerminal } from '#bank/pos/shared-demo.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
startSharedTerminal(pageFinder<PageIds['pos-demo']>()('#terminal'));
