// He is carried, turned, and pressed. A press that strays is no click.
import { gesture } from '#ui/gesture.ts';
import { emptyBubble } from './bubble.ts';
import { body } from './mode.ts';
import { letterWasShown, waitingLetter } from './notices.ts';
import { closePanel, isPanelOpen, openPanelUnderPress } from './panel.ts';
import { parts } from './parts.ts';
import { scheduleNextWalk, wakeFromDormant, wakeFromSleep } from './rest.ts';
import type { Place } from './rules/standing.ts';
import { carry, putDown } from './standing.ts';
import { isListening, listenAtOnce } from './voice/listening.ts';
import { voice } from './voice/voice.ts';
import { cancelWalk, seenAt } from './walk.ts';

const SECOND_PRESS_MS = 300;

let goes: ReturnType<typeof setTimeout> | undefined;
let wasCarried = false;

/** In a window of its own, for somebody may be in the middle of a mail. After that he can be called as ever. */
function openLetter(id: string): void {
  letterWasShown();
  emptyBubble();
  const address = `/verify/${encodeURIComponent(id)}`;
  const look = { name: 'letter-to-sign', title: 'Letter to sign', width: 900, height: 850, separate: true };
  if (!window.zuntDesktopWindow?.(address, look) && !open(address, '_blank')) location.assign(address);
}

/** With his voice on he listens; else he is talked to by typing. */
function turnTo(): void {
  wakeFromSleep();
  if (!voice.active) openPanelUnderPress(SECOND_PRESS_MS);
  else if (!isListening()) listenAtOnce();
}

function turnAround(): void {
  clearTimeout(goes);
  const isTurned = parts.character.classList.toggle('is-turned');
  body.angle = isTurned ? Math.PI : 0;
  body.avatar?.orbit(body.angle);
}

export function startCarrying(): void {
  const { character, close, figure, micBadge, typeToggle } = parts;
  // Whoever puts him aside, turns on his ear, or has asked him something writes on where they were.
  for (const pressed of [figure, micBadge, typeToggle, close]) pressed.addEventListener('mousedown', (press) => press.preventDefault());
  let from: Place | undefined;
  gesture(figure, {
    slack: 5.99,
    start() {
      from = undefined;
      wasCarried = false;
      return true;
    },
    move({ x, y }) {
      if (!from) {
        from = seenAt();
        cancelWalk();
        character.classList.add('is-dragging');
      }
      carry({ x: from.x + x, bottom: from.bottom - y });
    },
    end() {
      if (!from) return;
      wasCarried = true;
      character.classList.remove('is-dragging');
      putDown();
      scheduleNextWalk();
    },
  });

  let opened = false;
  figure.addEventListener('click', ({ detail }) => {
    if (wasCarried) {
      wasCarried = false;
      return;
    }
    if (wakeFromDormant()) return;
    clearTimeout(goes);
    const letter = waitingLetter();
    if (letter) goes = setTimeout(() => openLetter(letter), SECOND_PRESS_MS);
    else {
      if (detail < 2) opened = !isPanelOpen();
      turnTo();
    }
  });
  figure.addEventListener('dblclick', (press) => {
    press.preventDefault();
    // The first of the two presses opened it.
    if (opened) closePanel();
    turnAround();
  });
  figure.addEventListener('keydown', (press) => {
    const isPress = ['Enter', ' '].includes(press.key);
    if (!isPress && press.key.toLowerCase() !== 't') return;
    press.preventDefault();
    if (!isPress) return turnAround();
    const letter = waitingLetter();
    if (letter) openLetter(letter);
    else turnTo();
  });
}
