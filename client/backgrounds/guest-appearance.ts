// What somebody without an account looks like to themselves: their picture, and what lies behind their chat. Both stay on the device.
import { whenThere } from '#page/files/second-try.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { letBackClose } from '#windows/back/back-steps.ts';
import './guest-appearance.css';
import { mountPicker } from './picker.ts';
import { pictureData } from './pictures.ts';
import { guestStore } from './stores.ts';

const FACE = 'chatixo.guest.avatar.v1';
const find = <Found extends HTMLElement = HTMLElement>(selector: string): Found | null => document.querySelector(selector);

const actions = find('.guest-home .guest-actions');
if ((actions && !find('#install-chat')) || find('#guestName')) mount();

function mount(): void {
  const shows = newest();
  const picker = mountPicker(guestStore(), ({ value }) => {
    const isShown = shows();
    const { style } = document.documentElement;
    whenThere(value, () => isShown() && style.setProperty('--guest-chat-art', `url(${JSON.stringify(value)})`));
  });
  let face = keptFace();
  let source: HTMLElement | null = null;

  const status = h('p', { role: 'status' });
  const picture = h('img', { alt: 'Your picture', width: 64, height: 64 });
  const file = h('input', { type: 'file', accept: 'image/*', hidden: true, onchange: () => void takeFile() });
  const button = (text: string, press: () => unknown): HTMLButtonElement =>
    h('button', { type: 'button', class: 'button', onclick: () => void press() }, text);
  const dialog = h(
    'dialog',
    { class: 'window guest-appearance', 'aria-label': 'Your picture', onclose: () => source?.focus({ preventScroll: true }) },
    h(
      'header',
      { class: 'bar' },
      h('h2', {}, 'Your picture'),
      h('span', { class: 'space' }),
      h('button', { type: 'button', class: 'icon-button', 'aria-label': 'Close profile', onclick: () => dialog.close() }, '×'),
    ),
    h(
      'div',
      { class: 'dialog-body' },
      picture,
      h(
        'div',
        { class: 'guest-appearance-ways' },
        button('Photo', () => file.click()),
        button('Initials', () => save('')),
        button('Backgrounds', () => {
          dialog.close();
          picker.open(source ?? undefined);
        }),
      ),
      file,
      status,
    ),
  );
  document.body.append(dialog);

  const marks: HTMLImageElement[] = [];
  function entry(returnPoint?: HTMLElement): HTMLButtonElement {
    const mark = h('img', { class: 'guest-face', alt: '', width: 26, height: 26 });
    marks.push(mark);
    return h(
      'button',
      {
        type: 'button',
        class: returnPoint ? '' : 'button',
        'aria-haspopup': 'dialog',
        onclick({ currentTarget }) {
          source = returnPoint ?? (currentTarget as HTMLElement);
          if (returnPoint && !find('#callMore')?.hidden) returnPoint.click();
          if (dialog.open) return;
          dialog.showModal();
          letBackClose(dialog, () => dialog.close());
        },
      },
      mark,
      icon('i-user-round'),
      h('span', {}, 'My appearance'),
    );
  }
  actions?.append(entry());
  find('#callMore')?.append(entry(find('#more') ?? undefined));
  show();
  void addCallSound();

  function show(): void {
    for (const image of [picture, ...marks]) {
      image.hidden = !face;
      if (face) image.src = face;
      else image.removeAttribute('src');
    }
  }

  function save(next: string): void {
    try {
      if (next) localStorage.setItem(FACE, next);
      else localStorage.removeItem(FACE);
    } catch {
      status.textContent = 'This picture could not be saved on this device.';
      return;
    }
    face = next;
    status.textContent = '';
    show();
  }

  async function takeFile(): Promise<void> {
    const [chosen] = file.files ?? [];
    file.value = '';
    if (!chosen) return;
    try {
      save(await pictureData(chosen, 192));
    } catch (failure) {
      status.textContent = (failure as Error).message;
    }
  }
}

function keptFace(): string {
  try {
    return localStorage.getItem(FACE) ?? '';
  } catch {
    return '';
  }
}

async function addCallSound(): Promise<void> {
  const anchor = actions ?? find('#chatForm');
  const tones = anchor && (await services.loadCallTones?.().catch(() => undefined));
  if (!tones) return;
  const footer = tones.createCallToneFooter();
  footer.id = 'ringtone';
  anchor.after(footer);
  if (actions && location.hash === '#ringtone') footer.scrollIntoView({ block: 'nearest' });
}
