// The member's own signatures: which mailbox the composer shows, where it stands beside a message, and what of it the message shows.
import type { Mailbox } from '#mail/rules/records.ts';
import { api } from '#page/asking/api.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { toast } from '#page/drawing/toast.ts';
import { changeMailbox, speakingAs } from '#page/people/person.ts';
import { changesBetween, withChanges } from '#page/rules/record-changes.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { bindFloatingHeaderDrag, stayOnScreen } from '#windows/floating/floating-window.ts';
import { viewOf } from '#windows/floating/view-of.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { createSignatureComposer } from './bridge.ts';
import { normalize } from './composer.ts';
import { $ } from './dom.ts';
import { FIRST_SIGNATURE, type SignatureAccount, type SignatureDraft } from './rules/draft.ts';
import type { SignatureComposer } from './services.ts';

const WIDTH = 660;
const MARGIN = 12;
/** Up to this width of the window there is no room for both. */
const ALONE_UP_TO = 900;
const COMPANION = 'signature-dialog-companion';

let composer: SignatureComposer | undefined;
/** The mailbox whose signature the composer shows, whatever the page works as by then. */
let profile = '';
let live: SignatureDraft | undefined;
/** Something was changed since the signature was opened or saved. */
let isChanged = false;
/** What was stored when the composer showed it last; nothing until it does. */
let opened: SignatureDraft | undefined;

/** Another window may have saved the signature meanwhile: only what was changed here takes the place of what is stored. */
function withStored(draft: SignatureDraft, mailbox: Mailbox | undefined): SignatureDraft {
  if (!opened || !mailbox) return draft;
  const stored = normalize(mailbox.signature ?? FIRST_SIGNATURE, accountOf(mailbox));
  return withChanges(stored, changesBetween(opened, draft), { insist: true }).record;
}

/** What was written of a mailbox's signature and not saved: whoever opens it again goes on with that, or closes it once more to drop it. */
const unsavedKey = (mailbox: string): string => ownKey('zunt-signature-unsaved:') + mailbox;
function keepUnsaved(): void {
  if (profile) remember(unsavedKey(profile), isChanged && live ? JSON.stringify({ ...live, opened }) : undefined);
}
/** Laid over what is stored by now: another window or device may have saved it since. */
function unsavedOf(mailbox: Mailbox): Partial<SignatureDraft> | undefined {
  const kept = recall(unsavedKey(mailbox.id));
  if (!kept) return undefined;
  const { opened: before, ...draft } = JSON.parse(kept) as SignatureDraft & { opened?: SignatureDraft };
  if (!before) return draft;
  const stored = normalize(mailbox.signature ?? FIRST_SIGNATURE, accountOf(mailbox));
  return withChanges(stored, changesBetween(before, draft), { insist: true }).record;
}

const mailboxOf = (id: string): Mailbox | undefined => state.mailboxes.find((mailbox) => mailbox.id === id);
const accountOf = (mailbox: Mailbox): SignatureAccount => ({
  name: state.identity?.name || mailbox.displayName,
  email: mailbox.mailbox,
});

export const liveSignature = (id: string): SignatureDraft | undefined => (id === profile ? live : undefined);

export function openSignatureComposer(asked = speakingAs()): void {
  const mailbox = mailboxOf(asked);
  if (!mailbox) return;
  const dialog = $('#signatureDialog');
  // What is being written in it stays.
  const isShown = dialog.open && profile === mailbox.id;
  if (dialog.open && !isShown) keepUnsaved();
  const unsaved = unsavedOf(mailbox);
  profile = mailbox.id;
  if (!isShown) isChanged = dialog.open && !!unsaved;
  composer ??= create(mailbox);
  openFloatingWindow(dialog);
  standBesideMessage(dialog);
  if (isShown) return;
  opened = undefined;
  composer.open(mailbox.signature ?? FIRST_SIGNATURE, accountOf(mailbox));
  if (unsaved) composer.open(unsaved, accountOf(mailbox));
}

/** Up to this width the sheet lays it over the whole screen. */
const BY_SHEET = 700;

function standBesideMessage(dialog: HTMLDialogElement): void {
  const view = viewOf(dialog).width;
  const isCompanion = !!services.composer?.isOpen() && view > ALONE_UP_TO;
  dialog.classList.toggle(COMPANION, isCompanion);
  if (!isCompanion) return;
  const width = Math.min(WIDTH, view - 2 * MARGIN);
  services.composer?.makeRoom(MARGIN, view - width - 3 * MARGIN);
  dialog.classList.add('signature-dialog-moved');
  Object.assign(dialog.style, {
    inset: 'auto',
    margin: '0',
    left: `${Math.max(MARGIN, view - width - MARGIN)}px`,
    top: `${MARGIN}px`,
  });
  stayOnScreen(dialog);
}

function create(mailbox: Mailbox): SignatureComposer {
  const dialog = $('#signatureDialog');
  const tellDrawn = onceAFrame(() => tellOtherWindows('signature-drawn', { profile, draft: live }));
  const showInMessage = (draft?: SignatureDraft): void => {
    live = dialog.open ? draft : undefined;
    opened ??= live;
    services.composer?.renderComposeSignature();
    tellDrawn();
  };
  addEventListener('pagehide', () => {
    tellOtherWindows('signature-drawn', { profile });
    if (dialog.open) keepUnsaved();
  });
  dialog.addEventListener('input', () => {
    isChanged = true;
  });
  dialog.addEventListener('close', () => {
    keepUnsaved();
    if (isChanged) toast('Your changes are not saved. Open the signature again to go on with them.');
    isChanged = false;
    showInMessage();
    services.composer?.makeRoom(MARGIN);
  });
  const made = createSignatureComposer({
    root: $('#signatureComposerRoot'),
    signature: mailbox.signature ?? FIRST_SIGNATURE,
    account: accountOf(mailbox),
    async save(draft, { apply }) {
      const saved = profile;
      const before = opened;
      isChanged = false;
      const address = `/api/mailboxes/${encodeURIComponent(saved)}/signature`;
      const body = JSON.stringify({ ...withStored(draft, mailboxOf(saved)), ...(before && { changes: changesBetween(before, draft) }) });
      const put = () => api<{ signature: SignatureDraft }>(address, { method: 'PUT', body, signal: soonHeard(body.length) });
      const { signature } = await sendUntilHeard(put).catch((failure) => {
        if (saved === profile && dialog.open) isChanged = true;
        // It was closed, or shows another mailbox's, before this was known.
        else remember(unsavedKey(saved), JSON.stringify({ ...draft, opened: before }));
        throw failure;
      });
      remember(unsavedKey(saved), undefined);
      // Without further changes the composer shows the answer next.
      if (saved === profile) opened = isChanged ? draft : undefined;
      changeMailbox(saved, { signature });
      tellOtherWindows('record-saved', { record: `mailbox/${saved}` });
      services.composer?.renderComposeSignature({ changed: true });
      toast(apply ? 'Signature saved and applied' : 'Signature saved');
      return signature;
    },
    close: () => dialog.close(),
    preview: showInMessage,
    pickCloudImage: services.letter?.pickDoroVarezLogo,
  });
  bindFloatingHeaderDrag(dialog, { sheetUpTo: BY_SHEET });
  return made;
}
