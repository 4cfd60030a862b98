// Opens a file of the folder store in a window of its own.
import { fileText } from '#contacts/rules/import-input.ts';
import { fetchFile } from '#page/asking/fetch-file.ts';
import { formatDate, withoutTurns } from '#page/drawing/format.ts';
import { whenBroken } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { closePdf, renderLocalPdf } from '../pdf.ts';
import { printPdf } from '../print-pdf.ts';
import { cloudSize, type Listed } from '../rules/cloud-entry.ts';
import { ensureAttachmentViewer, nameFile, placeAttachmentViewer } from '../viewer-window.ts';
import { cloud } from './cloud.ts';
import { fileAddress, pictureAddress } from './requests.ts';

const TEXTS = new Set(['text/plain', 'text/markdown', 'text/csv', 'application/json', 'application/xml']);
const LONGEST_TEXT = 2_000_000;

const noPreview = (): HTMLElement => h('p', { class: 'state zunt-attachment-unavailable' }, 'No preview for this file');

export async function previewCloudFile({ name, path, size = 0, contentType = '', modifiedAt, picture }: Listed): Promise<void> {
  const viewer = ensureAttachmentViewer();
  const { stage } = viewer;
  const address = fileAddress(cloud.profile, path);
  const about = [cloudSize(size), formatDate(modifiedAt, true)].filter(Boolean).join(' · ');
  nameFile(viewer, withoutTurns(name), about, address);
  placeAttachmentViewer(viewer);

  const read = (): Promise<Uint8Array<ArrayBuffer>> => fetchFile(address, { cache: 'no-store' });
  const [family] = contentType.split('/');
  const showMedia = (media: HTMLImageElement | HTMLMediaElement): void => {
    whenBroken(media, () => media.replaceWith(noPreview()));
    stage.append(media);
  };
  if (family === 'image') {
    showMedia(h('img', { class: 'zunt-attachment-image', src: picture ? pictureAddress(cloud.profile, path, 1920) : address, alt: name }));
  } else if (family === 'video' || family === 'audio') {
    const look = {
      class: `zunt-attachment-${family}`,
      controls: true,
      playsinline: true,
      preload: 'metadata',
      'aria-label': name,
    } as const;
    showMedia(h(family, { ...look, src: address }));
  } else if (contentType === 'application/pdf') {
    const pages = h('div', { class: 'zunt-pdf-pages' });
    viewer.window.addEventListener('close', () => closePdf(pages));
    await show(async () => {
      const bytes = new Blob([await read()]);
      stage.append(pages);
      // It says by itself that it is loading, or why it can't.
      void renderLocalPdf(bytes, pages);
      printPdf(viewer.window, pages);
    });
  } else if (TEXTS.has(contentType) && size > 0 && size <= LONGEST_TEXT) {
    await show(async () => {
      stage.append(h('pre', { class: 'cloud-text' }, fileText(await read())));
    });
  } else stage.append(noPreview());

  async function show(work: () => Promise<unknown>): Promise<void> {
    const waiting = h('span', { class: 'spinner cloud-waiting' });
    stage.append(waiting);
    try {
      await work();
    } catch {
      stage.replaceChildren(noPreview());
    } finally {
      waiting.remove();
    }
  }
}
