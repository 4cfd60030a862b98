// Keeps him off whatever is read or pressed. What comes to lie under him is free at once; he is back where there is room once the page is
// still. He moves seldom: sent away twice in a row, he waits with his head in a corner until the person has left him alone for a while.
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { elementsUnderHim, readGround } from './ground.ts';
import { isHeld, keepLooking, listenTo, lookSoon, noteUse, unusedFor } from './looking.ts';
import { isAtRest } from './mode.ts';
import { parts } from './parts.ts';
import { walkTarget, wayOver } from './rules/motion.ts';
import {
  BARE_HEAD,
  besidePanel,
  coversAtSide,
  EDGE,
  FOOT,
  farthestRight,
  type Ground,
  hidesNothing,
  IN_CORNER,
  isFree,
  isFreeForHead,
  isFreeForWords,
  isNarrow,
  isWayFree,
  overPanel,
  type Place,
  panelShift,
  placeAtSide,
  placeForHead,
  placeToStand,
  startPlace,
  within,
} from './rules/standing.ts';
import { voice } from './voice/voice.ts';
import { arriveNow, moveTo, walk } from './walk.ts';

/** How he shows himself: whole, with his head and what switches him, with his head alone, only a little at the side, or not at all. */
interface Standing extends Place {
  look: 'whole' | 'head' | 'bare' | 'side' | 'unseen';
}

let current: Standing = { look: 'unseen', x: 0, bottom: 0 };
/** Where he stands whole, without the panel. */
let place: Place = current;
/** How high he was put, else the ground. */
let home = FOOT;
let headPlace: Place | undefined;
/** Somebody put him where he stands. */
let isPut = false;
/** He had to go, and hasn't come back yet. */
let isAway = true;
/** Where he comes back to if there is still room at the next look. */
let next: Standing | undefined;
/** Sent away again, he stays in a corner. */
let isShy = false;
let sentAwayAt = Number.NEGATIVE_INFINITY;
/** How far the panel stands from its corner, off a text that is written there. */
let shift = IN_CORNER;

const SHY_MS = 20_000;

const isPanelOpen = (): boolean => parts.character.matches('.is-panel-open');

function choose(ground: Ground): Standing {
  if (isPanelOpen()) {
    const over = overPanel(innerWidth - shift.aside);
    if (shift.up === 0 && isFree(over, ground)) return { look: 'whole', ...over };
    // On a phone the panel fills the width, and stands for him; but an open ear always has its sign.
    if (isNarrow(innerWidth) && !voice.active) return { ...current, look: 'unseen' };
  }
  const from = isPanelOpen() ? besidePanel(innerWidth - shift.aside, parts.panel.offsetWidth) : place;
  const free = isShy && !isPanelOpen() ? undefined : placeToStand(from, ground, home);
  if (free) return { look: 'whole', ...free };
  headPlace = placeForHead(headPlace, ground);
  if (headPlace) return { look: 'head', ...headPlace };
  const bare = placeForHead(undefined, ground, BARE_HEAD);
  return bare ? { look: 'bare', ...bare } : { look: 'side', ...placeAtSide(ground) };
}

function isRight({ look, ...at }: Standing, ground: Ground): boolean {
  if (look === 'whole') return isPut ? hidesNothing(at, ground) : isFree(at, ground);
  if (look === 'head') return isFreeForHead(at, ground);
  if (look === 'bare') return isFreeForHead(at, ground, BARE_HEAD);
  return look === 'side' ? !placeForHead(undefined, ground, BARE_HEAD) && !coversAtSide(at, ground) : choose(ground).look === look;
}

function show(to: Standing, ground: Ground): void {
  const from = current;
  const isSeen = !isAway && from.look !== 'unseen';
  current = to;
  isAway = false;
  next = undefined;
  if (to.look === 'whole' && !isPanelOpen()) place = { x: to.x, bottom: to.bottom };
  const { classList } = parts.character;
  if (isSeen && from.look === to.look && from.x === to.x && from.bottom === to.bottom) return;
  if (isSeen && from.look === 'whole' && to.look === 'whole' && isAtRest() && isWayFree(from, to, ground)) {
    walk(from, to);
    return;
  }
  // Else he would pass over the page: he is gone here, and comes out there.
  classList.add('has-no-room');
  classList.toggle('is-small', to.look !== 'whole' && to.look !== 'unseen');
  classList.toggle('is-bare', to.look === 'bare');
  classList.toggle('is-at-side', to.look === 'side');
  classList.remove('is-passed');
  arriveNow();
  moveTo(to);
  parts.character.getBoundingClientRect();
  classList.toggle('has-no-room', to.look === 'unseen');
}

function goAway(): void {
  isAway = true;
  isPut = false;
  parts.character.classList.add('is-passed');
}

/** So long after the last press, key or scroll he comes back. */
const STILL_MS = 500;

/** As long as the same elements reach under him, he reads the page only so often, */
const READ_MS = 1000;
/** and where many windows lie open, so seldom that it takes no more than this part of the time. */
const READ_SHARE = 0.02;
/** Away, he comes back soon: he only reads a page that nobody uses just then. */
const AWAY_SHARE = 0.2;
let readAt = 0;
let readTook = 0;
let under: Element[] = [];

