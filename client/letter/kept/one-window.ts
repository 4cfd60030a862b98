// A letter stands open in one window at a time. Whoever opens one says so, and the window that had it before answers: the newer one goes on
// with another letter.

import { newId } from '#page/rules/new-id.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { $ } from '../dom.ts';
import { beginLetterPages } from '../mailbox.ts';
import { letterOwner } from '../owner.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { setLetterActionStatus } from '../status.ts';
import { resetLetterHistory } from '../writing/history.ts';
import { beginLetter, restoreLetterDraftIfPresent } from './drafts.ts';
import { isLetterKept, letterPlace } from './kept-letters.ts';

/** Names this window to the others. */
const here = newId();
let since = 0;
/** Letters that other windows turned out to show. */
const shownElsewhere = new Set<string>();

const tell = (): void => tellOtherWindows('letter-open', { profile: letterOwner(), place: letterPlace(), since, window: here });

/** The person opened the letter that the pages show. */
export function claimLetter(): void {
  shownElsewhere.clear();
  since = Date.now();
  tell();
}

/** A page that was left can still hear the one that took its place. */
let isLeft = false;
addEventListener('pagehide', () => {
  isLeft = true;
});
addEventListener('pageshow', () => {
  isLeft = false;
});

hearOtherWindows('letter-open', (other) => {
  if (isLeft || !$('#letterCreatorDialog').open || other.profile !== letterOwner() || other.place !== letterPlace()) return;
  if (since < other.since || (since === other.since && here < other.window)) tell();
  // Who has begun to write goes on, and gets a place of their own when that is kept.
  else if (isLetterKept()) leaveToOther();
});

function leaveToOther(): void {
  const name = $('#letterDocumentName').value;
  shownElsewhere.add(letterPlace());
  beginLetterPages();
  if (restoreLetterDraftIfPresent(shownElsewhere)) {
    updateLetterFooterMeta();
    resetLetterHistory();
    since = Date.now();
    tell();
  } else beginLetter();
  setLetterActionStatus(`“${name}” is open in another window.`);
}
