// The letterhead that the pages lie on: which one it is, and how its pages become the paper.
import { api } from '#page/api.ts';
import { fetchFile } from '#page/fetch-file.ts';
import { pause } from '#page/pause.ts';
import { mayRetry, WAITS, waitOrOnline } from '#page/retry.ts';
import { newest } from '#ui/newest.ts';
import { $ } from '../dom.ts';
import { isReceived } from '../kept/kept-letters.ts';
import { letterProfile } from '../owner.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { pruneEmptyTrailingLetterPages, syncLetterPageBackgrounds } from '../pages/pages.ts';
import { endLetterCertificate } from '../revision.ts';
import type { LetterTemplate, LetterTemplatesAnswer } from '../rules/templates.ts';
import { state } from '../state.ts';
import { renderLetterPdfPages, renderLetterPdfThumbnail } from './pdf-pages.ts';

/** The listed letterhead in use; one that is not listed has no file. */
export const activeLetterTemplate = (): LetterTemplate =>
  state.managedLetterTemplates.find(({ id }) => id === state.activeLetterTemplateId) ?? {
    id: state.activeLetterTemplateId,
    name: state.activeLetterTemplateId,
  };

/** Whether the letter stands on the letterhead that it names, once nothing of that is on its way any more. */
let onLetterhead: Promise<boolean> = Promise.resolve(true);
/** So long a letter that is handed out waits for what the line has lost. */
const ONCE_MORE_MS = 15_000;

/** Whoever draws the pages waits for it: what was lost is asked for once more. False while it is missing. */
export async function letterheadReady(): Promise<boolean> {
  if (isReceived() || (await lastShown())) return true;
  loadManagedLetterTemplates().catch(() => {});
  return Promise.race([lastShown(), pause(ONCE_MORE_MS).then(() => false)]);
}

/** Another one may be shown while somebody waits for the first. */
async function lastShown(): Promise<boolean> {
  const awaited = onLetterhead;
  const isShown = await awaited;
  return awaited === onLetterhead ? isShown : lastShown();
}

const lists = newest();
/** Whose letterheads are listed. */
let listed = '';

/** The letterheads of the mailbox at hand; false when the person has moved on meanwhile. */
export function loadManagedLetterTemplates({ applyActive = true } = {}): Promise<boolean> {
  const loading = load();
  if (applyActive)
    onLetterhead = loading.then(
      (isWanted) => isWanted && showLetterhead(),
      (failure: unknown) => {
        void bringLater(failure);
        return !state.activeLetterTemplateId;
      },
    );
  return loading;
}

let isBrought = false;
/** Whoever writes on plain paper meanwhile sees the letterhead as soon as the line is back, and not only on what they hand out. */
async function bringLater(failure: unknown): Promise<void> {
  if (isBrought || !mayRetry(failure)) return;
  isBrought = true;
  for (const wait of WAITS) {
    await waitOrOnline(wait);
    if (await lastShown()) break;
    await loadManagedLetterTemplates().catch(() => {});
  }
  isBrought = false;
}

async function load(): Promise<boolean> {
  const profile = letterProfile();
  if (!profile) return false;
  const wanted = lists();
  const { templates = [] } = await api<LetterTemplatesAnswer>(`/api/letter-templates?profile=${encodeURIComponent(profile)}`);
  if (!wanted() || letterProfile() !== profile) return false;
  state.managedLetterTemplates = templates;
  listed = profile;
  return true;
}

/** Puts the letterhead in use under the letter and tells how that went beside its name. A document that came to be signed is its own paper. */
export function showLetterhead(): Promise<boolean> {
  onLetterhead = layLetterhead();
  return onLetterhead;
}

async function layLetterhead(): Promise<boolean> {
  if (isReceived()) return true;
  const template = activeLetterTemplate();
  showLetterheadName(template);
  try {
    await applyLetterPdfTemplate(template);
    // Whether one has no paper, or was deleted, only the list can tell.
    return !template.id || listed === letterProfile() || state.managedLetterTemplates.includes(template);
  } catch (failure) {
    $('#letterTemplateStatus').textContent = (failure as Error).message;
    void bringLater((failure as Error).cause ?? failure);
    return false;
  }
}

const applications = newest();
/** The pages of the letterhead drawn last: most letters follow each other on one. */
let drawn: { file: string; pictures: readonly string[] } | undefined;

/** Of two that overlap the one begun last counts. When it fails, the paper stays as it was. */
async function applyLetterPdfTemplate(template?: LetterTemplate): Promise<void> {
  const applied = applications();
  const profile = letterProfile();
  const wanted = (): boolean => applied() && letterProfile() === profile && !isReceived();
  const say = (words: string): void => {
    if (wanted()) $('#letterTemplateStatus').textContent = words;
  };
  const lay = async (pictures: readonly string[]): Promise<void> => {
    if (!wanted()) return;
    // On other paper it is another letter than the one that was certified.
    const { letterTemplatePageImages: before } = state;
    if (before.length !== pictures.length || before.some((picture, index) => picture !== pictures[index])) endLetterCertificate();
    state.letterTemplatePageImages = pictures;
    state.letterReservedPages = 1;
    pruneEmptyTrailingLetterPages();
    await syncLetterPageBackgrounds();
    updateLetterFooterMeta();
  };
  const file = template?.fileUrl;
  if (!file) {
    say('');
    void lay([]).catch(() => {});
  } else if (template.format === 'image') {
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

async function drawTemplate(file: string, first: (picture: string) => void): Promise<string[]> {
  const bytes = await fetchFile(file).catch((cause: unknown) => {
    throw new Error('The PDF template could not be loaded', { cause });
  });
  const pictures = await renderLetterPdfPages(bytes, first);
  if (pictures.length === 0) throw new Error('The PDF template has no pages');
  return pictures;
}

function showLetterheadName(template: LetterTemplate): void {
  // One that was deleted has nothing but its id.
  $('#letterTemplateName').textContent = state.managedLetterTemplates.includes(template) ? template.name : 'Plain paper';
  const sheet = $('#letterTemplateSheet');
  sheet.style.backgroundImage = '';
  void letterTemplateThumbnail(template).then((picture) => {
    if (picture && activeLetterTemplate().id === template.id) sheet.style.backgroundImage = `url(${JSON.stringify(picture)})`;
  });
}

/** By letterhead and version, for as long as the page lives. One that could not be drawn is not tried again. */
const letterTemplateThumbnails = new Map<string, Promise<string | undefined>>();

export function letterTemplateThumbnail({ id, name, version = 0, hasPdf, fileUrl, format }: LetterTemplate): Promise<string | undefined> {
  if (!hasPdf || !fileUrl) return Promise.resolve(undefined);
  if (format === 'image') return Promise.resolve(fileUrl);
  const key = `${id}:${version}`;
  const known = letterTemplateThumbnails.get(key);
  if (known) return known;
  const draw = async (): Promise<string> => {
    const bytes = await fetchFile(fileUrl);
    // The renderer takes the bytes for itself.
    return renderLetterPdfThumbnail(bytes.slice()).catch((failure: unknown) => {
      console.warn(`The preview of "${name}" is drawn once more`, failure);
      return renderLetterPdfThumbnail(bytes);
    });
  };
  const drawing = draw().catch((failure: unknown) => {
    console.warn(`"${name}" has no preview`, failure);
    return undefined;
  });
  letterTemplateThumbnails.set(key, drawing);
  return drawing;
}
