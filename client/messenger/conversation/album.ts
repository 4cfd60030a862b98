// The pictures of a message, or of several sent one after the other: up to four large tiles.
import { h } from '#ui/h.ts';
import { chatPlace } from '../place.ts';
import { showPictures } from '../popup/picture-viewer.ts';
import { dataFile, isPicture, mediaAddress } from '../rules/message-text.ts';
import type { ChatAttachment, ChatMessage } from '../rules/records.ts';
import { cardTile } from './card-tile.ts';
import { holdPlace } from './natural-size.ts';

export interface AlbumEntry {
  message: ChatMessage;
  attachment: ChatAttachment;
  /** Its place among its message's files. */
  index: number;
  address: string;
}

const MOST_TILES = 4;
const CARD_NAME = 'Business card.gif';

export const fileAddress = (message: ChatMessage, attachment: ChatAttachment, index: number): string =>
  dataFile(attachment) ?? mediaAddress(message, index, chatPlace());

export function albumOf(run: readonly ChatMessage[]): HTMLElement {
  const entries = run.flatMap((message) =>
    (message.attachments ?? []).flatMap((attachment, index): AlbumEntry[] =>
      isPicture(attachment) ? [{ message, attachment, index, address: fileAddress(message, attachment, index) }] : [],
    ),
  );
  const tiles = entries.slice(0, MOST_TILES).map((_, index) => tileOf(entries, index));
  return h('div', { class: 'message-attachments chat-album', dataset: { count: String(tiles.length) } }, tiles);
}

function tileOf(entries: readonly AlbumEntry[], index: number): HTMLElement {
  const entry = entries[index]!;
  const { attachment, address } = entry;
  const isCard = attachment.name === CARD_NAME && !attachment.dataUrl;
  const hidesMore = index === MOST_TILES - 1 && entries.length > MOST_TILES;
  const tile = h('button', {
    class: 'chat-picture',
    type: 'button',
    'aria-label': `Picture ${index + 1} of ${entries.length}`,
    onclick(event) {
      event.stopPropagation();
      if (!isCard) showPictures(entries, index);
    },
  });
  if (isCard) {
    tile.classList.add('is-card');
    cardTile(tile, entry);
    return tile;
  }
  const picture = h('img', { alt: attachment.name, loading: 'lazy' });
  holdPlace(tile, picture, address);
  picture.src = address;
  tile.append(picture);
  if (hidesMore) {
    tile.classList.add('has-more');
    tile.append(h('span', {}, `+${entries.length - index}`));
  }
  return tile;
}
