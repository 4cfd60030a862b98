// Keeps the open message as a PDF of plain text: on the device, and in the mailbox's folders.

import { busy } from '#page/busy.ts';
import { saveToDevice } from '#page/file-data.ts';
import { jpegCanvasesPdf } from '#page/jpeg-canvases-pdf.ts';
import { fetchAsOwner } from '#page/page-owner.ts';
import { toast } from '#page/toast.ts';
import { h } from '#ui/h.ts';
import { isHtml, plainBody } from './message-text.ts';
import { type Mark, messagePages, PAGE, pdfName } from './rules/message-pages.ts';
import type { MailMessage } from './rules/records.ts';
import { state } from './state.ts';

const BLOCKS = 'p, div, li, tr, h1, h2, h3, h4, h5, h6, blockquote';

export async function saveMessageAsPdf(): Promise<void> {
  const message = state.selected;
  // Its text may still be on the way.
  if (!message || !('body' in message)) return;
  const profile = message.profile || state.profile;
  const name = pdfName(message.subject);
  try {
    await busy(async () => {
      const pdf = await jpegCanvasesPdf(renderMessageTextCanvases(message), 0.96);
      saveToDevice(pdf, name);
      await keepInFolders(profile, name, pdf);
    });
    toast('Saved as PDF, and in DOROVarez.');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

async function keepInFolders(profile: string, name: string, pdf: Blob): Promise<void> {
  const query = new URLSearchParams({ folder: '', name, type: 'application/pdf' });
  const answer = await fetchAsOwner(`/api/mailboxes/${encodeURIComponent(profile)}/cloud/files?${query}`, {
    method: 'PUT',
    credentials: 'same-origin',
    headers: { 'Content-Type': 'application/pdf' },
    body: pdf,
  }).catch(() => undefined);
  if (answer?.ok) return;
  const { error } = (await answer?.json().catch(() => undefined)) ?? {};
  throw new Error(error || 'DOROVarez could not keep the PDF.');
}

/** Draws one page after the other on the same canvas. */
function* renderMessageTextCanvases(message: MailMessage): Generator<HTMLCanvasElement> {
  const canvas = h('canvas', { width: PAGE.width, height: PAGE.height });
  const paper = canvas.getContext('2d');
  if (!paper) throw new Error('This browser could not draw the pages.');
  const at = message.receivedAt || message.sentAt;
  const measure = (text: string, font: string): number => {
    paper.font = font;
    return paper.measureText(text).width;
  };
  const date = at ? new Date(at).toLocaleString() : '';
  for (const marks of messagePages({ ...message, date, text: plainBodyForPdfExport(message) }, measure)) {
    paper.fillStyle = '#fff';
    paper.fillRect(0, 0, PAGE.width, PAGE.height);
    for (const mark of marks) draw(paper, mark);
    yield canvas;
  }
}

function draw(paper: CanvasRenderingContext2D, mark: Mark): void {
  if ('rule' in mark) {
    paper.fillStyle = '#ccc';
    paper.fillRect(PAGE.margin, mark.y, PAGE.width - 2 * PAGE.margin, 1);
    return;
  }
  paper.fillStyle = '#1a1a1a';
  paper.font = mark.font;
  // Arabic and Hebrew begin on the right.
  paper.direction = mark.isRight ? 'rtl' : 'ltr';
  paper.fillText(mark.text, mark.isRight ? PAGE.width - PAGE.margin : PAGE.margin, mark.y);
}

/** The message's words, with an empty line between paragraphs. */
export function plainBodyForPdfExport(message: MailMessage): string {
  if (!message.body?.content || !isHtml(message)) return plainBody(message);
  const { body } = new DOMParser().parseFromString(message.body.content, 'text/html');
  for (const element of body.querySelectorAll('style, script, template, title')) element.remove();
  // Lines of the source are none of the text.
  const texts = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!text.parentElement?.closest('pre')) text.data = text.data.replace(/[ \t\r\n]+/g, ' ');
  }
  for (const element of body.querySelectorAll('br')) element.replaceWith('\n');
  for (const element of body.querySelectorAll(BLOCKS)) element.append('\n\n');
  return (body.textContent ?? '')
    .replace(/ *\n */g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
