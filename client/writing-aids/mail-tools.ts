// The mail view's own list: what its bars offer, at the pointer.
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';

const TOOLS = [
  ['replyButton', 'Reply', icon('i-reply')],
  ['replyAllButton', 'Reply to all', icon('i-reply-all')],
  ['forwardButton', 'Forward', icon('i-forward')],
  ['archiveButton', 'Archive', icon('i-archive')],
  ['spamButton', 'Spam', icon('i-shield-alert')],
  ['saveMessagePdfButton', 'Save as PDF', icon('i-file-down')],
  ['deleteButton', 'Delete', icon('i-trash-2')],
  ['listComposeButton', 'New message', icon('i-square-pen')],
] as const;

const controlOf = (id: string): HTMLButtonElement | null => document.querySelector<HTMLButtonElement>(`#${id}`);

const rows = TOOLS.map(([id, label, symbol]) =>
  h('button', { type: 'button', role: 'menuitem', 'data-mail-tool': id, onclick: () => press(id) }, symbol, label),
);
/** The draft that the list was asked for. It is not opened for that: a draft opens to be written on. */
let draft = '';
function press(id: string): void {
  if (id === 'deleteButton' && draft) void services.mail?.deleteListed(draft);
  else controlOf(id)?.click();
}
export const mailToolsList = h('div', { id: 'mailToolsList', class: 'menu glass', role: 'menu', 'aria-label': 'Mail' }, ...rows);

/** A row that is pressed is the message that is meant. */
export function prepareMailTools(target: Element): void {
  const row = target.closest<HTMLElement>('#messageList .row');
  const isDraft = state.folder === 'drafts';
  draft = (isDraft && row?.dataset.messageId) || '';
  if (row && !isDraft && row.ariaCurrent !== 'true') row.click();
  const hasMessage = !!row || !!document.querySelector('#messageList .row[aria-current="true"]');
  const spam = controlOf('spamButton');
  for (const tool of rows) {
    const id = tool.dataset.mailTool!;
    tool.hidden = id !== 'listComposeButton' && (isDraft ? !draft || id !== 'deleteButton' : !hasMessage);
    // In some folders it brings the message back.
    if (id === 'spamButton' && spam?.title) tool.lastChild!.textContent = spam.title;
  }
}
