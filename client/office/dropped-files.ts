// Files dropped on the desk go to the chat that is open in the column.
import { hearColumn, tellColumn } from './column-messages.ts';
import { toast } from './dom.ts';

export function installDroppedFiles(): void {
  let chosen = '';
  hearColumn('chosen', ({ key }) => {
    chosen = typeof key === 'string' ? key : '';
  });
  // Without this the browser would leave the desk and show the file.
  addEventListener('dragover', (event) => {
    if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
  });
  addEventListener('drop', (event) => {
    const files = [...(event.dataTransfer?.files ?? [])];
    if (files.length === 0) return;
    event.preventDefault();
    if (chosen) tellColumn('files', { value: files });
    else toast('Open a chat first, then drop your files here.');
  });
}