function lookDown(): void {
  // While something is dragged, every frame belongs to it.
  if (isHeld()) return;
  if (isPanelOpen()) leaveWrittenText();
  const now = performance.now();
  if (isAway && unusedFor() < STILL_MS) return;
  const reached = isAway ? [] : elementsUnderHim();
  const isSame = reached.length === under.length && reached.every((element, index) => element === under[index]);
  const rest = isAway ? readTook / AWAY_SHARE : isSame ? Math.max(READ_MS, readTook / READ_SHARE) : 0;
  if (now - readAt < rest) return;
  const ground = readGround();
  readAt = now;
  readTook = performance.now() - now;
  for (const page of ground.pages) listenTo(page);
  if (isAway) {
    if (next && isRight(next, ground)) {
      show(next, ground);
      // Said while he was away, as what he tells at a page's start.
      if (parts.bubble.matches('.is-visible')) makeRoomForWords();
    } else next = choose(ground);
  } else if (isRight(current, ground)) {
    under = reached;
    if (parts.bubble.matches('.is-visible')) hideWordsOver(ground);
  } else {
    isShy ||= now - sentAwayAt < SHY_MS;
    sentAwayAt = now;
    goAway();
  }
}

export function startStanding(): void {
  place = startPlace(innerWidth);
  // Unseen until he knows where.
  parts.character.classList.add('has-no-room');
  keepLooking(lookDown, () => isAway);
  addEventListener('resize', () => {
    const highest = Math.max(EDGE, innerHeight - parts.character.offsetHeight);
    const inWindow = ({ x, bottom }: Place): Place => ({
      x: within(x, EDGE, farthestRight(innerWidth)),
      bottom: within(bottom, EDGE, highest),
    });
    place = inWindow(place);
    arriveNow();
    if (isPanelOpen()) placePanel();
    if (current.look === 'whole') {
      current = { ...current, ...inWindow(current) };
      moveTo(current);
    }
    // The bar that has room for his head moved with the window's edge.
    else if (!isAway) goAway();
    noteUse();
  });
  new ResizeObserver(lookSoon).observe(parts.panel);
}

/**
 * What a person reviews and sends beside him, such as a chat message, stays free. Asked when the panel opens, and when somebody goes on to
 * write in another text, so that it never moves by itself.
 */
export function placePanel(now = IN_CORNER): void {
  const { panel } = parts;
  // Unseen, it hides no text from the look.
  panel.style.visibility = 'hidden';
  shift = panelShift({ width: panel.offsetWidth, height: panel.offsetHeight }, readGround(), now);
  panel.style.visibility = '';
  panel.style.setProperty('--ixo-aside', `${shift.aside}px`);
  panel.style.setProperty('--ixo-up', `${shift.up}px`);
}

let writtenIn: HTMLElement | undefined;
function leaveWrittenText(): void {
  const field = fieldInUse();
  if (field === writtenIn) return;
  writtenIn = field;
  if (!field || parts.panel.contains(field)) return;
  const before = shift;
  placePanel(before);
  if (shift !== before) standWithPanel();
}

/** The panel opened or closed, and he with it. */
export function standWithPanel(): void {
  const ground = readGround();
  show(choose(ground), ground);
  hideWordsOver(ground);
  lookSoon();
}

/**
 * He says something. Where his words would lie on the page he goes to a place that has room for them; where there is none, a dot says that
 * they stand in his panel.
 */
export function makeRoomForWords(): void {
  if (isAway || current.look !== 'whole') return;
  const ground = readGround();
  const { bubble } = parts;
  const words = { width: bubble.offsetWidth, height: bubble.offsetHeight };
  const better = isPanelOpen() || isPut ? undefined : placeToStand(current, ground, home, words);
  if (better) show({ look: 'whole', ...better }, ground);
  hideWordsOver(ground);
}

function hideWordsOver(ground: Ground): void {
  const { bubble, character } = parts;
  const words = { width: bubble.offsetWidth, height: bubble.offsetHeight };
  character.classList.toggle('is-wordless', current.look === 'whole' && !isFreeForWords(current, ground, words));
}

/** Goes for a walk, mostly to something that the page marks as interesting, as far as the way there is free. */
export function wander(arrived = (): void => {}): void {
  if (document.hidden || isAway || current.look !== 'whole') {
    comeOut();
    arrived();
    return;
  }
  const marked = [...document.querySelectorAll<HTMLElement>('[data-ixo-interest]')].filter((found) => found.checkVisibility());
  const boxes = marked.map((found) => found.getBoundingClientRect()).filter(isInSight);
  const middles = boxes.map(({ left, width }) => left + width / 2);
  const from = current;
  current = { ...from, x: wayOver(from, walkTarget(innerWidth, middles), readGround()) };
  place = current;
  walk(from, current, arrived);
}

/** Out of his corner, once he was left alone. */
function comeOut(): void {
  if (document.hidden || isAway || unusedFor() < SHY_MS / 2) return;
  isShy = false;
  const ground = readGround();
  const out = choose(ground);
  if (out.look === 'whole') show(out, ground);
}

const isInSight = ({ left, right, top, bottom }: DOMRect): boolean =>
  right > left && bottom > top && bottom > 0 && top < innerHeight && right > 0 && left < innerWidth;

/** Somebody carries him; beside the open panel only sideways. */
export function carry({ x, bottom }: Place): void {
  current = {
    ...current,
    x: within(x, EDGE, farthestRight(innerWidth)),
    bottom: isPanelOpen() ? current.bottom : within(bottom, EDGE, Math.max(EDGE, innerHeight - parts.character.offsetHeight)),
  };
  moveTo(current);
}

/** Where he was put down he stays, unless he hides something there: then he takes the nearest free ground. */
export function putDown(): void {
  if (current.look !== 'whole') headPlace = current;
  else if (!isPanelOpen()) {
    place = current;
    home = current.bottom;
  }
  isPut = true;
  isShy = false;
  sentAwayAt = Number.NEGATIVE_INFINITY;
  lookSoon();
}
