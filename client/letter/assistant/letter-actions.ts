// What the assistant can do to the letter. After each he hears how it went, and says what comes next.
import { matchContacts } from '#contacts/rules/contact-list.ts';
import { reworkingIn } from '#ixo/rules/orders.ts';
import { hasSecondThought } from '#page/drawing/ixo-figure.ts';
import { services } from '#page/services.ts';
import { state as page } from '#page/state.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { giveBackKeyboard } from '#windows/keyboard/writing-on.ts';
import { openLetterQr } from '../certify/qr-dialog.ts';
import { $ } from '../dom.ts';
import { letterPageBodies, letterPages, placedOnPage } from '../pages/pages.ts';
import { openLetterAssetCloud } from '../pictures/asset-picker.ts';
import { applyDefaultLetterAsset } from '../pictures/signing.ts';
import { completeAddress, insertLetterRecipientAddress, selectLetterRecipient } from '../recipient/recipient.ts';
import { type LetterAction, memberMeant, searchSummary } from '../rules/action-texts.ts';
import { letterRecipientAddressIncomplete } from '../rules/address-block.ts';
import { changeOnly, isLetterActionOrdered, type OwnWords, questionFor, wantsNewLetter } from '../rules/letter-orders.ts';
import { openLetterPdfDialog } from '../sending/pdf-dialog.ts';
import { shareLetterForCountersigning } from '../sending/second-signature.ts';
import { moveLetterToEmail } from '../sending/send.ts';
import { state } from '../state.ts';
import { askInLetter, onLetterAction, submitLetterIxoMessage } from './conversation.ts';
import { draftLetterWithZunt, LETTER_PRESETS } from './drafting.ts';
import { letterText, writtenLetter } from './written-lines.ts';

/** Whom the last search offered: he can choose nobody else. */
let offered: readonly string[] = [];

/** What to tell him afterwards; nothing where the work ended without a word. */
type Outcome = string | undefined;
/** Another letter is on the pages by now. */
type Left = () => boolean;

const reason = (line: Element): string => line.textContent?.trim() || 'please try again';

/** What he does comes late: whoever writes meanwhile, to him or in the letter, goes on there. */
function beside<Done>(work: () => Done): Done {
  const field = fieldInUse();
  const done = work();
  giveBackKeyboard(field);
  return done;
}

async function search(query = ''): Promise<Outcome> {
  if (page.contacts.length === 0) await services.contacts?.loadContacts();
  const found = searchSummary(matchContacts(page.contacts, query), query);
  offered = found.offered;
  return found.text;
}

async function select(id = ''): Promise<Outcome> {
  const contact = offered.includes(id) ? page.contacts.find((one) => one.id === id) : undefined;
  if (!contact) return "I couldn't find that contact any more - could you search again?";
  selectLetterRecipient(id);
  beside(insertLetterRecipientAddress);
  if (letterRecipientAddressIncomplete(contact)) {
    // The address book greets when it opens; what is to be done there is his last word.
    await completeAddress(contact);
    return `${contact.name} is selected, but their address isn't fully on file - I've opened it for you to complete. Once it's saved, just tell me to use them again.`;
  }
  return `Done - ${contact.name}'s address is on the letter. What should it say?`;
}

const isWritten = (): boolean => !!letterText(writtenLetter()).trim();

/** On a letter that is there he changes what was said, and nothing else. */
function write(instructions = ''): ReturnType<typeof draftLetterWithZunt> {
  if (!isWritten() || wantsNewLetter(instructions)) return draftLetterWithZunt('draft', instructions);
  const reworking = reworkingIn(instructions);
  return reworking ? draftLetterWithZunt(reworking, LETTER_PRESETS[reworking]) : draftLetterWithZunt('improve', changeOnly(instructions));
}

async function draft(instructions: string | undefined, left: Left): Promise<Outcome> {
  const { ok, message } = await write(instructions);
  if (left()) return undefined;
  return ok ? 'The draft is on the page - have a read. Happy with it, or should I change anything?' : `I couldn't write that: ${message}`;
}

