// A public PDF, read in a window of its own: the document's window fills the page, and whoever closes it goes back.
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { h } from '#ui/h.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
const { file = '', title = '' } = document.body.dataset;
const isInPanel = window !== window.top;
document.body.classList.toggle('in-panel', isInPanel);
// A panel closes by its own controls, and never shows an empty page.
if (isInPanel) addEventListener('keydown', (press) => press.key === 'Escape' && press.stopImmediatePropagation(), { capture: true });

async function read(): Promise<void> {
  const place = document.querySelector('main')!;
  try {
    const { open } = await pdfWindowReady();
    const drawn = open({ url: file, title });
    const win = document.querySelector<HTMLDialogElement>('.zunt-document-window')!;
    win.classList.add('dialog-fullscreen');
    win.addEventListener('close', () => (history.length > 1 ? history.back() : location.assign('/office')));
    place.replaceChildren();
    await drawn;
  } catch (failure) {
    place.replaceChildren(
      h('p', { role: 'alert' }, (failure as Error).message),
      h('button', { class: 'button', type: 'button', onclick: () => void read() }, 'Try again'),
    );
  }
}
void read();
