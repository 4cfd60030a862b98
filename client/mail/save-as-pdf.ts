// Keeps the open message as a PDF of plain text: on the device, and in the mailbox's folders.

import { api } from '#page/asking/api.ts';
import { fetchAsOwner } from '#page/asking/page-owner.ts';
import { toast } from '#page/drawing/toast.ts';
import { saveToDevice } from '#page/files/file-data.ts';
import { jpegCanvasesPdf } from '#page/files/jpeg-canvases-pdf.ts';
import { busy } from '#page/sending/busy.ts';
import { services } from '#page/services.ts';
import { mayRetry, retry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { plainBody } from './message-text.ts';
import { type Mark, messagePages, PAGE, pdfName } from './rules/message-pages.ts';
import type { MailMessage, MailSummary } from './rules/records.ts';
import { state } from './state.ts';

/** The window's close waits for it. */
const ANSWERED_MS = 5 * 60_000;

export async function saveMessageAsPdf(message: MailSummary | MailMessage | undefined = state.selected): Promise<void> {
  if (!message) return;
  const profile = message.profile || state.profile;
  const name = pdfName(message.subject);
  try {
    await busy(async () => {
      const pdf = await jpegCanvasesPdf(renderMessageTextCanvases(await wholeMessage(message, profile)), 0.96);
      saveToDevice(pdf, name);
      await keepInFolders(profile, name, pdf);
      services.files?.documentFiled(profile);
    });
    toast('Saved as PDF, and in DOROVarez.');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** The open message's text may still be on the way. */
const wholeMessage = async (message: MailSummary | MailMessage, profile: string): Promise<MailMessage> =>
  'body' in message ? message : api(`/api/mail/${encodeURIComponent(message.id)}?${new URLSearchParams({ profile, peek: '1' })}`);

async function keepInFolders(profile: string, name: string, pdf: Blob): Promise<void> {
  const query = new URLSearchParams({ folder: '', name, type: 'application/pdf' });
  const put = async (): Promise<Response> => {
    const answer = await fetchAsOwner(`/api/mailboxes/${encodeURIComponent(profile)}/cloud/files?${query}`, {
      method: 'PUT',
      credentials: 'same-origin',
      headers: { 'Content-Type': 'application/pdf' },
      body: pdf,
      signal: AbortSignal.timeout(ANSWERED_MS),
    });
    if (mayRetry(answer)) throw answer;
    return answer;
  };
  // The server keeps the same file once, so it can be sent again when its answer is lost.
  const answer = await retry(put).catch(() => undefined);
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
  for (const marks of messagePages({ ...message, date, text: plainBody(message) }, measure)) {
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
