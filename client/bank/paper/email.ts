// The ways of a paper into a new e-mail: the page or window around the bank first, the device's own program last.
import { saveToDevice } from '#page/files/file-data.ts';
import { handToNewMessage } from '#page/files/hand-overs.ts';
import { openChannel } from '#windows/channel.ts';
import { placeOfBank } from '../host.ts';
import { answered, askHost, isFromApp } from '../host-answers.ts';
import type { BankSheet } from '../rules/sheet-layout.ts';
import { say } from '../status-line.ts';
import { pdfFile } from './pages.ts';

interface Letter {
  subject: string;
  text: string;
  file: File;
}

async function askOpener(letter: Letter, host: string): Promise<boolean> {
  const channel = openChannel<object>('zunt-bank');
  const isTaken = await answered(
    (taken, until) => channel.hear((data) => isFromApp(data, 'compose-opened') && data.host === host && taken(), until),
    () => channel.tell({ source: 'zunt-bank', type: 'compose', host, ...letter }),
  );
  channel.close();
  return isTaken;
}

/** True when the device has shown its own sheet, also when it was put away. */
async function isShared({ subject, text, file }: Letter): Promise<boolean> {
  const sheet = { files: [file], title: subject, text };
  if (!navigator.canShare?.(sheet)) return false;
  try {
    await navigator.share(sheet);
    return true;
  } catch (failure) {
    return (failure as Error).name === 'AbortError';
  }
}

export async function emailPdf(sheet: BankSheet, made?: File): Promise<void> {
  try {
    const { subject, text } = sheet;
    const letter: Letter = { subject, text, file: made ?? (await pdfFile(sheet)) };
    const { isDeskWindow, host } = placeOfBank();
    const isTaken =
      (isDeskWindow && (await askHost({ type: 'compose', ...letter }, 'compose-opened'))) || (!!host && (await askOpener(letter, host)));
    if (isTaken) return say('Attached to a new email.');
    if (handToNewMessage(letter) || (await isShared(letter))) return say();
    saveToDevice(letter.file, letter.file.name);
    location.href = `mailto:?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(text)}`;
    say('Saved as PDF; attach it to the email.');
  } catch (failure) {
    say((failure as Error).message, true);
  }
}
