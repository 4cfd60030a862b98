// The paper under a letter: the pages of its letterhead, as pictures.
import { fetchFile } from '#page/asking/fetch-file.ts';
import { newest } from '#ui/newest.ts';
import { $ } from '../dom.ts';
import { isReceived } from '../kept/kept-letters.ts';
import { letterProfile } from '../owner.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { pruneEmptyTrailingLetterPages, syncLetterPageBackgrounds } from '../pages/pages.ts';
import { endLetterCertificate } from '../revision.ts';
import type { LetterTemplate } from '../rules/templates.ts';
import { state } from '../state.ts';
import { renderLetterPdfPages } from './pdf-pages.ts';

const applications = newest();
/** The pages of the letterhead drawn last: most letters follow each other on one. */
let drawn: { file: string; pictures: readonly string[] } | undefined;

/** Of two that overlap the one begun last counts. When it fails, the paper stays as it was. */
export async function layPaper({ fileUrl: file, format }: LetterTemplate): Promise<void> {
  const applied = applications();
  const profile = letterProfile();
  const wanted = (): boolean => applied() && letterProfile() === profile && !isReceived();
  const say = (words: string): void => {
    if (wanted()) $('#letterTemplateStatus').textContent = words;
  };
  const lay = (pictures: readonly string[]): Promise<void> => (wanted() ? layPictures(pictures) : Promise.resolve());
  if (!file) {
    say('');
    void lay([]).catch(() => {});
  } else if (format === 'image') {
    await lay([file]);
    say('Image template ready.');
  } else {
    if (drawn?.file !== file) {
      say('Loading all PDF template pages...');
      const before = state.letterTemplatePageImages;
      try {
        drawn = { file, pictures: await drawTemplate(file, (first) => void lay([first]).catch(() => {})) };
      } catch (failure) {
        await lay(before);
        if (wanted()) throw failure;
        return;
      }
    }
    await lay(drawn.pictures);
    say(drawn.pictures.length > 1 ? 'PDF template ready - further pages are added as the text needs them.' : 'PDF template ready.');
  }
}

async function layPictures(pictures: readonly string[]): Promise<void> {
  // On other paper it is another letter than the one that was certified.
  const { letterTemplatePageImages: before } = state;
  if (before.length !== pictures.length || before.some((picture, index) => picture !== pictures[index])) endLetterCertificate();
  state.letterTemplatePageImages = pictures;
  state.letterReservedPages = 1;
  pruneEmptyTrailingLetterPages();
  await syncLetterPageBackgrounds();
  updateLetterFooterMeta();
}

async function drawTemplate(file: string, first: (picture: string) => void): Promise<string[]> {
  const bytes = await fetchFile(file).catch((cause: unknown) => {
    throw new Error('The PDF template could not be loaded', { cause });
  });
  const pictures = await renderLetterPdfPages(bytes, first);
  if (pictures.length === 0) throw new Error('The PDF template has no pages');
  return pictures;
}
