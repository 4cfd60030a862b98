// Sends what the sheet offers to the chat in which it was pressed, whatever chat is open by the time it is made.
import { api } from '#page/api.ts';
import { busy } from '#page/busy.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { toast } from '#page/toast.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { showSent } from '../conversation/read.ts';
import { type ChatPlace, chatPlace } from '../place.ts';
import type { ChatPost, SentAnswer } from '../rules/records.ts';
import type { MemberSticker } from '../rules/stickers.ts';
import { showStickerPanel } from './open-sheet.ts';

const ids = requestIds();

export const sendSticker = ({ id }: Pick<MemberSticker, 'id'>, place = chatPlace()): Promise<void> => send({ sticker: id }, place);
export const sendBusinessCard = (businessCard: string, place = chatPlace()): Promise<void> => send({ businessCard }, place);

async function send(what: Pick<ChatPost, 'sticker' | 'businessCard'>, place: ChatPlace): Promise<void> {
  const { profile, target } = place;
  if (!target) return;
  const post: ChatPost = { profile, target, ...what };
  const body = JSON.stringify({ ...post, clientMessageId: ids.of(post) } satisfies ChatPost);
  try {
    const { message } = await busy(() => retry(() => api<SentAnswer>('/api/messages', { method: 'POST', body }), { waits: [1000, 3000] }));
    ids.taken(post);
    if (place.isOpen()) showStickerPanel(false);
    showSent(place, message);
    void loadMessageLatest();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
