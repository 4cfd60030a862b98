import type { ComposeMessage } from './message.ts';
import { showSending } from './send-button.ts';

/** Holds a message until files are in it: it is neither sent nor left without them, whatever the composer shows meanwhile. */
export async function bringFiles(message: ComposeMessage, bring: () => Promise<void>): Promise<void> {
  // The page's own close waits; that of the composer does not.
  const end = window.zuntWindowClose?.begin(document.createElement('div'));
  const coming = bring();
  message.comingFiles.add(coming);
  showSending(message);
  try {
    await coming;
  } finally {
    message.comingFiles.delete(coming);
    showSending(message);
    end?.();
  }
}

/** Settles when no file is on its way any more. */
export async function allFilesCame({ comingFiles }: ComposeMessage): Promise<void> {
  while (comingFiles.size > 0) await Promise.allSettled(comingFiles);
}
