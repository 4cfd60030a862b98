import { followSignOut } from '#identity/session-news.ts';
import { pageFinder } from '#page/find.ts';
import { formatDate } from '#page/format.ts';
import type { PageIds } from '#page/page-ids.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
followSignOut();
const sentAt = pageFinder<PageIds['sealed-message']>()('#sentAt');
sentAt.textContent = formatDate(sentAt.dateTime, true);
