// What the bars of the mail view offer, as a list for the pointer.
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { deleteListed } from './actions.ts';
import { $ } from './dom.ts';
import { deleteLabel, selectedMessageIsInDeleted, spamAction } from './folder-actions.ts';
import type { PointerTools } from './services.ts';
import { state } from './state.ts';

const TOOLS = [
  ['#replyButton', 'Reply', icon('i-reply')],
  ['#replyAllButton', 'Reply to all', icon('i-reply-all')],
  ['#forwardButton', 'Forward', icon('i-forward')],
  ['#archiveButton', 'Archive', icon('i-archive')],
  ['#spamButton', 'Spam', icon('i-shield-alert')],
  ['#saveMessagePdfButton', 'Save as PDF', icon('i-file-down')],
  ['#deleteButton', 'Delete', icon('i-trash-2')],
  ['#listComposeButton', 'New message', icon('i-square-pen')],
] as const;

type Tool = (typeof TOOLS)[number][0];

const rows = TOOLS.map(([id, label, symbol]) => ({
  id,
  row: h('button', { type: 'button', role: 'menuitem', onclick: () => press(id) }, symbol, label),
}));
/** The draft that the list was asked for. It is not opened for that: a draft opens to be written on. */
let draft = '';
function press(id: Tool): void {
  if (id === '#deleteButton' && draft) void deleteListed(draft);
  else $(id).click();
}

/** A row that is pressed is the message that is meant. */
function prepare(target: Element): void {
  const pressed = target.closest<HTMLElement>('#messageList .row');
  draft = (state.folder === 'drafts' && pressed?.dataset.messageId) || '';
  if (pressed && !draft && pressed.ariaCurrent !== 'true') pressed.click();
  // What the search found, and what has a window of its own, stands in no list.
  const hasMessage = !!pressed || !!state.selected;
  // The pressed message may still be opening.
  const forGood = pressed ? state.folder === 'trash' : selectedMessageIsInDeleted();
  const { symbol, label } = spamAction(state.folder);
  for (const { id, row } of rows) {
    row.hidden = id !== '#listComposeButton' && (draft ? id !== '#deleteButton' : !hasMessage);
    if (id === '#spamButton') row.replaceChildren(icon(symbol), label);
    if (id === '#deleteButton') row.lastChild!.textContent = deleteLabel(forGood);
  }
}

const PHOTO = 'img[src^="data:"]:not([data-zunt-attachment])';

/** What happens over a message in its frame is told again on the frame, at the same place of the page. */
function tellFromFrames(wrap: HTMLElement): void {
  const bound = new WeakSet<HTMLIFrameElement>();
  const listen = (frame: HTMLIFrameElement): void => {
    const tellAgain = (event: MouseEvent): void => {
      const { left, top } = frame.getBoundingClientRect();
      const { pointerId, pointerType } = event as PointerEvent;
      const same = {
        bubbles: true,
        cancelable: true,
        clientX: event.clientX + left,
        clientY: event.clientY + top,
        button: event.button,
        pointerId,
        pointerType,
      };
      const told = event.type === 'contextmenu' ? new MouseEvent(event.type, same) : new PointerEvent(event.type, same);
      // Over a photo that came with the mail the browser's own list is left, which saves it. An open one still closes.
      const hearer = Element.prototype.matches.call(event.target, PHOTO) ? document.body : frame;
      if (!hearer.dispatchEvent(told)) event.preventDefault();
    };
    const within = frame.contentDocument;
    for (const type of ['contextmenu', 'pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const) {
      within?.addEventListener(type, tellAgain as EventListener);
    }
  };
  const bind = (): void => {
    for (const frame of wrap.querySelectorAll<HTMLIFrameElement>('iframe.message-frame')) {
      if (bound.has(frame)) continue;
      bound.add(frame);
      frame.addEventListener('load', () => listen(frame));
      listen(frame);
    }
  };
  new MutationObserver(bind).observe(wrap, { childList: true, subtree: true });
  bind();
}

/** Called once. */
export function pointerTools(): PointerTools {
  tellFromFrames($('#messageBodyWrap'));
  const list = h('div', { id: 'mailToolsList', class: 'menu glass', role: 'menu', 'aria-label': 'Mail' }, ...rows.map(({ row }) => row));
  const reach = arrowControls(list, 'button:not([hidden])');
  const show = (target: Element): void => {
    prepare(target);
    reach();
  };
  return { area: $('#mailView'), list, prepare: show };
}
