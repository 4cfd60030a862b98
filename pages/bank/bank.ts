import { startBank } from '#bank/bank.ts';
import { followSignOut } from '#identity/session-news.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

const $ = pageFinder<PageIds['bank']>();

installWindows();
showTitleBar();
followSignOut();
startBank($('#bank'));
