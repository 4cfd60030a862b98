// Members' own pictures: saved here, shown wherever this window shows the member, and told to the other windows.

import { api } from '#page/asking/api.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { showFacesAgain } from '#page/people/avatar.ts';
import { nameSpokenIn } from '#page/people/person.ts';
import { busy } from '#page/sending/busy.ts';
import { services } from '#page/services.ts';
import { retry } from '#page/waiting/retry.ts';
import { openChannel } from '#windows/channel.ts';
import { renderChatAvatar } from '../avatar.ts';
import { $ } from '../dom.ts';
import { state } from '../state.ts';
import { renderChatContacts } from '../the-view.ts';

const FACE = '/api/member-face';
const channel = openChannel<object>('zunt-contact-faces');

/** In a colleague's or a team's chats it is theirs: there the words go out in their name. */
export function showOwnFace(): void {
  const name = nameSpokenIn(state.profile);
  renderChatAvatar(CHAT_WINDOW ? $('#chatMeAvatar') : null, { name: name || (state.identity?.name ?? ''), face: state.ownFace });
  const whose = name ? `Picture of ${name}` : 'My picture';
  $('#chatMe').title = whose;
  $('#chatFaceHeading').textContent = whose;
}

export function displayMemberFace(profile: string, face: string): void {
  if (profile === state.profile) {
    state.ownFace = face;
    showOwnFace();
  } else if (state.messageDirectory.some(({ id }) => id === profile)) {
    // A list of its own, so that whoever compares lists sees the change.
    state.messageDirectory = state.messageDirectory.map((member) => (member.id === profile ? { ...member, face } : member));
  }
  services.contacts?.renderContactEditorFace?.();
  showFacesAgain();
  renderChatContacts();
}

interface Choice {
  /** Once somebody has chosen anew, it is not repeated any more. */
  overtaken: AbortController;
  request: AbortController;
  done: Promise<{ face?: string } | undefined>;
}
/** The last one for each mailbox. */
const choices = new Map<string, Choice>();
/** So long a choice waits for the one before, which would arrive after it otherwise. */
const LONGEST_WAIT = 10_000;

async function ended({ done, request }: Choice): Promise<void> {
  const tooLong = setTimeout(() => request.abort(), LONGEST_WAIT);
  await done.catch(() => {});
  clearTimeout(tooLong);
}

export async function persistMemberFace(profile: string, choice?: { photo: string } | { avatar: string }): Promise<void> {
  const earlier = choices.get(profile);
  earlier?.overtaken.abort();
  const [overtaken, request] = [new AbortController(), new AbortController()];
  const isOvertaken = (): boolean => overtaken.signal.aborted;
  const { signal } = request;
  const ask = (): Promise<{ face?: string }> =>
    choice
      ? api(FACE, { method: 'PUT', body: JSON.stringify({ profile, ...choice }), signal })
      : api(`${FACE}?${new URLSearchParams({ profile })}`, { method: 'DELETE', signal });
  const save = async () => {
    if (earlier) await ended(earlier);
    return isOvertaken() ? undefined : busy(() => retry(ask, { waits: [1000, 3000], signal: overtaken.signal }));
  };
  const mine: Choice = { overtaken, request, done: save() };
  choices.set(profile, mine);
  try {
    const answer = await mine.done;
    if (isOvertaken()) return;
    displayMemberFace(profile, answer?.face ?? '');
    channel.tell({ type: 'member-picture', profile });
  } catch (failure) {
    if (!isOvertaken()) throw failure;
  } finally {
    if (choices.get(profile) === mine) choices.delete(profile);
  }
}
