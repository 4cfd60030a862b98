// The ways in which a PDF leaves its window. Each answers what more the person has to know, if anything.
import { saveToDevice } from '#page/files/file-data.ts';
import { handToNewMessage } from '#page/files/hand-overs.ts';
import type { PdfWindow, SentWords } from './bridge.ts';

const WHATSAPP = 'https://wa.me/';

export const email = (file: Blob, { subject = '', text = '' }: SentWords = {}): boolean =>
  handToNewMessage({ file: file instanceof File ? file : new File([file], 'document.pdf', { type: 'application/pdf' }), subject, text });

export async function sendEmail(
  file: File,
  words: Required<SentWords>,
  ownWay?: Parameters<PdfWindow['open']>[0]['email'],
): Promise<string> {
  if (ownWay) {
    await ownWay(file);
    return '';
  }
  if (email(file, words) || (await isShared(file, words))) return '';
  saveToDevice(file, file.name);
  location.href = `mailto:?subject=${encodeURIComponent(words.subject)}&body=${encodeURIComponent(words.text)}`;
  return 'PDF saved - attach it to the email.';
}

export async function sendWhatsApp(file: File, words: Required<SentWords>): Promise<string> {
  if (await isShared(file, words)) return '';
  saveToDevice(file, file.name);
  const text = [words.subject, words.text].filter(Boolean).join('\n');
  window.open(`${WHATSAPP}?text=${encodeURIComponent(text)}`, '_blank', 'noopener');
  return 'PDF saved - attach it in WhatsApp.';
}

/** A handheld shows its own sheet; one that was put away was shown all the same. */
async function isShared(file: File, { subject, text }: Required<SentWords>): Promise<boolean> {
  const sheet = { files: [file], title: subject || file.name, text };
  if (!matchMedia('(hover: none) and (pointer: coarse)').matches || !navigator.canShare?.(sheet)) return false;
  try {
    await navigator.share(sheet);
    return true;
  } catch (failure) {
    return (failure as Error).name === 'AbortError';
  }
}
