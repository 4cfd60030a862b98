// The Backgrounds dialog. It also keeps the background itself: whatever it accepts is painted, the next day's card when its time comes.
import { h } from '#ui/h.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { bringPicturesAgain } from '#windows/lost/lost-pictures.ts';
import { cloudView } from './cloud-view.ts';
import { hideQuestion } from './hide-card.ts';
import { cardTile, control, followPointer, resetLight } from './picker-parts.ts';
import { PICKER_STYLE } from './picker-style.ts';
import { pictureData } from './pictures.ts';
import { currentCard, day, type WallpaperChange, type WallpaperView, wallpaperView } from './rules/background-model.ts';
import { cardOf, cards } from './rules/cards.ts';
import { pageNonce, wallpaperMotion } from './scenes.ts';
import { GUEST_RECORD, type WallpaperStore } from './stores.ts';

export interface Picker {
  /** `source` has the focus again when the dialog closes. */
  open(source?: HTMLElement): void;
  /** Call it whenever the store may belong to somebody else by now. */
  refreshOwner(): void;
  /** Takes away the dialog and what moves over the background, which stays as it was painted last. */
  end(): void;
}

const isWinter = (key: string): boolean => key.startsWith('city-winter-');
const galleryCards = [...cards.filter(({ key }) => isWinter(key)), ...cards.filter(({ key }) => !isWinter(key))];

const ASK_AGAIN = 60_000;

