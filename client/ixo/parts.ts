// What the assistant adds to a page: the figure with his words over his head, and the panel to type in.
import arrow from 'lucide-static/icons/arrow-up-right.svg?raw';
import upload from 'lucide-static/icons/file-up.svg?raw';
import keyboard from 'lucide-static/icons/keyboard.svg?raw';
import microphone from 'lucide-static/icons/mic.svg?raw';
import clip from 'lucide-static/icons/paperclip.svg?raw';
import send from 'lucide-static/icons/send-horizontal.svg?raw';
import cross from 'lucide-static/icons/x.svg?raw';
import { h } from '#ui/h.ts';
import front from './figure.svg?raw';
import back from './figure-back.svg?raw';
import { READABLE_FILES } from './rules/attached-file.ts';

/** A drawing of our own. The widget stands on pages whose symbols it can't know, so it brings its icons along. */
function drawing(svg: string): Element {
  const holder = document.createElement('template');
  holder.innerHTML = svg;
  return holder.content.querySelector('svg')!;
}

function icon(svg: string): Element {
  const picture = drawing(svg);
  picture.setAttribute('class', 'icon');
  picture.setAttribute('aria-hidden', 'true');
  return picture;
}

const button = (id: string, className: string, ...inside: (Element | string)[]): HTMLButtonElement =>
  h('button', { id, class: className, type: 'button' }, inside);

function build() {
  const line = h('span', { dir: 'auto' });
  const bubble = h('div', { class: 'ixo-bubble', 'aria-live': 'polite' }, line);
  const typeToggle = button('ixoTypeToggle', 'ixo-type-toggle', icon(keyboard));
  typeToggle.ariaLabel = 'Type to IXO instead';
  const micBadge = button('ixoMicBadge', 'ixo-mic-badge', icon(microphone));
  micBadge.ariaLabel = 'Mute IXO';
  const look = h('div', { class: 'ixo-look' }, drawing(front), h('span', { class: 'ixo-book' }));
  // A button of its own beside the others: whoever hears the page finds all.
  const figure = h(
    'div',
    { class: 'ixo-turn', role: 'button', tabindex: 0, 'aria-haspopup': 'dialog', 'aria-expanded': 'false', 'aria-label': 'Talk to IXO' },
    h('div', { class: 'ixo-sprite' }, look),
    drawing(back),
  );
  const character = h('div', { class: 'ixo-character' }, bubble, figure, typeToggle, micBadge);

  const popOut = button('ixoWorkspaceOpen', 'ixo-workspace-open', icon(arrow));
  popOut.title = 'Open IXO in its own window';
  const close = button('', 'ixo-panel-close', icon(cross));
  close.ariaLabel = 'Close';
  const status = h('span', { id: 'ixoStatus', class: 'ixo-status', text: 'Ready when you are' });
  const taskToggle = button('ixoTaskToggle', 'ixo-task-toggle', 'Platform help');
  taskToggle.title = 'Switch between platform help and the current task';
  taskToggle.ariaPressed = 'false';

  const confirmText = h('p', { id: 'ixoConfirmText', dir: 'auto' });
  const confirmNo = button('ixoConfirmNo', 'secondary', 'Cancel');
  const confirmYes = button('ixoConfirmYes', '', 'Confirm');
  const confirm = h('div', { id: 'ixoConfirm', class: 'ixo-confirm', hidden: true }, confirmText, h('div', {}, confirmNo, confirmYes));

  const previewTitle = h('strong', { id: 'ixoPreviewTitle', dir: 'auto' });
  const previewSummary = h('p', { id: 'ixoPreviewSummary', dir: 'auto' });
  const previewOpen = button('ixoPreview', 'ixo-preview');
  const previewNo = button('ixoPreviewNo', 'ixo-preview-dismiss', 'Not now');
  const preview = h(
    'section',
    { id: 'ixoPreviewCard', class: 'ixo-preview-card', 'aria-label': 'Open service', hidden: true },
    previewTitle,
    previewSummary,
    h('div', {}, previewOpen, previewNo),
  );

  const answer = h('div', { id: 'ixoWorkspaceAnswer', class: 'ixo-workspace-answer', role: 'status', 'aria-live': 'polite', dir: 'auto' });
  const drop = button('ixoUploadDrop', 'ixo-upload-drop', icon(upload), 'Drop or upload a PDF, Word document or image');
  const fileName = h('span', { id: 'ixoPendingAttachmentName', dir: 'auto' });
  const fileClear = button('ixoPendingAttachmentClear', '', icon(cross));
  fileClear.ariaLabel = 'Remove attachment';
  const file = h('div', { id: 'ixoPendingAttachment', class: 'ixo-pending-attachment', hidden: true }, fileName, fileClear);

  const attach = button('ixoAttachBtn', 'ixo-attach', icon(clip));
  attach.ariaLabel = 'Attach a PDF, Word, or image file';
  const picker = h('input', { id: 'ixoAttachInput', type: 'file', accept: READABLE_FILES, hidden: true });
  const input = h('input', {
    id: 'ixoInput',
    dir: 'auto',
    placeholder: 'Type to IXO…',
    autocomplete: 'off',
    'aria-label': 'Message to IXO',
    enterkeyhint: 'send',
  });
  const form = h(
    'form',
    { id: 'ixoInputForm', class: 'ixo-input-row' },
    attach,
    picker,
    input,
    h('button', { class: 'ixo-send', 'aria-label': 'Send' }, icon(send)),
  );

  const panel = h(
    'div',
    { class: 'ixo-panel', role: 'dialog', 'aria-label': 'Talk to IXO', hidden: true },
    h('div', { class: 'ixo-panel-head' }, h('strong', { text: 'IXO' }), popOut, close),
    h('div', { class: 'ixo-help-controls' }, status, taskToggle),
    confirm,
    preview,
    answer,
    drop,
    file,
    form,
  );
  return {
    character,
    figure,
    look,
    bubble,
    line,
    typeToggle,
    micBadge,
    panel,
    popOut,
    close,
    status,
    taskToggle,
    confirm,
    confirmText,
    confirmNo,
    confirmYes,
    preview,
    previewTitle,
    previewSummary,
    previewOpen,
    previewNo,
    answer,
    drop,
    file,
    fileName,
    fileClear,
    attach,
    picker,
    input,
    form,
  };
}

/** There once he stands on the page. */
export let parts: ReturnType<typeof build>;

export function addParts(): void {
  parts = build();
  document.body.append(parts.character, parts.panel);
}
