// Where somebody reads in the conversation. Messages, pictures and panels come and go around that place; it moves by none of them.
import { $ } from '../dom.ts';

/** So near to its end, the conversation follows what comes in. */
const FOOT = 80;

interface Place {
  atFoot: boolean;
  /** How far it is from the reader's last line to the end. */
  below: number;
  /** The first message in sight, and how far its top is from the list's. */
  anchor?: HTMLElement;
  offset: number;
}

/** `spared` is how much less the messages moved up than the room below them shrank, to keep one of them in sight. */
let foot = { height: 0, below: 0, top: 0, spared: 0 };

const distanceBelow = (list: HTMLElement): number => list.scrollHeight - list.scrollTop - list.clientHeight;
const topIn = (list: HTMLElement, node: Element): number => node.getBoundingClientRect().top - list.getBoundingClientRect().top;

export function readingPlace(): Place {
  const list = $('#teamMessageList');
  // What opened or closed under the list a moment ago comes first, or its height would count as read.
  returnToFoot();
  const below = distanceBelow(list);
  const anchor = firstInSight(list);
  return { atFoot: below < FOOT, below, anchor, offset: anchor ? topIn(list, anchor) : 0 };
}

/** The rows follow each other downwards, so a few looks find it among thousands. */
function firstInSight(list: HTMLElement): HTMLElement | undefined {
  const rows = list.children;
  const edge = list.getBoundingClientRect().top + 1;
  let [from, to] = [0, rows.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (rows[middle]!.getBoundingClientRect().bottom > edge) to = middle;
    else from = middle + 1;
  }
  for (let row = rows[from]; row; row = row.nextElementSibling!) if (row.matches('article')) return row as HTMLElement;
  return undefined;
}

export function goToFoot(): void {
  const list = $('#teamMessageList');
  list.scrollTop = list.scrollHeight;
  rememberFoot();
  followLast(list);
}

/** So many messages fill a screen. */
const IN_SIGHT = 24;
let growing: ResizeObserver | undefined;

/** Whatever comes late in the newest messages, such as a business card or a font, the conversation still ends at its end. */
function followLast(list: HTMLElement): void {
  growing?.disconnect();
  growing = new ResizeObserver(() => {
    if (foot.height !== list.clientHeight || foot.spared > 0 || foot.below >= FOOT) return;
    const more = distanceBelow(list) - foot.below;
    // Whoever was taken further up in this very frame stays there: the list hears of that only in the next.
    if (more >= 1 && list.scrollTop >= foot.top) list.scrollTop += more;
    rememberFoot();
  });
  for (const row of [...list.children].slice(-IN_SIGHT)) growing.observe(row);
}

/** Brings the list back to where it was, whatever came in above or below. */
export function returnTo({ anchor, offset, atFoot }: Place): void {
  if (atFoot) {
    goToFoot();
    return;
  }
  const list = $('#teamMessageList');
  const now = anchor?.isConnected ? anchor : anchor && bubbleOf(anchor.dataset.messageId!);
  if (now) list.scrollTop += topIn(list, now) - offset;
  rememberFoot();
}

/** Keeps the end of the list where it is, while older messages come in at its start. */
export function returnAbove({ below }: Place): void {
  const list = $('#teamMessageList');
  list.scrollTop = list.scrollHeight - list.clientHeight - below;
  rememberFoot();
}

/** The bubble of a message; that of an album stands for all its pictures. */
export const bubbleOf = (id: string): HTMLElement | null =>
  $('#teamMessageList').querySelector(`[data-message-id="${CSS.escape(id)}"], [data-message-ids~="${CSS.escape(id)}"]`);

let waiting: (() => void)[] = [];

/** Makes a change to the height of what is shown, such as a picture whose size is known now. */
export function whileReading(change: () => void): void {
  waiting.push(change);
  if (waiting.length > 1) return;
  requestAnimationFrame(() => {
    const changes = waiting;
    waiting = [];
    const place = readingPlace();
    for (const make of changes) make();
    returnTo(place);
  });
}

function rememberFoot(spared = 0): void {
  const list = $('#teamMessageList');
  foot = { height: list.clientHeight, below: distanceBelow(list), top: list.scrollTop, spared };
}

/** Keeps the messages at the foot there, after something took or gave back room under the list. */
function returnToFoot(): void {
  const list = $('#teamMessageList');
  const { clientHeight: height } = list;
  if (height === foot.height) return;
  const spared = height > foot.height ? foot.spared : 0;
  if (height > 0 && foot.height > 0) list.scrollTop = list.scrollHeight - foot.below + spared - height;
  rememberFoot();
}

/** What opens or closes under the list, such as a phone's keyboard, covers no message at its foot. */
export function keepFoot(): void {
  const list = $('#teamMessageList');
  list.addEventListener('scroll', () => distanceBelow(list) !== foot.below && rememberFoot(), { passive: true });
  new ResizeObserver(returnToFoot).observe(list);
}

/** What has just opened for a message must not push that message out of sight. */
export function keepInSight(id: string): void {
  returnToFoot();
  const list = $('#teamMessageList');
  const bubble = bubbleOf(id);
  // One that is longer than the list is read somewhere within.
  const fits = !!bubble && bubble.offsetHeight < list.clientHeight;
  const spared = fits ? Math.max(0, 8 - topIn(list, bubble)) : 0;
  list.scrollTop -= spared;
  rememberFoot(foot.spared + spared);
}
