import { showAvatar } from '#page/people/avatar.ts';
import { avatarColour } from './rules/avatar-colour.ts';

/** Shows somebody's picture, or letters in its place. */
export function renderChatAvatar(
  node: HTMLElement | null,
  { name, face = '', group = false }: { name: string; face?: string; group?: boolean },
): void {
  if (!node) return;
  node.classList.toggle('has-face', face !== '');
  node.classList.toggle('is-avatar', face !== '' && !face.startsWith('/api/member-face/'));
  node.classList.toggle('is-person', face.startsWith('/avatars/'));
  showAvatar(node, { name: name.trim() || '?', face });
  if (group && !face) node.replaceChildren('#');
  if (face) node.style.removeProperty('--avatar-colour');
  else node.style.setProperty('--avatar-colour', avatarColour(node.textContent!));
}
