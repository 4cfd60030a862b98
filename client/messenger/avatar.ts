import { avatarTone } from '#page/avatar.ts';
import { h } from '#ui/h.ts';
import { chatInitials } from './rules/entries.ts';

/** Shows somebody's picture, or letters in its place. */
export function renderChatAvatar(
  node: HTMLElement | null,
  { name, face = '', group = false }: { name: string; face?: string; group?: boolean },
): void {
  if (!node) return;
  node.classList.toggle('has-face', face !== '');
  node.classList.toggle('is-avatar', face !== '' && !face.startsWith('/api/member-face/'));
  node.classList.toggle('is-person', face.startsWith('/avatars/'));
  node.dataset.tone = avatarTone(name);
  node.replaceChildren(face ? h('img', { src: face, alt: '', loading: 'lazy' }) : group ? '#' : chatInitials(name));
}
