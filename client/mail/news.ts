// An open list shows by itself what comes: while it is in sight it asks now and then, and at once when somebody returns to it.

import { askServer } from '#page/asking/ask-server.ts';
import { formatDate } from '#page/drawing/format.ts';
import { dayHere } from '#page/rules/local-format.ts';
import { $ } from './dom.ts';
import { renderMessages } from './list.ts';
import { hasNews, showNews } from './load.ts';
import { readMailboxesAgain } from './mailbox-choice.ts';
import type { MailChangesAnswer } from './rules/records.ts';
import { state } from './state.ts';

const EVERY_MS = 30_000;
/** A return is told by several events. */
const ONE_RETURN_MS = 1000;

const isInSight = (): boolean => !document.hidden && $('#messageList').checkVisibility();

let drawnOn = dayHere();
/** The hour of a mail becomes its day when the day is over, and another one after a flight. */
function followDay(): void {
  const today = dayHere();
  if (drawnOn === today) return;
  drawnOn = today;
  renderMessages();
  for (const time of $('#messageReader').querySelectorAll<HTMLTimeElement>('time[datetime]:not([datetime=""])'))
    time.textContent = formatDate(time.dateTime, time.id === 'messageTime');
}

let isAsking = false;
async function look(): Promise<void> {
  if (isAsking || !isInSight()) return;
  followDay();
  isAsking = true;
  const { changes = {} } = await askServer<MailChangesAnswer>('/api/mail/changes').catch((): MailChangesAnswer => ({}));
  await showChanges(changes);
  isAsking = false;
}

async function showChanges(changes: Readonly<Record<string, number>>): Promise<void> {
  // Somebody may have given this person another mailbox, or taken one away.
  const ids = Object.keys(changes);
  if (ids.length === 0) return;
  const known = state.mailboxes.map(({ id }) => id);
  if (ids.toSorted().join() !== known.toSorted().join()) await readMailboxesAgain();
  if (hasNews(changes)) await showNews();
}

/** Called once. */
export function followNews(): void {
  let asked = performance.now();
  const lookAgain = (): void => {
    if (performance.now() - asked < ONE_RETURN_MS) return;
    asked = performance.now();
    void look();
  };
  setInterval(lookAgain, EVERY_MS);
  document.addEventListener('visibilitychange', lookAgain);
  addEventListener('focus', lookAgain);
  // The view comes into sight, or its window on the desk.
  new IntersectionObserver(lookAgain).observe($('#messageList'));
}
