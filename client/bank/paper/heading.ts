import { setLoading } from '#page/drawing/set-loading.ts';
import { saveToDevice } from '#page/files/file-data.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { working } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { outermostPage } from '#windows/frames.ts';
import { holdWordsFor } from '#windows/keyboard/typed-ahead.ts';
import type { BankSheet } from '../rules/sheet-layout.ts';
import { say } from '../status-line.ts';
import { emailPdf } from './email.ts';
import { pdfFile } from './pages.ts';

async function savePdf(wanted: BankSheet | Promise<BankSheet>): Promise<void> {
  // At the press: the older lines of a long list may take a while to come.
  const ready = pdfWindowReady().catch(() => undefined);
  try {
    const sheet = await wanted;
    const file = await pdfFile(sheet);
    const pdfWindow = await ready;
    if (pdfWindow) {
      say();
      const { subject, text } = sheet;
      await pdfWindow.open({ file, title: subject || file.name, subject, text, email: (shown) => emailPdf(sheet, shown) });
    } else {
      saveToDevice(file, file.name);
      say('Saved as PDF.');
    }
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

/** A section's heading. With a sheet it offers the list as paper, as it is when a tool is pressed. */
export function heading(text: string, sheet?: () => BankSheet | Promise<BankSheet>): HTMLElement {
  const title = h('h2', {}, text);
  if (!sheet) return title;
  const tool = (label: string, picture: SVGSVGElement, work: (sheet: BankSheet | Promise<BankSheet>) => unknown): HTMLButtonElement =>
    h(
      'button',
      {
        class: 'button',
        type: 'button',
        dataset: { [label.toLowerCase()]: '' },
        async onclick({ currentTarget }) {
          const button = currentTarget as HTMLButtonElement;
          working.add(button);
          setLoading(button, true, label);
          try {
            await work(sheet());
          } catch (failure) {
            say((failure as Error).message, true);
          }
          setLoading(button, false);
          working.delete(button);
        },
      },
      picture,
      label,
    );
  return h(
    'div',
    { class: 'bk-st-head' },
    title,
    h(
      'div',
      { class: 'tools' },
      tool('PDF', icon('i-printer'), savePdf),
      tool('Email', icon('i-mail'), async (wanted) => {
        // Whom it is for can be typed at once. The message opens in a window beside this one.
        holdWordsFor(outermostPage().document.body);
        return emailPdf(await wanted);
      }),
    ),
  );
}
