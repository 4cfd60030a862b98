// The sheet in which a business card is made of two pictures, seen as it turns, and sent.
import type { CardMakerServices } from '#chat-ixo/services.ts';
import { fetchFile } from '#page/asking/fetch-file.ts';
import { busy } from '#page/sending/busy.ts';
import { gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { cardFaces, cardSide, drawTurn, sizeOf } from './draw.ts';
import { frameHeight, restingAngle } from './rules/turn.ts';
import { sendCardPicture } from './send.ts';
import './card-maker.css';

const DEGREES = 0.6;
const TAP = 6;
const SIDES = ['Front', 'Back'] as const;
type Side = (typeof SIDES)[number];

let sheet: HTMLElement | undefined;
let open = (): void => {};

/** Built at the first opening; what was chosen stays until it is sent. */
export function openCardMaker(given: CardMakerServices): HTMLElement {
  sheet ??= build(given);
  open();
  return sheet;
}

function build({ state, api, toast, reload, pickCloud }: CardMakerServices): HTMLElement {
  const chosen: Partial<Record<Side, HTMLImageElement>> = {};
  const looks = {} as Record<Side, HTMLButtonElement>;
  const preview = h('canvas', { class: 'chat-card-turn', role: 'img', 'aria-label': 'The card as it will be sent', hidden: true });
  const hint = h('p', { class: 'quiet' }, "Choose a picture of the card's front and one of its back.");
  const send = h(
    'button',
    { class: 'button primary', type: 'button', 'aria-label': 'Send', disabled: true, onclick: () => void sendCard() },
    'Send',
  );
  const close = h('button', { class: 'icon-button', type: 'button', title: 'Close', 'aria-label': 'Close', onclick: hide }, icon('i-x'));
  const maker = h(
    'section',
    { id: 'chatCardMaker', class: 'chat-card-maker', role: 'dialog', 'aria-label': 'Business card', popover: 'manual' },
    h('header', {}, h('h2', {}, 'Business card'), close),
    h('div', { class: 'chat-card-choices' }, SIDES.map(choiceOf)),
    preview,
    hint,
    h('div', { class: 'actions' }, send),
  );
  let isSending = false;

  function choiceOf(side: Side): HTMLElement {
    const file = h('input', { type: 'file', accept: 'image/*', hidden: true });
    const choose = (): void => file.click();
    file.addEventListener('change', () => {
      const [picture] = file.files ?? [];
      file.value = '';
      if (picture) void take(side, picture);
    });
    looks[side] = h('button', { class: 'chat-card-look', type: 'button', 'aria-label': side, onclick: choose }, side);
    return h(
      'div',
      {},
      looks[side],
      h('button', { class: 'button', type: 'button', 'aria-label': `${side} from this device`, onclick: choose }, 'This device'),
      h(
        'button',
        {
          class: 'button',
          type: 'button',
          'aria-label': `${side} from DOROVarez`,
          onclick: () => void pickCloud((address) => void take(side, address)),
        },
        'DOROVarez',
      ),
      file,
    );
  }

  const takes = { Front: newest(), Back: newest() };
  async function take(side: Side, source: File | string): Promise<void> {
    const isWanted = takes[side]();
    const picture = new Image();
    let address = '';
    try {
      const file = typeof source === 'string' ? new Blob([await fetchFile(source)]) : source;
      address = URL.createObjectURL(file);
      picture.src = address;
      await picture.decode();
      if (!isWanted()) return;
      chosen[side] = picture;
      looks[side].replaceChildren(cardSide(picture, sizeOf(picture)));
      layOut();
    } catch {
      if (isWanted()) toast('This picture could not be read. Choose a JPEG or PNG.', 'error');
    } finally {
      URL.revokeObjectURL(address);
    }
  }

  let frame = 0;
  let angle = 0;
  let draw = (): void => {};
  const isWhole = (): boolean => !!chosen.Front && !!chosen.Back;

  function layOut(): void {
    cancelAnimationFrame(frame);
    const { Front: front, Back: back = front } = chosen;
    send.disabled = isSending || !isWhole();
    preview.hidden = !front;
    preview.classList.toggle('is-turning', isWhole());
    hint.hidden = isWhole();
    angle = 0;
    draw = () => {};
    if (!front) return;
    const size = sizeOf(front);
    const sides = { front: cardSide(front, size), back: cardSide(back!, size) };
    Object.assign(preview, { width: size.width, height: frameHeight(size.height, size.width) });
    const pen = preview.getContext('2d')!;
    draw = () => drawTurn(pen, { ...sides, ...size, angle });
    draw();
  }

  function settle(target: number): void {
    angle = Math.abs(target - angle) < 0.5 ? target : angle + (target - angle) / 5;
    draw();
    if (angle !== target) frame = requestAnimationFrame(() => settle(target));
  }
  /** Those who asked for rest see the other side at once. */
  function turnTo(target: number): void {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) angle = target;
    settle(target);
  }

  let from = 0;
  let farthest = 0;
  gesture(preview, {
    start() {
      if (!isWhole()) return false;
      cancelAnimationFrame(frame);
      from = angle;
      farthest = 0;
      return true;
    },
    move({ x, y }) {
      farthest = Math.max(farthest, Math.hypot(x, y));
      angle = from + x * DEGREES;
      draw();
    },
    end: (_, isTaken) => turnTo(restingAngle(angle, farthest < TAP && !isTaken)),
  });

  async function sendCard(): Promise<void> {
    const { profile, messageTarget: target, messageSealed: sealed } = state;
    const { Front: front, Back: back } = chosen;
    if (!target || !front || !back || isSending) return;
    const opening = forgetStep;
    isSending = true;
    send.disabled = true;
    send.textContent = 'Sending…';
    try {
      await busy(() => sendCardPicture(api, { profile, target, sealed }, cardFaces(front, back)));
      // What was chosen for another card meanwhile stays.
      const sent = { Front: front, Back: back };
      for (const side of SIDES.filter((one) => chosen[one] === sent[one])) {
        delete chosen[side];
        looks[side].replaceChildren(side);
      }
      // It may have been opened anew for the next one.
      if (!chosen.Front && !chosen.Back && forgetStep === opening) {
        hide();
        goOnAt(() => document.querySelector<HTMLElement>('#teamMessageBody'));
      }
      void reload();
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
    isSending = false;
    send.textContent = 'Send';
    layOut();
  }

  let forgetStep: (() => void) | undefined;
  function hide(): void {
    cancelAnimationFrame(frame);
    forgetStep?.();
    forgetStep = undefined;
    if (maker.matches(':popover-open')) maker.hidePopover();
  }
  open = () => {
    if (!maker.matches(':popover-open')) maker.showPopover();
    forgetStep ??= letBackUndo(hide);
    layOut();
    (writesOn() ?? looks.Front).focus();
  };
  maker.addEventListener('keydown', (event) => {
    // The file store lies above, and closes first.
    if (event.key !== 'Escape' || document.querySelector('[popover="auto"]:popover-open')) return;
    event.preventDefault();
    event.stopPropagation();
    hide();
  });
  document.body.append(maker);
  return maker;
}
