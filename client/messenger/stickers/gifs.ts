// The sheet's other side: moving pictures, found by a mood or by words.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { $ } from '../dom.ts';
import { GIF_MOODS, type StickerResultsAnswer, type StickerSearchResult } from '../rules/stickers.ts';
import { state } from '../state.ts';
import { addInternetSticker } from './own-stickers.ts';
import { stickerImage } from './sticker-image.ts';

const searches = newest();
/** What stands in the grid, so that nothing moves under a finger when the same is found again. */
let shown: string | undefined;

export async function renderGifs(query: string = state.gifQuery || GIF_MOODS[0]): Promise<void> {
  const isWanted = searches();
  state.gifQuery = query;
  $('#chatStickerPacks').hidden = true;
  $('#chatStickerEdit').classList.add('is-away');
  $('#chatStickerFind').classList.add('is-away');
  $('#chatStickerSearch').hidden = false;
  $('#chatStickerQuery').placeholder = 'Search GIFs';
  drawMoods(query);
  const grid = $('#chatStickerGrid');
  grid.className = 'sticker-grid is-gifs';
  grid.setAttribute('aria-busy', 'true');
  const isCurrent = (): boolean => isWanted() && state.stickerKind === 'gif';
  const show = (hits: readonly StickerSearchResult[], otherwise?: string): void => {
    grid.removeAttribute('aria-busy');
    const found = JSON.stringify(hits);
    if (!otherwise && found === shown && grid.querySelector('.sticker-gif')) return;
    shown = found;
    grid.replaceChildren(...(otherwise ? [h('p', { class: 'quiet' }, otherwise)] : hits.map(gif)));
    grid.scrollTop = 0;
    $('#chatGiphyMark').hidden = !hits.some(({ id }) => id.startsWith('giphy:'));
  };
  try {
    const { results = [] } = await api<Partial<StickerResultsAnswer>>(
      `/api/member-stickers/search?${new URLSearchParams({ q: query, kind: 'gif' })}`,
    );
    if (!isCurrent()) return;
    show(results);
    if (results.length === 0) toast('No GIFs found');
  } catch (failure) {
    if (isCurrent()) show([], (failure as Error).message);
  }
}

function drawMoods(query: string): void {
  const row = $('#chatGifMoods');
  row.hidden = false;
  if (row.childElementCount === 0)
    row.append(
      ...GIF_MOODS.map((mood) => {
        const press = (): void => {
          $('#chatStickerQuery').value = '';
          void renderGifs(mood);
        };
        return h('button', { class: 'chip', type: 'button', onclick: press }, mood);
      }),
    );
  for (const chip of row.children) chip.ariaPressed = String(chip.textContent === query);
}

function gif({ id, title, credit, thumbnail }: StickerSearchResult): HTMLElement {
  const button = h(
    'button',
    {
      class: 'sticker-gif',
      type: 'button',
      title: [title, credit].filter(Boolean).join(' · '),
      onclick: () => void addInternetSticker({ result: id }, button),
    },
    stickerImage(thumbnail, title || 'GIF'),
  );
  return button;
}
