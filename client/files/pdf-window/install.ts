// The script that gives a page of the site the one kind of window for PDFs, pictures and documents.

import { fetchFile } from '#page/asking/fetch-file.ts';
import { saveToDevice } from '#page/files/file-data.ts';
import { retry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { isWrittenIn } from '#windows/keyboard/keyboard.ts';
import { secondTry } from '#windows/lost/lost-pictures.ts';
import { closePdf, drawPdf, filledPdfBytesIfEdited, isFilledPdf, mayDropForm } from '../pdf.ts';
import { printPdf } from '../print-pdf.ts';
import type { PdfWindow } from './bridge.ts';
import { email, sendEmail, sendWhatsApp } from './sending.ts';
import { windowFor } from './window.ts';

const UNAVAILABLE = 'PDF preview unavailable.';
const FAILED = `${UNAVAILABLE} Download the original file.`;
const WIDTHS = [640, 960, 1280, 1920, 2560, 3840];
const SHOWN_WIDTH = 1920;

/** A line that comes back within a minute still brings it. */
async function readPdf(source: string | Blob, signal: AbortSignal): Promise<Uint8Array<ArrayBuffer>> {
  const options: RequestInit = { credentials: 'same-origin', headers: { 'X-Zunt-Reader': '1' }, signal };
  const bytes =
    typeof source === 'string'
      ? await retry(() => fetchFile(source, options, 'PDF request failed'), { signal })
      : new Uint8Array(await source.arrayBuffer());
  if (new TextDecoder().decode(bytes.subarray(0, 5)) !== '%PDF-') throw new Error('This file is not a PDF');
  return bytes;
}

const open: PdfWindow['open'] = async ({
  url = '',
  file,
  title = 'Document',
  downloadUrl = '',
  downloadable = true,
  subject = '',
  text = '',
  email: ownWay,
  actions,
}) => {
  const { win, meta, pages, footer, download } = windowFor(title);
  const fileName = (file instanceof File && file.name) || title;
  const name = /\.pdf$/i.test(fileName) ? fileName : `${fileName}.pdf`;
  const words = { subject: subject || title, text };
  const note = h('output', { class: 'zunt-attachment-note', role: 'status' });
  let held: File | undefined;
  /** With what was written into its fields. */
  const asFilled = async (pdf: File): Promise<File> => {
    const bytes = await filledPdfBytesIfEdited(pages);
    return bytes ? new File([bytes], pdf.name, { type: pdf.type }) : pdf;
  };
  download.addEventListener('click', (event) => {
    if (!held || !isFilledPdf(pages)) return;
    event.preventDefault();
    void asFilled(held).then((pdf) => saveToDevice(pdf, pdf.name));
  });
  const sendButton = (label: string, way: string, send: (file: File) => Promise<string>): HTMLButtonElement => {
    const button = h(
      'button',
      { class: 'button zunt-attachment-download zunt-attachment-send', type: 'button', dataset: { send: way }, disabled: true },
      label,
    );
    button.addEventListener('click', async () => {
      if (held)
        note.textContent = await asFilled(held)
          .then(send)
          .catch((failure: Error) => failure.message);
    });
    return button;
  };
  const ways = [
    sendButton('Email', 'email', (pdf) => sendEmail(pdf, words, ownWay)),
    sendButton('WhatsApp', 'whatsapp', (pdf) => sendWhatsApp(pdf, words)),
  ];
  if (downloadable) {
    const address = file ? URL.createObjectURL(file) : '';
    if (address) win.addEventListener('close', () => URL.revokeObjectURL(address));
    Object.assign(download, { href: address || downloadUrl || url, download: name });
    footer.prepend(note);
    footer.append(...ways);
    printPdf(win, pages);
  } else footer.remove();
  if (actions) win.append(actions);
  win.addEventListener('leave', (event) => mayDropForm(pages) || event.preventDefault());
  win.addEventListener('close', () => closePdf(pages));

  const pdf = await drawPdf(pages, {
    async bytes(signal) {
      const bytes = await readPdf(file ?? url, signal);
      if (downloadable) {
        // A copy: the renderer takes the bytes themselves.
        held = new File([bytes], name, { type: 'application/pdf' });
        for (const way of ways) way.disabled = false;
      }
      return bytes;
    },
    show: 'form',
    failed: downloadable ? FAILED : UNAVAILABLE,
  });
  if (pdf) meta.textContent = `PDF · ${pdf.numPages} ${pdf.numPages === 1 ? 'page' : 'pages'}`;
  return win;
};

const picture: PdfWindow['picture'] = ({ pictures, ravav = 0, title = 'Picture', titles = [], actions, shows }) => {
  const { win, name, meta, stage, footer } = windowFor(title);
  win.classList.add('zunt-picture-viewer');
  footer.remove();
  const shown = h('img', { class: 'zunt-picture-large', sizes: '100vw', decoding: 'async' });
  // Phones take photographs in formats that few browsers know.
  const note = h('p', { class: 'zunt-picture-note', role: 'status', hidden: true }, 'This browser can’t show this picture.');
  const tell = (isBroken: boolean): void => {
    shown.hidden = isBroken;
    note.hidden = !isBroken;
  };
  const count = pictures.length;
  let at = 0;
  const load = (): void => {
    tell(false);
    const address = pictures[at]!;
    const wide = (width: number): string => `${address}${address.includes('?') ? '&' : '?'}w=${width}`;
    shown.srcset = WIDTHS.map((width) => `${wide(width)} ${width}w`).join(', ');
    shown.src = wide(SHOWN_WIDTH);
  };
  const show = (index: number): void => {
    at = ((index % count) + count) % count;
    load();
    name.textContent = win.ariaLabel = shown.alt = titles[at] ?? title;
    shows?.(at);
    meta.textContent = count > 1 ? `Picture ${at + 1} of ${count}` : 'Picture';
  };
  shown.addEventListener(
    'error',
    secondTry(() => pictures[at]!, { again: load, failed: () => tell(true) }),
  );
  stage.replaceChildren(shown, note);
  if (count > 1) {
    const step = (by: number, sign: string, label: string): HTMLElement =>
      h(
        'button',
        { class: 'zunt-picture-step', type: 'button', dataset: { step: String(by) }, 'aria-label': label, onclick: () => show(at + by) },
        sign,
      );
    stage.append(step(-1, '‹', 'Previous picture'), step(1, '›', 'Next picture'));
    win.addEventListener('keydown', ({ key, target }) => {
      if (isWrittenIn(target as HTMLElement)) return;
      if (key === 'ArrowRight') show(at + 1);
      else if (key === 'ArrowLeft') show(at - 1);
    });
  }
  if (actions) win.append(actions);
  show(ravav);
  return win;
};

const frame: PdfWindow['frame'] = ({ url, title = 'Document', downloadUrl = '', downloadable = false }) => {
  const { win, meta, stage, footer, download } = windowFor(title);
  if (downloadable && downloadUrl) Object.assign(download, { href: downloadUrl, download: title });
  else footer.remove();
  stage.replaceChildren(h('iframe', { class: 'zunt-attachment-frame', src: url, title }));
  meta.textContent = 'Document';
  return win;
};

const into =
  (show: 'fitted' | 'form') =>
  (url: string, container: HTMLElement): ReturnType<PdfWindow['pages']> =>
    drawPdf(container, { bytes: (signal) => readPdf(url, signal), show, failed: FAILED });

window.ZuntPdfWindow ??= { open, picture, frame, email, inline: into('fitted'), pages: into('form') };
