import { addToPage } from '#page/add-to-page.ts';
import { personSettled } from '#page/people/person-settled.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';
import type { SignatureDraft } from './services.ts';

const own = onFirstUse(() => import('./own-signature.ts'));
let live: typeof import('./own-signature.ts').liveSignature | undefined;
/** What a composer in another window shows. */
let drawnElsewhere: { profile: string; draft?: SignatureDraft } | undefined;

async function openSignatureComposer(profile?: string): Promise<void> {
  const { openSignatureComposer: open, liveSignature } = await own();
  live = liveSignature;
  await personSettled();
  open(profile);
}

/** Whoever presses their own name finds the way out there too. */
async function openOwn(): Promise<void> {
  await personSettled();
  // Without a mailbox there is no signature, but a way out and a password.
  if (state.identity && state.mailboxes.length === 0) {
    services.shell?.showView('settings');
    return;
  }
  const row = $('#signatureAccount');
  row.hidden = false;
  void services.account?.showAccount(row);
  await openSignatureComposer();
}

services.signature = {
  openSignatureComposer,
  liveSignature: (profile) => live?.(profile) ?? (drawnElsewhere?.profile === profile ? drawnElsewhere.draft : undefined),
  createSignatureComposer: async (host) => (await import('./bridge.ts')).createSignatureComposer(host),
};

hearOtherWindows('signature-drawn', (news) => {
  drawnElsewhere = news;
  services.composer?.renderComposeSignature();
});

addToPage({
  launch: [
    {
      to: 'signature',
      when: 'any page',
      asked: (query) => query.get('signature') === '1',
      open: () => void setTimeout(() => openSignatureComposer()),
    },
  ],
  controls: [
    click('#accountButton', openOwn),
    click('#signatureLauncher', () => openSignatureComposer()),
    click('#composeSignatureEdit', () => openSignatureComposer(services.composer?.writesAs())),
    {
      control: '#signatureDialog',
      event: 'close',
      action() {
        $('#signatureAccount').hidden = true;
      },
    },
    {
      control: '#signatureDialog',
      event: 'cancel',
      action(event) {
        event.preventDefault();
        $('#signatureDialog').close();
      },
    },
  ],
});
