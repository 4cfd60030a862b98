import type { CardMakerServices } from '#chat-ixo/services.ts';
import type { CardMediaAnswer, ChatMessage } from '#messenger/rules/records.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';

interface Where {
  profile: string;
  target: string;
  sealed?: boolean;
}

/** Sends a card of two pictures. Sent again after a lost answer, it stays one message. */
export function sendCardPicture(
  api: CardMakerServices['api'],
  { profile, target, sealed }: Where,
  sides: { front: string; back: string },
): Promise<ChatMessage> {
  const card = { profile, target, ...sides };
  const make = async () => {
    const options = { method: 'POST', body: JSON.stringify(card) };
    const { media, name, faces } = await api<CardMediaAnswer>('/api/messages/media/card', options);
    return { attachments: [{ media, name, ...(Array.isArray(faces) && { faces }) }] };
  };
  return postChatMessage(api, { profile, target, body: '', sealed: sealed || undefined }, { make, wish: card });
}
