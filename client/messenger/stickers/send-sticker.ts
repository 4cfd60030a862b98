// Sends what the sheet offers to the chat in which it was pressed, whatever chat is open by the time it is made.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { showSent } from '../conversation/read.ts';
import { type ChatPlace, chatPlace } from '../place.ts';
import type { ChatPost } from '../rules/records.ts';
import type { MemberSticker } from '../rules/stickers.ts';
import { endReply } from '../writing/writing-box.ts';
import { sheetAsNow, showStickerPanel } from './open-sheet.ts';

export const sendSticker = ({ id }: Pick<MemberSticker, 'id'>, place = chatPlace(), isAsLeft = sheetAsNow()): Promise<void> =>
  send({ sticker: id }, place, isAsLeft);
export const sendBusinessCard = (businessCard: string, place = chatPlace()): Promise<void> => send({ businessCard }, place, sheetAsNow());

async function send(what: Pick<ChatPost, 'sticker' | 'businessCard'>, place: ChatPlace, isAsLeft: () => boolean): Promise<void> {
  const { profile, target, sealed, replyTo } = place;
  if (!target) return;
  try {
    const message = await postChatMessage(api, { profile, target, ...what, replyTo, sealed: sealed || undefined });
    if (replyTo) endReply(place.key, replyTo);
    if (place.isOpen() && isAsLeft()) showStickerPanel(false);
    showSent(place, message);
    void loadMessageLatest();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
