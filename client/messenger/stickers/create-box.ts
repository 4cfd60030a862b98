// The box over the grid in which a sticker begins: of a photo, as an avatar, in space, or painted from words.
import { setLoading } from '#page/drawing/set-loading.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from '../dom.ts';
import { state } from '../state.ts';
import { paintSticker } from './own-stickers.ts';

const MOST_WORDS = 300;

const step = stepWhileOpen(() => showStickerCreate(false));

export function showStickerCreate(open: boolean): void {
  const box = $('#chatStickerCreate');
  if (!open && box.hidden) return;
  step(open);
  const hadFocus = box.contains(document.activeElement);
  box.hidden = !open;
  box.replaceChildren(
    ...(open
      ? [
          h(
            'header',
            {},
            h('h3', {}, 'Create sticker'),
            h(
              'button',
              { class: 'icon-button', type: 'button', title: 'Close', 'aria-label': 'Close', onclick: () => showStickerCreate(false) },
              icon('i-x'),
            ),
          ),
          h(
            'div',
            { class: 'sticker-ways' },
            way('picture', 'i-image', 'From a photo'),
            way('avatar', 'i-circle-user-round', 'Avatar of me'),
            state.make3d && way('3d', 'i-box', '3D'),
          ),
          ...(state.makeAi ? [paintForm()] : []),
        ]
      : []),
  );
  if (open) box.querySelector<HTMLElement>('.sticker-ways > button')!.focus();
  else if (hadFocus) $('#chatStickerGrid').querySelector<HTMLElement>('.sticker-create')?.focus();
}

function way(make: NonNullable<typeof state.stickerMake>, symbol: IconName, label: string): HTMLElement {
  const press = (): void => {
    state.stickerMake = make;
    showStickerCreate(false);
    $('#chatStickerFile').click();
  };
  return h('button', { type: 'button', onclick: press }, icon(symbol), label);
}

function paintForm(): HTMLElement {
  const words = h('input', {
    class: 'input',
    maxlength: MOST_WORDS,
    placeholder: 'Z.U.N.T paints: a happy dog with sunglasses',
    'aria-label': 'What Z.U.N.T paints for the sticker',
    autocomplete: 'off',
  });
  const paint = h('button', { class: 'button primary', type: 'submit' }, 'Paint');
  const form = h('form', { class: 'sticker-paint' }, words, paint);
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    if (!words.value.trim() || paint.disabled) return;
    setLoading(paint, true);
    const painted = words.value;
    const isPainted = await paintSticker(painted);
    setLoading(paint, false);
    // The box may be closed by now, or another one be open.
    if (isPainted && form.isConnected && words.value === painted) showStickerCreate(false);
  });
  return form;
}
