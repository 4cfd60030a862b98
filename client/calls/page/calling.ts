// The one who is called stands large on the screen until somebody is there.
import { h } from '#ui/h.ts';
import { initialsOf } from '../rules/call-inputs.ts';
import { inputs } from './call.ts';
import { $ } from './dom.ts';

export function showCalling(): void {
  if (!inputs.called) return;
  const { name, face } = inputs.called;
  const place = $('#callingFace');
  const showInitials = (): void => {
    place.dataset.initials = initialsOf(name);
  };
  if (face) {
    const picture = h('img', { src: face, alt: '' });
    picture.addEventListener('error', () => {
      picture.remove();
      showInitials();
    });
    place.replaceChildren(picture);
  } else showInitials();
  $('#callingName').textContent = name;
  $('#calling').hidden = false;
}

export function hideCalling(): void {
  $('#calling').hidden = true;
}
