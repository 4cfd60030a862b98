// Whether the letter stands on the letterhead that it names. One that the line has lost comes again.
import { pause } from '#page/waiting/pause.ts';
import { mayRetry, WAITS, waitOrOnline } from '#page/waiting/retry.ts';
import { $ } from '../dom.ts';
import { isReceived } from '../kept/kept-letters.ts';
import type { LetterTemplate } from '../rules/templates.ts';
import { state } from '../state.ts';
import { layPaper } from './paper.ts';
import { activeLetterTemplate, isPaperKnown, readLetterTemplates } from './template-list.ts';
import { letterTemplateThumbnail } from './thumbnails.ts';

/** What has become of the letterhead that the letter names. While it is on its way there is no answer yet. */
let letterhead: Promise<'laid' | 'missing'> = Promise.resolve('laid');
/** So long a letter that is handed out waits for what the line has lost. */
const ONCE_MORE_MS = 15_000;

/** Whoever draws the pages waits for it: what was lost is asked for once more. False while it is missing. */
export async function letterheadReady(): Promise<boolean> {
  if (isReceived() || (await isLaid())) return true;
  loadManagedLetterTemplates().catch(() => {});
  return Promise.race([isLaid(), pause(ONCE_MORE_MS).then(() => false)]);
}

/** Once nothing is on its way any more: another one may be shown while somebody waits for the first. */
async function isLaid(): Promise<boolean> {
  const awaited = letterhead;
  const became = await awaited;
  return awaited === letterhead ? became === 'laid' : isLaid();
}

/** Reads the letterheads of the mailbox at hand, and lays the one in use; false when the person has moved on meanwhile. */
export function loadManagedLetterTemplates({ applyActive = true } = {}): Promise<boolean> {
  const loading = readLetterTemplates();
  if (applyActive)
    letterhead = loading.then(
      (isWanted) => (isWanted ? showLetterhead() : 'missing'),
      (failure: unknown) => {
        void bringLater(failure);
        // Plain paper needs no list.
        return state.activeLetterTemplateId ? 'missing' : 'laid';
      },
    );
  return loading;
}

/** Puts the letterhead in use under the letter and tells how that went beside its name. A document that came to be signed is its own paper. */
export function showLetterhead(): Promise<'laid' | 'missing'> {
  letterhead = layLetterhead();
  return letterhead;
}

async function layLetterhead(): Promise<'laid' | 'missing'> {
  if (isReceived()) return 'laid';
  const template = activeLetterTemplate();
  showLetterheadName(template);
  try {
    await layPaper(template);
    return isPaperKnown(template) ? 'laid' : 'missing';
  } catch (failure) {
    $('#letterTemplateStatus').textContent = (failure as Error).message;
    void bringLater((failure as Error).cause ?? failure);
    return 'missing';
  }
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

let isAskingAgain = false;
/** Whoever writes on plain paper meanwhile sees the letterhead as soon as the line is back, and not only on what they hand out. */
async function bringLater(failure: unknown): Promise<void> {
  if (isAskingAgain || !mayRetry(failure)) return;
  isAskingAgain = true;
  for (const wait of WAITS) {
    await waitOrOnline(wait);
    if (await isLaid()) break;
    await loadManagedLetterTemplates().catch(() => {});
  }
  isAskingAgain = false;
}
