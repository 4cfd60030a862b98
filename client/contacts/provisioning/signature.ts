// The signature of a colleague's mailbox, laid out beside their contact.
import { changeMailbox } from '#page/person.ts';
import { services } from '#page/services.ts';
import { toast } from '#page/toast.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import type { SignatureComposer } from '#signature/services.ts';
import { openFloatingWindow } from '#windows/window-stack.ts';
import { $ } from '../dom.ts';
import { contactAsTyped } from '../editor.ts';
import { contactAlignedSignature } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { mailbox, readConfig, say, thisCard, writeProfile } from './open-mailbox.ts';

let composer: SignatureComposer | undefined;
/** Whose signature the composer shows, whatever contact is open by then. */
let shown = { id: '', isOpen: thisCard() };

async function installContactProvisionSignatureComposer(): Promise<SignatureComposer> {
  const dialog = $('#contactProvisionSignatureDialog');
  composer ??= await services.signature!.createSignatureComposer({
    root: $('#contactProvisionSignatureComposer'),
    async save(draft) {
      const { id, isOpen } = shown;
      const { profiles, revisions } = await readConfig(id);
      if (!profiles[id]) throw new Error('Save the mailbox before editing its signature.');
      const profile = { ...profiles[id], signature: draft };
      const { signature } = (await writeProfile(id, { profile, revision: revisions.profiles })).profiles[id]!;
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
    shown = next;
    openFloatingWindow(dialog);
    // What is being written in it stays.
    if (isShown) return;
    const { displayName: name, senderAddress: email } = profile;
    opened.open(contactAlignedSignature(profile.signature, contactAsTyped()), { name, email });
  } catch (failure) {
    if (next.isOpen()) say((failure as Error).message, true);
  }
}
