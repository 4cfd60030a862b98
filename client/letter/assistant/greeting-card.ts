// A greeting card in place of a letter: a heading, a few warm lines and a painted picture.
import { api } from '#page/asking/api.ts';
import { WROTE_ON } from '#page/asking/zunt-draft.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { sameLetter } from '../owner.ts';
import { letterPageBodies, letterPages, pageOf, placedOnPage } from '../pages/pages.ts';
import { repaginateLetterDocument } from '../pages/pagination.ts';
import { boundedLetterJpeg, loadBrowserImage } from '../pictures/bounded-pictures.ts';
import { insertLetterImage } from '../pictures/placed-assets.ts';
import { collectLetterSignatures } from '../pictures/signatures.ts';
import { invalidateLetterCertification } from '../revision.ts';
import type { GreetingCardReply } from '../rules/cards.ts';
import { within } from '../rules/placement.ts';
import { state } from '../state.ts';
import { setLetterActionStatus, setLetterWorking } from '../status.ts';
import { forgetPause, recordLetterHistory } from '../writing/history.ts';
import { activeLetterPageBody } from '../writing/selection.ts';
import { forgetLetterAiSnapshot, LETTER_AI_LANGUAGE } from './drafting.ts';
import { instructionDone } from './instruction.ts';
import { letterText, writtenLetter } from './written-lines.ts';

const PICTURE_WIDTH = 380;

export async function createGreetingCard(): Promise<void> {
  if (!requireLetterMailbox('create a greeting card')) return;
  const field = $('#letterAiInstruction');
  const prompt = field.value.trim();
  if (!prompt) {
    setLetterActionStatus('Write who the card is for and the occasion.');
    field.focus();
    return;
  }
  const isWanted = sameLetter();
  const before = letterText(writtenLetter());
  const button = $('#letterAiCard');
  setLoading(button, true, 'Creating...');
  setLetterWorking('Z.U.N.T is writing the card and painting its picture...');
  try {
    const body = JSON.stringify({ prompt, language: LETTER_AI_LANGUAGE });
    const card = await api<GreetingCardReply>('/api/zunt/greeting-card', { method: 'POST', body });
    if (!isWanted()) {
      setLetterActionStatus('');
      return;
    }
    if (letterText(writtenLetter()) !== before) throw new Error(WROTE_ON);
    recordLetterHistory();
    writeCard(card);
    instructionDone(prompt);
    if (card.image) {
      await placePicture(card.image, card.heading);
      setLetterActionStatus('Your greeting card is ready.');
    } else setLetterActionStatus(`Your greeting card is ready, without a picture: ${card.imageError || 'none could be painted'}.`, true);
  } catch (failure) {
    setLetterActionStatus((failure as Error).message, true);
  } finally {
    setLoading(button, false);
  }
}

function writeCard({ heading, paragraphs }: GreetingCardReply): void {
  for (const placed of letterPages().flatMap(placedOnPage)) placed.remove();
  for (const body of letterPageBodies()) body.replaceChildren();
  const line = (text: string, style: string): HTMLElement => h('p', { style: 'text-align: center' }, h('span', { style }, text));
  $('#letterDocument').append(
    line(heading, 'font-size: 24pt; font-weight: 700'),
    ...paragraphs.map((text) => line(text, 'font-size: 14pt')),
  );
  forgetLetterAiSnapshot();
  state.letterRecipientAddressNodes = [];
  collectLetterSignatures();
  invalidateLetterCertification();
  repaginateLetterDocument();
}

async function placePicture(source: string, name: string): Promise<void> {
  const isWanted = sameLetter();
  const picture = await loadBrowserImage(source);
  const painted = boundedLetterJpeg(picture, picture.naturalWidth, picture.naturalHeight);
  // Whoever writes on meanwhile keeps the picture, but not one whose letter has gone.
  if (!isWanted()) return;
  // One step back leads to the letter before the card, and not to the card without its picture.
  forgetPause();
  const block = insertLetterImage(painted, 'image', name, { page: pageOf(activeLetterPageBody()) });
  const sheet = pageOf(block);
  block.style.width = `${PICTURE_WIDTH}px`;
  block.style.left = `${Math.round(Math.max(0, (sheet.clientWidth - block.offsetWidth) / 2))}px`;
  const text = $('#letterDocument');
  const last = text.lastElementChild as HTMLElement | null;
  const height = (PICTURE_WIDTH * picture.naturalHeight) / picture.naturalWidth;
  const below = Math.round(text.offsetTop + (last ? last.offsetTop + last.offsetHeight : 0) + 16);
  block.style.top = `${within(below, sheet.clientHeight - height)}px`;
  invalidateLetterCertification();
  repaginateLetterDocument();
}