export function mountPicker(store: WallpaperStore, paint: (view: WallpaperView) => void): Picker {
  const living = new AbortController();
  const { signal } = living;
  const moveScene = wallpaperMotion();
  let followed: string | undefined;
  let view: WallpaperView;
  /** Only the answer to the newest request counts. */
  let request = 0;
  let isChanging = false;
  let timer = 0;
  let isOverdue = false;
  let focusAfter: HTMLElement | null = null;
  let drawnKeys = '';
  let chooserOwner: string | undefined;
  const galleryStep = stepWhileOpen(() => dialog.close());

  const status = h('p', { class: 'status', role: 'status' });
  const say = (words: string): void => {
    status.textContent = words;
  };

  const question = hideQuestion(async (card, owner) => {
    if (!dialog.open || store.owner() !== owner) return;
    if ((await change({ hideCard: card.key })) && dialog.open && !fieldInUse()) restore.focus({ preventScroll: true });
  });
  const cloud = cloudView({
    store,
    say,
    choose: (photo, isHere) => takePicture(photo, isHere),
    leave() {
      showGallery();
      say('');
      cloudSource.focus();
    },
  });

  const chooser = (accept?: string): HTMLInputElement =>
    h('input', { type: 'file', accept, hidden: true, onchange: ({ currentTarget }) => void takeFile(currentTarget as HTMLInputElement) });
  const [photoFile, anyFile] = [chooser('image/*'), chooser()];
  const choose = (file: HTMLInputElement) => () => {
    chooserOwner = followed;
    file.click();
  };
  const cloudSource = control({
    kind: 'is-source',
    text: 'ZUNT Cloud',
    icon: 'i-cloud',
    press() {
      gallery.hidden = true;
      sources.hidden = true;
      cloud.open();
    },
  });
  const sources = h(
    'div',
    { class: 'sources' },
    control({ kind: 'is-source', text: 'Photos', icon: 'i-image', press: choose(photoFile) }),
    control({ kind: 'is-source', text: 'Device', icon: 'i-smartphone', press: choose(anyFile) }),
    cloudSource,
  );
  const close = control({ kind: 'is-close', text: '', label: 'Close backgrounds', press: () => dialog.close() });

  const state = h('strong');
  const set = (text: string, label: string, wanted: WallpaperChange, kind = ''): HTMLButtonElement =>
    control({ kind: `is-text ${kind}`, text, label, press: () => change(wanted) });
  const go = set('Go', 'Start daily rotation', { key: 'rotate' });
  const stop = set('Stop', 'Stop on this background', { key: 'pause' });
  const ownPhoto = set('My photo', 'My photo', { key: 'photo' });
  const restore = set('Restore hidden cards', 'Restore hidden cards', { restoreCards: true }, 'is-restore');
  const list = h('ul', { class: 'cards' });
  const gallery = h('section', { 'aria-label': 'Cards' }, h('div', { class: 'bar' }, state, go, stop, ownPhoto, restore), list);

  const dialog = h(
    'dialog',
    { class: 'backgrounds', 'aria-label': 'Backgrounds' },
    h('header', {}, h('div', { class: 'title' }, h('h2', {}, 'Backgrounds'), close), sources),
    gallery,
    cloud.element,
    status,
    photoFile,
    anyFile,
  );
  for (const type of ['pointermove', 'pointerdown'] as const) dialog.addEventListener(type, followPointer, { passive: true });
  for (const type of ['pointerout', 'pointercancel'] as const) dialog.addEventListener(type, resetLight);
  dialog.addEventListener('close', () => {
    galleryStep(false);
    question.forget();
    cloud.drop();
    focusAfter?.focus({ preventScroll: true });
  });
  const host = h('div', { class: 'chatixo-backgrounds' });
  const root = host.attachShadow({ mode: 'open' });
  bringPicturesAgain(root);
  root.append(h('style', { nonce: pageNonce() }, PICKER_STYLE), dialog, question.dialog);
  document.body.append(host);

  function showGallery(): void {
    cloud.drop();
    cloud.element.hidden = true;
    gallery.hidden = false;
    sources.hidden = false;
  }

  function draw(): void {
    const visible = galleryCards.filter(({ key }) => !view.hiddenCards.includes(key));
    const keys = visible.map(({ key }) => key).join();
    if (keys !== drawnKeys) {
      const focused = root.activeElement?.getAttribute('aria-label');
      drawnKeys = keys;
      list.replaceChildren(
        ...visible.map((card) =>
          cardTile(card, {
            choose: () => change({ key: card.key }),
            hide: () => dialog.open && !question.dialog.open && !isChanging && question.ask(card, store.owner()),
          }),
        ),
      );
      for (const hide of list.querySelectorAll<HTMLButtonElement>('.is-hide')) hide.disabled = visible.length === 1;
      if (focused && dialog.open) {
        const same = [...dialog.querySelectorAll('button')].find((button) => button.getAttribute('aria-label') === focused);
        (same ?? close).focus({ preventScroll: true });
      }
    }
    for (const tile of list.querySelectorAll<HTMLElement>('.card'))
      tile.setAttribute('aria-pressed', String(tile.dataset.key === view.key));
    state.textContent = view.rotating ? 'Daily rotation' : 'Fixed background';
    go.hidden = view.rotating;
    stop.hidden = !view.rotating;
    ownPhoto.hidden = !view.ownPhoto;
    ownPhoto.setAttribute('aria-pressed', String(view.key === 'photo'));
    restore.hidden = view.hiddenCards.length === 0;
  }

  /** The one way onto the screen. */
  function accept(next: WallpaperView): void {
    view = next;
    paint(view);
    moveScene(cardOf(view.key)?.effect);
    draw();
    clearTimeout(timer);
    const left = (view.nextAt ?? 0) - Date.now();
    // The clocks of device and server may disagree: then the answer holds until there is another one.
    isOverdue = view.rotating && left <= 0;
    if (view.rotating) timer = isOverdue ? window.setTimeout(load, ASK_AGAIN) : window.setTimeout(showNextDay, Math.min(day, left + 15));
  }

  /** The cached or shown choice, as of now. */
  const asOfNow = (known: WallpaperView): WallpaperView => {
    const { hiddenCards, since, first } = known;
    return known.rotating ? { ...known, ...currentCard(followed || 'guest', { hiddenCards, since, first }) } : known;
  };

  function showNextDay(): void {
    if (!view.rotating) return;
    accept(asOfNow(view));
    void load();
  }

  async function load(): Promise<void> {
    const owner = store.owner();
    if (!owner || isChanging) return;
    request += 1;
    const mine = request;
    try {
      const next = await store.load();
      if (mine !== request || store.owner() !== owner || !next?.key) return;
      accept(next);
      say('');
    } catch {
      if (dialog.open && mine === request) say('Your saved choice could not be refreshed.');
    }
  }

  let last: Promise<unknown> = Promise.resolve();
  /** Answers whether it was done. A press while another one is on its way does nothing. */
  function change(wanted: WallpaperChange): Promise<boolean> {
    if (!store.owner() || isChanging) return Promise.resolve(false);
    const done = carryOut(wanted);
    last = done;
    return done;
  }
  /** A picture that somebody has looked for waits for its turn. */
  const takePicture = (photo: string, isHere: () => boolean): Promise<boolean> => last.then(() => (isHere() ? change({ photo }) : false));

  async function carryOut(wanted: WallpaperChange): Promise<boolean> {
    const owner = store.owner();
    request += 1;
    const mine = request;
    isChanging = true;
    say('');
    try {
      const next = await store.save(wanted);
      if (mine !== request || store.owner() !== owner) return false;
      accept(next);
      return true;
    } catch (failure) {
      if (mine === request) say((failure as Error).message);
      return false;
    } finally {
      if (mine === request) isChanging = false;
    }
  }

  async function takeFile(field: HTMLInputElement): Promise<void> {
    const [file] = field.files ?? [];
    const owner = chooserOwner ?? followed;
    // So that the same file can be chosen again.
    field.value = '';
    const isHere = (): boolean => dialog.open && store.owner() === owner;
    if (!file || !isHere()) return;
    try {
      const photo = await pictureData(file);
      if (isHere()) await takePicture(photo, isHere);
    } catch (failure) {
      if (isHere()) say((failure as Error).message);
    }
  }

  function refreshOwner(): void {
    const owner = store.owner();
    if (owner === followed) return;
    question.forget();
    if (dialog.open && followed !== undefined) dialog.close();
    followed = owner;
    request += 1;
    isChanging = false;
    cloud.empty();
    showGallery();
    const cached = owner ? store.cached?.(owner) : null;
    accept(cached?.key ? asOfNow(cached) : wallpaperView(owner || 'guest', {}));
    void load();
  }

  function resume(): void {
    refreshOwner();
    if (view.rotating && !isOverdue && (view.nextAt ?? 0) <= Date.now()) showNextDay();
    else void load();
  }
  const rest = (): void => {
    dialog.toggleAttribute('data-paused', document.hidden);
    document.documentElement.classList.toggle('chatixo-scenes-paused', document.hidden);
  };
  const seenAgain = (): void => {
    rest();
    if (!document.hidden) resume();
  };
  document.addEventListener('visibilitychange', seenAgain, { signal });
  addEventListener('pageshow', ({ persisted }) => persisted && resume(), { signal });
  addEventListener('online', resume, { signal });
  addEventListener('storage', ({ key }) => (key === GUEST_RECORD || key === null) && resume(), { signal });
  store.heard?.(resume, signal);
  rest();
  refreshOwner();

  return {
    refreshOwner,
    end() {
      living.abort();
      // No answer that is still on its way counts.
      request += 1;
      clearTimeout(timer);
      if (dialog.open) dialog.close();
      moveScene();
      host.remove();
    },
    open(source) {
      refreshOwner();
      focusAfter = source ?? (document.activeElement as HTMLElement | null);
      showGallery();
      say('');
      draw();
      if (!dialog.open) {
        dialog.showModal();
        galleryStep(true);
      }
      dialog.scrollTop = 0;
      close.focus({ preventScroll: true });
      void load();
    },
  };
}
