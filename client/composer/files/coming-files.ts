import { unfinished } from '#windows/closing/unfinished.ts';
import { type ComposeMessage, noteSettled } from '../message.ts';
import { showSending } from '../sending/send-button.ts';

/** On their way into messages, shown or not. */
const coming = new Set<Promise<void>>();
unfinished({ finish: () => Promise.allSettled(coming), isAtRisk: () => coming.size > 0 });

/** Holds a message until files are in it: it is neither sent nor left without them, whatever the composer shows meanwhile. */
export async function bringFiles(message: ComposeMessage, bring: () => Promise<void>): Promise<void> {
  // The page's own close waits; that of the composer does not.
  const end = window.zuntWindowClose?.begin(document.createElement('div'));
  const files = bring();
  coming.add(files);
  message.comingFiles.add(files);
  showSending(message);
  try {
    await files;
  } finally {
    coming.delete(files);
    message.comingFiles.delete(files);
    showSending(message);
    end?.();
    noteSettled(message);
  }
}

/** Settles when no file is on its way any more. */
export async function allFilesCame({ comingFiles }: ComposeMessage): Promise<void> {
  while (comingFiles.size > 0) await Promise.allSettled(comingFiles);
}
