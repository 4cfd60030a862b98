// The sticker sheet's way up and down. What only the opened sheet needs is loaded with its first opening.
import { toast } from '#page/drawing/toast.ts';
import { isCommand } from '#ui/is-command.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { isKeyboardElsewhere } from '#windows/keyboard/keyboard.ts';
import { $ } from '../dom.ts';
import { state } from '../state.ts';
import { goOnWriting } from '../writing/go-on-writing.ts';

/** How long the sheet slides away before it is hidden. */
const STICKER_SHEET_MS = 260;

export interface StickerSheet {
  /** Shows the moving pictures or the stickers. */
  kind(kind: string): void;
  renderGifs(query?: string): Promise<void>;
  edit(on: boolean): void;
  create(open: boolean): void;
  loadStickerPacks(): Promise<void>;
}

/** There once it was opened. */
let sheetNow: StickerSheet | undefined;
let load: () => Promise<StickerSheet>;
/** Says where the sheet's own modules come from. */
export function bringSheet(from: () => Promise<StickerSheet>): void {
  load = from;
}

/** Also while the sheet's modules are on their way. */
function onKey(event: KeyboardEvent): void {
  if (!stickerSheetIsUp()) return;
  // Whoever writes on means the message, also while a sticker is on its way.
  const isWritten = event.key.length === 1 && !isCommand(event);
  const isInText = [document.body, $('#teamMessageBody')].includes(document.activeElement as HTMLElement);
  if (isWritten && isInText && goOnWriting()) showStickerPanel(false);
  if (event.key !== 'Escape' || event.defaultPrevented) return;
  event.preventDefault();
  if (!$('#chatStickerCreate').hidden) sheetNow?.create(false);
  else if (state.stickerEditing) sheetNow?.edit(false);
  else showStickerPanel(false);
}

let hiding: ReturnType<typeof setTimeout> | undefined;
const sheetStep = stepWhileOpen(() => showStickerPanel(false));
/** Who came by the keyboard goes on in the sheet, and returns to this button. */
let opener: HTMLElement | null = null;
/** Counts what is written in the sheet, so that a late answer doesn't close it under whoever writes. */
let written = 0;

/** Tells later whether nobody has written in the sheet since, or begun to choose what is to go. */
export function sheetAsNow(): () => boolean {
  const now = written;
  return () => now === written && !state.stickerEditing;
}
export const stickerSheetIsUp = (): boolean => $('#chatStickerPanel').classList.contains('is-up');

export function showStickerPanel(open: boolean): void {
  const sheet = $('#chatStickerPanel');
  if (!open && sheet.hidden) return;
  clearTimeout(hiding);
  $('#chatStickers').ariaExpanded = String(open);
  if (open !== stickerSheetIsUp()) sheet.dispatchEvent(new ToggleEvent('toggle', { newState: open ? 'open' : 'closed' }));
  if (open) {
    written += 1;
    document.addEventListener('keydown', onKey);
    sheet.oninput = () => {
      written += 1;
    };
    sheet.hidden = false;
    // Laid out below the window first, so that it slides up from there.
    void sheet.offsetHeight;
    sheet.classList.add('is-up');
    opener = document.querySelector<HTMLElement>('button:focus-visible');
    if (opener) $('#chatStickerFind').focus({ preventScroll: true });
    sheetStep(true);
    void draw();
    return;
  }
  sheetStep(false);
  const hadFocus = sheet.contains(document.activeElement);
  // A sticker may have gone late, while its sender writes in another window of the desk.
  const mayMove = !isKeyboardElsewhere(sheet);
  sheetNow?.edit(false);
  sheetNow?.create(false);
  sheet.classList.remove('is-up');
  if (mayMove && (opener || !goOnWriting()) && hadFocus) (opener ?? $('#chatStickers')).focus({ preventScroll: true });
  const hide = (): void => {
    if (!stickerSheetIsUp()) sheet.hidden = true;
  };
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) hide();
  else hiding = setTimeout(hide, STICKER_SHEET_MS);
}

async function draw(): Promise<void> {
  try {
    sheetNow = await load();
    await sheetNow.loadStickerPacks();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** What belonged to the last mailbox goes. */
export function forgetStickers(): void {
  showStickerPanel(false);
  Object.assign(state, { ownStickers: [], stickerResults: [] });
}
