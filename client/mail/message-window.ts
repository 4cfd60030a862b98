import { openOwnWindow } from '#page/own-windows/open.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { ownWindowKey } from '#page/rules/own-window-table.ts';
import { useMailboxOf } from './mailbox.ts';
import { setReaderFullSize } from './reader-pane.ts';
import { state } from './state.ts';

/** Opens a message in its own window; where none can open and there is room, the reader takes the whole page. */
export function openMessageWindow(id: string): boolean {
  if (!id || APP_EMBED === 'message' || state.folder === 'drafts') return false;
  useMailboxOf(id);
  if (openOwnWindow('message', { message: id, folder: state.folder, profile: state.profile }, ownWindowKey(id))) return true;
  if (matchMedia('(min-width: 701px)').matches) setReaderFullSize(true);
  return false;
}
