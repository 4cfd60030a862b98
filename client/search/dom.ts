import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';

export const $ = pageFinder<PageIds['search']>();
