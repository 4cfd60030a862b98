// Opens features and site pages in windows of their own, by whatever the device and the page around offer.
import type { ComposeMode } from '#composer/services.ts';
import { outermostPage } from '#windows/frames.ts';
import { APP_EMBED, APP_ON_DESK } from '../page-flags.ts';
import { speakingAs } from '../people/person.ts';
import { type Asking, deskAddress, launchAddress, type OwnWindow, ownWindow, windowName } from '../rules/own-window-table.ts';
import { services } from '../services.ts';
import { state } from '../state.ts';

/** A window can be another mailbox's than the one whose mail is read. */
const asking = ({ profile = speakingAs() }: Record<string, string>): Asking => ({ origin: location.origin, profile });

/** Opens a feature in a window of its own; false when no window took it and the caller must show it in the page. */
export function openOwnWindow(key: string, params: Record<string, string> = {}, nameSuffix = ''): boolean {
  const row = ownWindow(key);
  if (!row || APP_EMBED === key) return false;
  const name = windowName(key, row, asking(params).profile, nameSuffix);
  const options = { name, title: row.title, width: row.width, height: row.height };
  const owner = outermostPage();

  const launcher = owner.zuntDesktopWindow ? owner : window;
  if (launcher.zuntDesktopWindow?.(launchAddress(key, row, params, asking(params)).href, options)) return true;

  if (owner.zuntWindows) {
    const address = deskAddress(key, row, params, asking(params));
    if (params.host) address.searchParams.set('host', params.host);
    return !!owner.zuntWindows.open(name, address.href, { ...options, controls: true });
  }
  return APP_ON_DESK && deskWindow(key, row, params, nameSuffix);
}

/** Asks the office desk around this page for the window. */
function deskWindow(key: string, row: OwnWindow, params: Record<string, string>, nameSuffix: string): true {
  const { pathname, search } = deskAddress(key, row, params, asking(params));
  const request = { key: windowName(key, row, asking(params).profile, nameSuffix), title: row.title, url: pathname + search };
  parent.postMessage({ source: 'zunt-window', type: 'open-window', ...request, bare: key === 'messages' }, location.origin);
  return true;
}

export function openMessagesWindow(): void {
  openOwnWindow('messages');
}

/** Opens the composer in a window of its own, else in the page. Each answer gets a new window. */
export function openComposeWindow(mode: ComposeMode = 'new'): void {
  const message = state.selected?.id;
  const opened =
    mode === 'new'
      ? openOwnWindow('compose', { profile: speakingAs() })
      : !!message && openOwnWindow('compose', { compose: mode, message, profile: state.profile }, Date.now().toString(36));
  if (!opened) void services.composer?.openCompose(mode);
}
