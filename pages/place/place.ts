import { pageFinder } from '../../client/page/find.ts';
import type { PageIds } from '../../client/page/page-ids.ts';
import { showTitleBar } from '../../client/page/title-strip.ts';
import { installWindows } from '../../client/windows/install.ts';

const $ = pageFinder<PageIds['place']>();

installWindows();
showTitleBar();

// In a frame the page around closes this one; a way back of its own would lead that page into the frame.
$('#back').hidden = window !== window.top;
