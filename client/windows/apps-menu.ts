import { isPlainPress } from '#ui/is-plain-press.ts';

/** A press on a control marked for it opens the app selector, a small window of its own. */
export function mountPublicAppMenu(): void {
  for (const control of document.querySelectorAll<HTMLElement>('[data-app-switch]:not([data-app-menu-bound])')) {
    control.dataset.appMenuBound = '';
    control.setAttribute('aria-haspopup', 'dialog');
    control.addEventListener('click', (event) => {
      if (!isPlainPress(event)) return;
      event.preventDefault();
      const look = { name: 'zunt-app-selector', title: 'APPs', width: 520, height: 300, separate: true, floating: true };
      window.zuntDesktopWindow?.('/app?own=1', look);
    });
  }
}
