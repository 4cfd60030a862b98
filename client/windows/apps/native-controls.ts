// The desktop app draws a toolbar into its windows: its buttons, its actions. Here they get the look of the product's own.
import { type WindowIcon, windowIcon } from '../window-icon.ts';

const TOOLBAR = 'zunt-native-window-controls';

export function decorateNativeControls(): void {
  const app = window.zuntDesktop;
  if (!app?.windowControl || attach() || app.desktopShell !== true) return;
  // The shell marks a window that it has verified before it adds the toolbar.
  const root = document.documentElement;
  const added = new MutationObserver(() => {
    if (attach()) added.disconnect();
  });
  const waitForToolbar = (): void => {
    if (!root.classList.contains('zunt-app-window')) return;
    marked.disconnect();
    if (!attach()) added.observe(document.body, { childList: true });
  };
  const marked = new MutationObserver(waitForToolbar);
  marked.observe(root, { attributeFilter: ['class'] });
  waitForToolbar();
}

function attach(): boolean {
  const toolbar = document.getElementById(TOOLBAR);
  const labelled = (label: string) => toolbar?.querySelector<HTMLButtonElement>(`button[aria-label="${label}"]`);
  const maximise = labelled('Maximize or restore window');
  const close = labelled('Close window');
  if (!toolbar || !maximise || !close) return false;
  toolbar.classList.add('zunt-native-controls');
  labelled('Minimize window')?.setAttribute('hidden', '');
  const draw = (): void => {
    show(maximise, maximise.ariaPressed === 'true' ? 'restore' : 'expand');
    show(close, 'close');
  };
  draw();
  new MutationObserver(draw).observe(toolbar, { subtree: true, childList: true, attributeFilter: ['aria-pressed'] });
  return true;
}

/** Writes only where the icon is missing, so that it is not called back by its own writing. */
function show(control: HTMLButtonElement, name: WindowIcon): void {
  if (control.querySelector(`[data-zunt-window-icon="${name}"]`)) return;
  const picture = windowIcon(name);
  picture.dataset.zuntWindowIcon = name;
  control.replaceChildren(picture);
}
