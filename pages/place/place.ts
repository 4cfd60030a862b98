import { pageFinder } from '../../client/page/find.ts';
import type { PageIds } from '../../client/page/page-ids.ts';

const $ = pageFinder<PageIds['place']>();

// In a frame the page around closes this one; a way back of its own would lead that page into the frame.
$('#back').hidden = window !== window.top;
