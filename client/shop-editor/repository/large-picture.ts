// Pictures of any size go up unchanged, piece by piece. A piece that was lost is sent again; one that arrived is not.
import { ApiError, askServer } from '#page/asking/ask-server.ts';
import { newId } from '#page/rules/new-id.ts';

const PIECE = 4 * 1024 * 1024;
const TRIES = 5;

interface LargePictureOptions {
  base: string;
  folder: string;
  /** Known by it, what has arrived already isn't sent again. */
  upload?: string;
  /** The step is "sending" while the pieces go up, then another while the server makes the picture ready. */
  progress(sent: number, size: number, step: string): void;
}
type LargePicture = (file: File, options: LargePictureOptions) => Promise<{ path: string; name: string }>;

declare global {
  interface Window {
    zuntLargePicture?: LargePicture;
  }
}

async function patiently<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  for (let tries = 1; ; tries += 1) {
    try {
      return await ask();
    } catch (failure) {
      const isFinal = failure instanceof ApiError && failure.status < 500;
      if (isFinal || tries === TRIES) throw failure;
      await new Promise((resolve) => setTimeout(resolve, 500 * 2 ** tries));
    }
  }
}

export const largePicture: LargePicture = async (file, { base, folder, upload = newId(), progress }) => {
  const address = `${base}/${upload}`;
  const query = new URLSearchParams({ fileName: file.name, size: String(file.size), ...(folder && { folder }) });
  let sent = 0;
  while (sent < file.size) {
    progress(sent, file.size, 'sending');
    const from = sent;
    const piece = file.slice(from, from + PIECE);
    const arrived = await patiently(() =>
      askServer<{ arrived: number }>(`${address}?from=${from}`, {
        method: 'PUT',
        headers: { 'Content-Type': 'application/octet-stream' },
        body: piece,
        otherwise: 'Not taken',
      }),
    );
    sent = arrived.arrived;
  }
  progress(file.size, file.size, 'making');
  return patiently(() => askServer<{ path: string; name: string }>(`${address}?${query}`, { method: 'POST', otherwise: 'Not taken' }));
};

export function provideLargePicture(): void {
  window.zuntLargePicture ??= largePicture;
}
