// The sticker side of the sheet: one's own stickers with their tools, business cards, and the ready-made packs.
import { services } from '#page/services.ts';
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { openChannel } from '#windows/channel.ts';
import { $ } from '../dom.ts';
import type { MemberSticker, StickerPack } from '../rules/stickers.ts';
import { state } from '../state.ts';
import { drawCardChoices } from './card-choices.ts';
import { addInternetSticker } from './own-stickers.ts';
import { sendSticker } from './send-sticker.ts';
import { stickerImage } from './sticker-image.ts';

interface Tab {
  id: string;
  name: string;
  face(): Node | string;
}

const stickerTabs = (): Tab[] => [
  { id: 'mine', name: 'Tools', face: () => icon('i-clock') },
  { id: 'cards', name: 'Business cards', face: () => icon('i-contact') },
  ...(state.stickerPacks ?? []).map(({ id, name, stickers: [first] }) => ({
    id,
    name,
    face: () => (first ? stickerImage(first.image, '') : name.slice(0, 2)),
  })),
];

/** What the sheet itself does at the press of something in a tab. */
export const sheetTools = { edit: (_: boolean): void => {}, create: (_: boolean): void => {} };

let reachTabs: (() => void) | undefined;

export function renderStickerPack(wanted = state.stickerPack): void {
  const tabs = stickerTabs();
  const chosen = tabs.find(({ id }) => id === wanted) ?? tabs[0]!;
  state.stickerPack = chosen.id;
  const isMine = chosen.id === 'mine';
  $('#chatGiphyMark').hidden = true;
  $('#chatGifMoods').hidden = true;
  $('#chatStickerGrid').className = `sticker-grid${chosen.id === 'cards' ? ' is-cards' : ''}`;
  const row = $('#chatStickerPacks');
  row.hidden = state.stickerEditing;
  row.replaceChildren(
    ...tabs.map(({ id, name, face }) => {
      const press = (): void => {
        sheetTools.edit(false);
        renderStickerPack(id);
        row.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus();
      };
      return h(
        'button',
        { type: 'button', title: name, 'aria-label': name, 'aria-pressed': String(id === chosen.id), onclick: press },
        face(),
      );
    }),
  );
  reachTabs ??= arrowControls(row, 'button');
  reachTabs();
  // They keep their room, so that the switch between them stays in the middle.
  $('#chatStickerEdit').classList.toggle('is-away', !isMine);
  $('#chatStickerFind').classList.toggle('is-away', !isMine);
  $('#chatStickerSearch').hidden = !isMine || !state.stickerFinding;
  $('#chatStickerQuery').placeholder = 'Load stickers';
  if (isMine) renderOwnStickers();
  else if (chosen.id === 'cards') {
    const before = JSON.stringify(state.businessCards);
    const isKnown = state.businessCards.length > 0;
    if (isKnown) renderCardChoices();
    else sayOfCards('Loading your business cards…');
    void services.mail?.loadBusinessCards().then(
      () => (!isKnown || JSON.stringify(state.businessCards) !== before) && showCardsThatCame(),
      () => isKnown || sayOfCards('Your business cards could not be loaded.'),
    );
  } else drawPack(state.stickerPacks!.find(({ id }) => id === chosen.id)!);
  $('#chatStickerGrid').scrollTop = 0;
}

const renderCardChoices = (): void => drawCardChoices($('#chatStickerGrid'));

const isShowingCards = (): boolean => state.stickerKind === 'sticker' && state.stickerPack === 'cards';

// One was made or changed in its own window.
openChannel('zunt-business-cards').hear(() => isShowingCards() && renderStickerPack());

function showCardsThatCame(): void {
  if (isShowingCards()) renderCardChoices();
}

function sayOfCards(words: string): void {
  if (isShowingCards()) $('#chatStickerGrid').replaceChildren(h('p', { class: 'quiet' }, words));
}

function drawPack({ stickers }: StickerPack): void {
  $('#chatStickerGrid').replaceChildren(
    ...stickers.map((sticker) =>
      h(
        'button',
        { class: 'sticker-choice', type: 'button', title: sticker.label, onclick: () => void sendSticker(sticker) },
        stickerImage(sticker.image, sticker.label),
      ),
    ),
  );
}

export const isShowingOwn = (): boolean =>
  !$('#chatStickerPanel').hidden && state.stickerKind === 'sticker' && state.stickerPack === 'mine';

export function renderOwnStickers(): void {
  const { stickerEditing, stickerChosen, ownStickers, stickerResults } = state;
  const create = h(
    'button',
    { class: 'sticker-choice sticker-create', type: 'button', onclick: () => sheetTools.create(true) },
    icon('i-plus'),
    'Create sticker',
  );
  const grid = $('#chatStickerGrid');
  const focused = grid.contains(document.activeElement) ? (document.activeElement as HTMLElement).dataset.sticker : undefined;
  grid.replaceChildren(...(stickerEditing ? [] : [create, ...stickersFound()]), ...ownStickers.map(ownSticker));
  if (focused) grid.querySelector<HTMLElement>(`[data-sticker="${CSS.escape(focused)}"]`)?.focus();
  $('#chatGiphyMark').hidden = stickerEditing || !stickerResults.some(({ id }) => id.startsWith('giphy:'));
  $('#chatStickerChosenCount').textContent = `${stickerChosen.size} selected`;
  $('#chatStickerRemoveChosen').disabled = stickerChosen.size === 0;
}

const BADGES = { ready: '3D', failed: '!', working: '…' } as const;

function ownSticker(sticker: MemberSticker): HTMLElement {
  const { id, image, label, credit, kind, state: made = 'ready', error } = sticker;
  const { stickerEditing, stickerChosen } = state;
  const choose = (): void => {
    if (!stickerChosen.delete(id)) stickerChosen.add(id);
    renderOwnStickers();
  };
  const title = [label, credit].filter(Boolean).join(' · ');
  const isFailed = made === 'failed';
  return h(
    'button',
    {
      class: `sticker-choice${made === 'working' ? ' is-working' : ''}`,
      type: 'button',
      title: isFailed && !stickerEditing ? error || 'The 3D sticker could not be made' : title,
      disabled: !stickerEditing && made !== 'ready',
      'aria-pressed': stickerEditing && String(stickerChosen.has(id)),
      dataset: { sticker: id },
      onclick: stickerEditing ? choose : () => void sendSticker(sticker),
    },
    stickerImage(image, label),
    kind === '3d' && h('span', { class: 'sticker-kind' }, BADGES[made]),
    stickerEditing && h('span', { class: 'sticker-ring' }, icon('i-check')),
  );
}

const stickersFound = (): HTMLElement[] =>
  state.stickerResults.map(({ id, title, credit, thumbnail }) => {
    const button = h(
      'button',
      {
        class: 'sticker-choice',
        type: 'button',
        title: [title, credit].filter(Boolean).join(' · '),
        onclick: () => void addInternetSticker({ result: id }, button),
      },
      stickerImage(thumbnail, title || 'Sticker'),
    );
    return button;
  });
