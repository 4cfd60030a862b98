import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { $ } from '../dom.ts';
import { writeWords } from './put-words.ts';

const PLAY_ROOMS = '/marketplace/hall/the-future-of-learning-with-robotics/children';

/** Writes the invitation to a play room into the message field, to be passed on in a chat. */
export function offerInvitation(room: string): void {
  services.shell?.showView('messages');
  const field = $('#teamMessageBody');
  if (field.value.trim()) {
    toast('Your existing message draft was kept. Copy the invitation from the garden when you are ready.');
    return;
  }
  const address = `${location.origin}${PLAY_ROOMS}?${new URLSearchParams({ universe: 'garden', room })}`;
  writeWords(`Come and play with me in the ZUNT Wonder Garden! Choose a pretend name to join my play room: ${address}`);
  field.focus();
}
