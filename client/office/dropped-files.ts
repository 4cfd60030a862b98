// Files dropped on the desk go to the chat that is open in the column.
import { carriesFiles, filesDropped } from '#page/files/dropped-files.ts';
import { hearColumn, tellColumn } from './column-messages.ts';
import { toast } from './dom.ts';

export function installDroppedFiles(): void {
  let chosen = '';
  hearColumn('chosen', ({ key }) => {
    chosen = typeof key === 'string' ? key : '';
  });
  // Without this the browser would leave the desk and show the file.
  addEventListener('dragover', (event) => {
    if (carriesFiles(event)) event.preventDefault();
  });
  addEventListener('drop', (event) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    const to = chosen;
    if (!to) toast('Open a chat first, then drop your files here.');
    else
      filesDropped(event.dataTransfer!).then(
        (files) => (to === chosen ? tellColumn('files', { value: files }) : toast('Another chat is open now, so nothing was sent.')),
        (failure: Error) => toast(failure.message, 'error'),
      );
  });
}
