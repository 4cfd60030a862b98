// The signature of a colleague's mailbox, laid out beside their contact.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { toast } from '#page/drawing/toast.ts';
import { changeMailbox } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import type { SignatureComposer, SignatureDraft } from '#signature/services.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';
import { contactAsTyped } from '../editor.ts';
import { contactAlignedSignature } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { mailbox, readConfig, say, thisCard, writeProfile } from './open-mailbox.ts';

let composer: SignatureComposer | undefined;
/** Whose signature the composer shows, whatever contact is open by then. */
let shown = { id: '', isOpen: thisCard() };
let live: SignatureDraft | undefined;
/** Something was changed since it was opened or saved. */
let isChanged = false;

/** What was written of a signature and not saved stays with it in this tab. */
const unsavedKey = (id: string): string => ownKey('zunt-colleague-signature:') + id;
function keepUnsaved(): void {
  if (shown.id) rememberForTab(unsavedKey(shown.id), isChanged && live ? JSON.stringify(live) : undefined);
}

async function installContactProvisionSignatureComposer(): Promise<SignatureComposer> {
  const dialog = $('#contactProvisionSignatureDialog');
  if (!composer) {
    dialog.addEventListener('input', () => {
      isChanged = true;
    });
    dialog.addEventListener('close', () => {
      keepUnsaved();
      if (isChanged) toast('Your changes are not saved. Open the signature again to go on with them.');
      isChanged = false;
    });
    addEventListener('pagehide', () => dialog.open && keepUnsaved());
  }
  composer ??= await services.signature!.createSignatureComposer({
    root: $('#contactProvisionSignatureComposer'),
    preview(draft) {
      live = draft;
    },
    async save(draft) {
      const { id, isOpen } = shown;
      isChanged = false;
      const write = async (): Promise<SignatureDraft | undefined> => {
        const { profiles, revisions } = await readConfig(id);
        if (!profiles[id]) throw new Error('Save the mailbox before editing its signature.');
        const profile = { ...profiles[id], signature: draft };
        return (await writeProfile(id, { profile, revision: revisions.profiles })).profiles[id]!.signature;
      };
      const signature = await write().catch((failure) => {
        if (shown.id === id && dialog.open) isChanged = true;
        else rememberForTab(unsavedKey(id), JSON.stringify(draft));
        throw failure;
      });
      rememberForTab(unsavedKey(id), undefined);
      if (state.mailboxes.some((own) => own.id === id)) {
        changeMailbox(id, { signature });
        tellOtherWindows('record-saved', { record: `mailbox/${id}` });
        services.composer?.renderComposeSignature({ changed: true });
      }
      if (isOpen()) say('Signature saved.');
      toast(isOpen() ? 'Signature saved' : 'Signature saved, but the editor has since moved to a different mailbox.');
      return signature;
    },
    close: () => dialog.close(),
    pickCloudImage: services.letter?.pickDoroVarezLogo,
  });
  return composer;
}

/** Its owner may have changed it since the contact was opened, so it is read anew. */
export async function editSignature(): Promise<void> {
  const next = { id: mailbox.id, isOpen: thisCard() };
  const dialog = $('#contactProvisionSignatureDialog');
  try {
    const profile = (await readConfig()).profiles[next.id];
    const opened = await installContactProvisionSignatureComposer();
    if (!next.isOpen() || !profile) return;
    const isShown = dialog.open && shown.id === next.id;
    if (dialog.open && !isShown) keepUnsaved();
    shown = next;
    openFloatingWindow(dialog);
    // What is being written in it stays.
    if (isShown) return;
    const { displayName: name, senderAddress: email } = profile;
    const kept = recallForTab(unsavedKey(next.id));
    isChanged = !!kept;
    opened.open(contactAlignedSignature(profile.signature, contactAsTyped()), { name, email });
    if (kept) opened.open(JSON.parse(kept) as SignatureDraft, { name, email });
  } catch (failure) {
    if (next.isOpen()) say((failure as Error).message, true);
  }
}
