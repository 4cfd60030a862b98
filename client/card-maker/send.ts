import type { CardMakerServices } from '#chat-ixo/services.ts';
import type { CardMediaAnswer, ChatPost, SentAnswer } from '#messenger/rules/records.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';

interface Where {
  profile: string;
  target: string;
  sealed?: boolean;
}

const ids = requestIds();

/** Sends a card of two pictures. Sent again after a lost answer, it stays one message. */
export async function sendCardPicture(
  api: CardMakerServices['api'],
  { profile, target, sealed }: Where,
  sides: { front: string; back: string },
): Promise<SentAnswer> {
  const post = <Answer>(path: string, body: object): Promise<Answer> =>
    retry(() => api<Answer>(path, { method: 'POST', body: JSON.stringify(body) }), { waits: [1000, 3000] });
  const card = { profile, target, ...sides };
  const { media, name, faces } = await post<CardMediaAnswer>('/api/messages/media/card', card);
  const message: ChatPost = {
    profile,
    target,
    body: '',
    attachments: [{ media, name, ...(Array.isArray(faces) && { faces }) }],
    clientMessageId: ids.of(card),
    ...(sealed && { sealed }),
  };
  const answer = await post<SentAnswer>('/api/messages', message);
  ids.taken(card);
  return answer;
}
