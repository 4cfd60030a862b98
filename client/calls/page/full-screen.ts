import { inputs } from './call.ts';
import { $ } from './dom.ts';

/** Older browsers know these by another name. */
interface OldDocument extends Document {
  webkitFullscreenElement?: Element | null;
  webkitExitFullscreen?(): void;
}
interface OldElement extends HTMLElement {
  webkitRequestFullscreen?(): void;
}

const page = document as OldDocument;
const root = document.documentElement as OldElement;
const isFull = (): boolean => !!(page.fullscreenElement ?? page.webkitFullscreenElement);

export function installFullScreen(): void {
  // On a desk the window's own bar has such a button.
  $('#ownFullscreen').classList.toggle('on-desk', inputs.inDeskWindow && window !== window.parent);
  if (inputs.isWall || !(document.fullscreenEnabled || root.webkitRequestFullscreen)) return;
  const buttons = [$('#ownFullscreen'), $('#moreFullscreen')];
  const toggle = (): void => {
    const asked = isFull()
      ? (page.exitFullscreen?.() ?? page.webkitExitFullscreen?.())
      : (root.requestFullscreen?.() ?? root.webkitRequestFullscreen?.());
    void asked?.catch(() => {});
  };
  const show = (): void => {
    for (const button of buttons) button.setAttribute('aria-pressed', String(isFull()));
  };
  for (const button of buttons) {
    button.hidden = false;
    button.addEventListener('click', toggle);
  }
  for (const change of ['fullscreenchange', 'webkitfullscreenchange']) document.addEventListener(change, show);
  show();
}
