import { api } from '#page/api.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { services } from '#page/services.ts';
import { toast } from '#page/toast.ts';
import { showSent } from '../conversation/read.ts';
import { chatPlace } from '../place.ts';
import type { ChatPost, SentAnswer } from '../rules/records.ts';

const ids = requestIds();

/** Sends what stands in the mail composer to the open conversation; shows its own failure. */
export async function sendComposeToTeam(): Promise<void> {
  const place = chatPlace();
  const { subject = '', text = '' } = services.composer?.writtenText() ?? {};
  const body = [subject.trim() && `Subject: ${subject.trim()}`, text].filter(Boolean).join('\n\n');
  if (!body) {
    toast('Write a message before sharing it with the team', 'error');
    return;
  }
  const post: ChatPost = { profile: place.profile, target: place.target, body };
  const options = { method: 'POST', body: JSON.stringify({ ...post, clientMessageId: ids.of(post) }) };
  try {
    const { message } = await retry(() => api<SentAnswer>('/api/messages', options), { waits: [1000, 3000] });
    ids.taken(post);
    showSent(place, message);
    toast('Composer message sent to the private conversation');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
