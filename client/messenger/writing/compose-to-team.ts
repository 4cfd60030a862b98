import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { services } from '#page/services.ts';
import { showSent } from '../conversation/read.ts';
import { chatPlace } from '../place.ts';

/** Sends what stands in the mail composer to the open conversation; shows its own failure. */
export async function sendComposeToTeam(): Promise<void> {
  const place = chatPlace();
  const { profile, target, sealed } = place;
  const { subject = '', text = '' } = services.composer?.writtenText() ?? {};
  const body = [subject.trim() && `Subject: ${subject.trim()}`, text].filter(Boolean).join('\n\n');
  if (!body) {
    toast('Write a message before sharing it with the team', 'error');
    return;
  }
  if (!target) {
    toast('Choose a conversation first', 'error');
    return;
  }
  try {
    showSent(place, await postChatMessage(api, { profile, target, body, sealed: sealed || undefined }));
    toast('Composer message sent to the private conversation');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