async function finalize(profile: string, left: Left): Promise<Outcome> {
  const placed = (): HTMLElement[] => letterPages().flatMap(placedOnPage);
  const hasContent =
    state.letterTemplatePageImages.length > 0 || placed().length > 0 || letterPageBodies().some((body) => body.textContent!.trim());
  if (!hasContent)
    return "There's nothing written on the letter yet - let's draft the content first, then I can stamp, sign and certify it.";
  if (state.letterSignatureEvents.length === 0 && !(await applyDefaultLetterAsset('signature', profile))) {
    if (left()) return undefined;
    void beside(() => openLetterAssetCloud('signature'));
    return "I don't have a signature on file for this account yet - I've opened DOROVarez so you can pick one. Once you have, just tell me you're happy again and I'll take it from there.";
  }
  if (left()) return undefined;
  const isStamped = placed().some((block) => block.matches('.letter-placed-stamp'));
  if (!isStamped && !(await applyDefaultLetterAsset('stamp', profile))) {
    if (left()) return undefined;
    void beside(() => openLetterAssetCloud('stamp'));
    return "Signature's on. I don't have a stamp or seal on file yet either - I've opened DOROVarez so you can pick one. Once you have, just tell me you're happy again.";
  }
  if (left()) return undefined;
  const isCertified = await beside(() => openLetterQr(profile));
  if (left()) return undefined;
  return isCertified
    ? "Stamped, signed and QR-certified. Would you like me to email or message it, or does it need a second person's signature first?"
    : `I stamped and signed it, but the QR certification failed: ${reason($('#letterQrStatus'))}`;
}

async function distribute(channel: string | undefined, profile: string, left: Left): Promise<Outcome> {
  if (!state.letterQrDataUrl)
    return "This letter hasn't been stamped, signed and QR-certified yet - let's finish that first, then I can send it.";
  if (channel === 'email') {
    if ((await moveLetterToEmail(profile)) || left()) return undefined;
    return `I couldn't prepare that for email: ${reason($('#letterAiStatus'))}`;
  }
  const name = { signal: 'Signal', whatsapp: 'WhatsApp' }[channel ?? ''];
  if (!name) return undefined;
  const isReady = await beside(() => openLetterPdfDialog(profile));
  if (left()) return undefined;
  return isReady
    ? `I've prepared the certified PDF for you to share via ${name}.`
    : `I couldn't prepare the PDF: ${reason($('#letterPdfStatus'))}`;
}

async function countersign(name: string | undefined, address: string | undefined, left: Left): Promise<Outcome> {
  if (page.messageDirectory.length === 0) await services.messenger?.loadMessageDirectory().catch(() => {});
  const member = memberMeant(page.messageDirectory, name, address);
  if (typeof member === 'string') return member;
  const isShared = await shareLetterForCountersigning(member.id);
  if (left()) return undefined;
  return isShared
    ? `Done - ${member.name} will be able to open and countersign this letter the next time they're in Z.U.N.T.`
    : `I couldn't share this with ${member.name} - the letter needs to be finalized first. Tell me you're happy with it, then ask me to collect their signature again.`;
}

function carryOut(action: LetterAction, profile: string, left: Left): Outcome | Promise<Outcome> {
  switch (action.tool) {
    case 'search_recipients':
      return search(action.query);
    case 'select_recipient':
      return select(action.contactId);
    case 'draft_content':
      return draft(action.instructions, left);
    case 'finalize':
      return finalize(profile, left);
    case 'distribute':
      return distribute(action.channel, profile, left);
    case 'request_countersignature':
      return countersign(action.recipientName, action.recipientAddress, left);
    default:
      return undefined;
  }
}

async function handleLetterIxoAction(action: LetterAction, profile: string, own: OwnWords, isWanted: () => boolean): Promise<void> {
  const left: Left = () => !isWanted();
  const question = questionFor(action);
  if ((question && hasSecondThought()) || !isLetterActionOrdered(action, own, isWritten())) return askInLetter(question);
  const outcome = await carryOut(action, profile, left);
  if (outcome && !left()) await submitLetterIxoMessage(outcome, { silent: true });
}

onLetterAction(handleLetterIxoAction);
