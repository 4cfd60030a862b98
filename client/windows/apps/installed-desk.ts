import { isTouchMac } from '../rules/device.ts';

/** Is this the top window of an installed web app on a computer? */
export function isInstalledDesk(): boolean {
  const shown = ['standalone', 'window-controls-overlay'].some((mode) => matchMedia(`(display-mode: ${mode})`).matches);
  const { userAgent: agent, platform, maxTouchPoints } = navigator;
  const computer = /(Chrome|Edg)\//.test(agent) && !/iPhone|iPad|Android|Mobile/i.test(agent);
  return window === window.parent && shown && computer && !isTouchMac(platform, maxTouchPoints);
}

/** An app's window shows its title beside the page's own head. A blank sign keeps that place empty, whatever the page writes. */
export function holdBlankTitle(): void {
  const own = new URLSearchParams(location.search).get('own') === '1';
  if (!isInstalledDesk() && !(own && window.webkit?.messageHandlers?.zuntDesk)) return;
  const blank = (): void => {
    if (document.title !== '\u2800') document.title = '\u2800';
  };
  blank();
  new MutationObserver(blank).observe(document.head, { subtree: true, childList: true, characterData: true });
}
