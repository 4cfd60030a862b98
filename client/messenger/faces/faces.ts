// Members' own pictures: saved here, shown wherever this window shows the member, and told to the other windows.

import { api } from '#page/api.ts';
import { showFacesAgain } from '#page/avatar.ts';
import { busy } from '#page/busy.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { retry } from '#page/retry.ts';
import { services } from '#page/services.ts';
import { openChannel } from '#windows/channel.ts';
import { renderChatAvatar } from '../avatar.ts';
import { $ } from '../dom.ts';
import { state } from '../state.ts';
import { renderChatContacts } from '../the-view.ts';

const FACE = '/api/member-face';
const channel = openChannel<object>('zunt-contact-faces');

export const showOwnFace = (): void =>
  renderChatAvatar(CHAT_WINDOW ? $('#chatMeAvatar') : null, { name: state.identity?.name ?? '', face: state.ownFace });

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

export async function persistMemberFace(profile: string, choice?: { photo: string } | { avatar: string }): Promise<void> {
  const ask = (): Promise<{ face?: string }> =>
    choice
      ? api(FACE, { method: 'PUT', body: JSON.stringify({ profile, ...choice }) })
      : api(`${FACE}?${new URLSearchParams({ profile })}`, { method: 'DELETE' });
  const { face = '' } = await busy(() => retry(ask, { waits: [1000, 3000] }));
  displayMemberFace(profile, face);
  channel.tell({ type: 'member-picture', profile });
}
