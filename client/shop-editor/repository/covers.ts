// The pictures of documents' first pages. The server draws a PDF's; of any other the editor writes the first lines onto a sheet.
import { askServer } from '#page/asking/ask-server.ts';
import { fetchBlob } from '#page/asking/fetch-file.ts';
import { h } from '#ui/h.ts';
import { config } from '../config.ts';
import { hub } from '../hub.ts';
import { write } from '../request.ts';
import type { RepositoryDocument } from '../rules/answers.ts';
import { walling } from '../rules/record.ts';
import { docOf, onCanvas, state } from '../working-record.ts';

const AT_ONCE = 2;
const SHEET = { width: 600, height: 800, left: 40, top: 56, line: 22, last: 770, across: 520 };

const drawing = new Set<string>();

const addressOf = ({ id }: RepositoryDocument, what: string): string => `/documents/${encodeURIComponent(id)}/${what}`;

function writeLines(surface: CanvasRenderingContext2D, text: string): void {
  surface.fillStyle = '#fff';
  surface.fillRect(0, 0, SHEET.width, SHEET.height);
  surface.fillStyle = '#1d1d1f';
  surface.font = '15px "Segoe UI", Arial, sans-serif';
  let y = SHEET.top;
  for (const paragraph of text.split('\n')) {
    let line = '';
    for (const word of paragraph.split(/\s+/).filter(Boolean)) {
      const longer = line ? `${line} ${word}` : word;
      if (surface.measureText(longer).width <= SHEET.across) {
        line = longer;
        continue;
      }
      surface.fillText(line, SHEET.left, y);
      y += SHEET.line;
      if (y > SHEET.last) return;
      line = word;
    }
    surface.fillText(line, SHEET.left, y);
    y += SHEET.line;
    if (y > SHEET.last) return;
  }
}

/** A picture of the document's first lines; none for a PDF. */
async function firstPage(file: RepositoryDocument): Promise<Blob | undefined> {
  const preview = await fetchBlob(config.api + addressOf(file, 'preview'));
  if (preview.type.includes('pdf')) return undefined;
  // Read apart from this page: nothing in it is loaded or run.
  const { body } = new DOMParser().parseFromString(await preview.text(), 'text/html');
  const sheet = h('canvas', { width: SHEET.width, height: SHEET.height });
  writeLines(sheet.getContext('2d')!, (body.textContent ?? '').trim());
  const written = (type: string): Promise<Blob | null> => new Promise((resolve) => sheet.toBlob(resolve, type, 0.85));
  return (await written('image/webp')) ?? (await written('image/png')) ?? undefined;
}

async function drawCover(file: RepositoryDocument): Promise<void> {
  // Of anything else there are no words to write: on a wall it has its name.
  if (!file.pdf && !file.excerpt) return;
  const picture = file.pdf ? undefined : await firstPage(file);
  let cover: string | undefined;
  if (picture) {
    const headers = { 'Content-Type': picture.type || 'image/png' };
    ({ cover } = await askServer<{ cover?: string }>(config.api + addressOf(file, 'cover'), { method: 'PUT', headers, body: picture }));
  } else cover = (await write<{ cover?: string }>('POST', undefined, addressOf(file, 'cover'))).cover;
  if (!cover) return;
  file.cover = cover;
  for (const one of state.documents) if (one.id === file.id) one.cover = cover;
  hub.draw?.();
}

const hung = (): string[] =>
  onCanvas()
    .filter(walling)
    .flatMap(({ files }) => files ?? []);

/** Sees to it that these documents have a picture of their first page. One that fails stays without. */
export async function drawCovers(ids: readonly string[] = hung()): Promise<void> {
  const waiting = [...new Set(ids)].flatMap((id) => docOf(id) ?? []).filter(({ id, cover }) => !cover && !drawing.has(id));
  for (const { id } of waiting) drawing.add(id);
  const work = async (): Promise<void> => {
    for (let file = waiting.shift(); file; file = waiting.shift()) {
      await drawCover(file).catch(() => undefined);
      drawing.delete(file.id);
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, work));
}
