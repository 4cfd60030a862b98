import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { showTitleBar } from '#page/title-strip.ts';
import { installWindows } from '#windows/install.ts';

const $ = pageFinder<PageIds['place']>();

installWindows();
showTitleBar();

// In a frame the page around closes this one; a way back of its own would lead that page into the frame.
$('#back').hidden = window !== window.top;
