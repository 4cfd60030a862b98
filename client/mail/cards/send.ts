// A business card on its way: into a chat, by WhatsApp, or in a mail, where it turns.

import { businessVcard, cardFileName } from '#contacts/rules/business-vcard.ts';
import { api } from '#page/asking/api.ts';
import { fetchAsOwner } from '#page/asking/page-owner.ts';
import { saveToDevice } from '#page/files/file-data.ts';
import { openFloatingPopup, ownWhatsApp, WHATSAPP_WINDOW } from '#page/own-windows/outside.ts';
import { answeredWithin } from '#page/rules/patience.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { sendUntilHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { steadyPause } from '#page/waiting/steady-pause.ts';
import { holdWordsFor } from '#windows/keyboard/typed-ahead.ts';
import type { BusinessCard } from '../services.ts';
import { state } from '../state.ts';
import { businessCardSay, type Say } from './say.ts';

const MAKING = 'Making the turning card…';
const NOT_READY = 'The card is still loading. Try again in a moment.';
const ASKED_TIMES = 41;
const ASKED_EVERY_MS = 200;
const WIDTH = 380;

interface Turn {
  frames: unknown;
  delays: unknown;
}
type DrawFrames = (asked: { width: number; shared: true }) => Turn | Promise<Turn>;

/** To whom it goes, and where it is said what became of it. */
interface Addressed {
  to?: string;
  say?: Say;
}

/** Does something for a pressed control, and says what went wrong. */
async function during(control: HTMLButtonElement | undefined, say: Say, work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (failure) {
    say((failure as Error).message, true);
  } finally {
    if (control) control.disabled = false;
  }
}

export const sendBusinessCardMessage = (card: BusinessCard, target: string, say = businessCardSay): Promise<void> =>
  during(undefined, say, async () => {
    const { profile } = state;
    await postChatMessage(api, { profile, target, businessCard: card.id });
    say('Sent in Messages.');
    if (state.messageTarget !== target || state.profile !== profile) return;
    await services.messenger?.loadTeamMessages();
    await services.messenger?.loadMessageLatest();
  });

const turningCards = new Map<string, { savedAt: string; file: File }>();
const madeBefore = ({ id, savedAt }: BusinessCard): File | undefined => {
  const made = turningCards.get(id);
  return made?.savedAt === savedAt ? made.file : undefined;
};

/** The card's own page draws its turn. */
async function cardFrameDraw(item: HTMLElement | undefined): Promise<DrawFrames> {
  const frame = item?.querySelector('iframe');
  if (!frame) throw new Error(NOT_READY);
  frame.loading = 'eager';
  for (let times = 1; times <= ASKED_TIMES; times++) {
    const draw = (frame.contentWindow as unknown as { zuntCardFrames?: DrawFrames } | null)?.zuntCardFrames;
    if (draw) return draw;
    if (times < ASKED_TIMES) await steadyPause(ASKED_EVERY_MS);
  }
  throw new Error(NOT_READY);
}

async function businessCardPicture(card: BusinessCard, item: HTMLElement | undefined): Promise<File> {
  const before = madeBefore(card);
  if (before) return before;
  const { profile } = state;
  const { frames, delays } = await (await cardFrameDraw(item))({ width: WIDTH, shared: true });
  const body = JSON.stringify({ profile, frames, delays });
  const picture = await sendUntilHeard(async () => {
    const answer = await fetchAsOwner(`/api/business-cards/${encodeURIComponent(card.id)}/turning`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      signal: AbortSignal.timeout(answeredWithin(body.length)),
    });
    if (answer.ok) return answer.blob();
    const { error } = (await answer.json().catch(() => ({}))) as { error?: string };
    throw new Error(error || 'The card’s turn could not be made.');
  });
  const file = new File([picture], cardFileName(card.name, 'gif'), { type: 'image/gif' });
  turningCards.set(card.id, { savedAt: card.savedAt, file });
  return file;
}

function vcardOf({ name }: BusinessCard): File {
  const mailbox = state.mailboxes.find(({ id }) => id === state.profile);
  const address = (mailbox?.senderAddress || mailbox?.mailbox || '').toLowerCase();
  const own = address ? state.contacts.find(({ emails }) => emails?.some(({ value }) => value.toLowerCase() === address)) : undefined;
  return new File([businessVcard(name, address, own)], cardFileName(name, 'vcf'), { type: 'text/vcard' });
}

export const sendBusinessCardWhatsApp = (
  card: BusinessCard,
  item: HTMLElement | undefined,
  control: HTMLButtonElement,
  { to = '', say = businessCardSay }: Addressed = {},
): Promise<void> =>
  during(control, say, async () => {
    const isNew = !madeBefore(card);
    if (isNew) {
      say(MAKING);
      control.disabled = true;
    }
    const files = [await businessCardPicture(card, item), vcardOf(card)];
    control.disabled = false;
    const canShare = !!navigator.canShare?.({ files });
    // Devices share only what was just asked for.
    if (isNew && canShare && navigator.userActivation?.isActive === false) return say('Ready - tap WhatsApp again.');
    if (canShare) {
      try {
        await navigator.share({ files, title: card.name });
        return say('');
      } catch (failure) {
        if ((failure as Error).name === 'AbortError') return say('');
      }
    }
    for (const file of files) saveToDevice(file, file.name);
    const digits = (to || ownWhatsApp()).replace(/\D/g, '');
    openFloatingPopup(`https://wa.me/${digits}`, WHATSAPP_WINDOW);
    say('Saved on this device - attach the card and the vCard in WhatsApp.');
  });

export const sendBusinessCardEmail = (
  card: BusinessCard,
  item: HTMLElement | undefined,
  control: HTMLButtonElement,
  { to = '', say = businessCardSay }: Addressed = {},
): Promise<void> =>
  during(control, say, async () => {
    control.disabled = true;
    say(MAKING);
    holdWordsFor(document.body);
    const picture = await businessCardPicture(card, item);
    await services.composer?.composeWith({ to, subject: card.name, files: [picture], cards: [vcardOf(card)] });
    say('');
  });
