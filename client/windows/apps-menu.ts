/** A press on a control marked for it opens the app selector, a small window of its own. */
export function mountPublicAppMenu(): void {
  for (const control of document.querySelectorAll<HTMLElement>('[data-app-switch]:not([data-app-menu-bound])')) {
    control.dataset.appMenuBound = '';
    control.setAttribute('aria-haspopup', 'dialog');
    control.addEventListener('click', (event) => {
      if (event.button !== 0 || event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return;
      event.preventDefault();
      const look = { name: 'zunt-app-selector', title: 'APPs', width: 520, height: 300, separate: true, floating: true };
      window.zuntDesktopWindow?.('/app?own=1', look);
    });
  }
}
