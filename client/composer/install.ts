import { addToPage } from '#page/add-to-page.ts';
import { $ } from '#page/dom.ts';
import { closeOwnWindow } from '#page/own-windows/leave.ts';
import { openComposeWindow } from '#page/own-windows/open.ts';
import { APP_EMBED, APP_IN_PAGE } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { click } from '#page/wiring.ts';

const back = (): unknown => (services.composer ? services.composer.backFromCompose() : closeOwnWindow());

addToPage({
  launch: [
    {
      to: 'signature',
      when: 'any page',
      asked: (query) => query.get('signature') === '1',
      open: () => void setTimeout(() => services.composer?.openSignatureComposer?.()),
    },
    {
      to: 'compose',
      when: 'afterwards',
      asked: (query) => query.get('embed') === 'compose',
      open: async (query) => (await import('./open-from-launch.ts')).openComposeFromLaunch(query),
    },
  ],
  stepBack() {
    if (APP_EMBED !== 'mail' || !$('#composeDialog').open) return false;
    void services.composer?.backFromCompose();
    return true;
  },
  // The composer closes the window itself once the draft is kept.
  endWindow: { compose: back },
  controls: [click('[data-nav="compose"]', () => openComposeWindow())],
  personKnown() {
    $('#composeAiStatus').textContent = state.aiDraftAvailable
      ? 'GPT-4o mini is connected securely. It can research authorised workspace records, draft content, and recommend document or multi-user actions for your review.'
      : 'Z.U.N.T connection is not configured. Instructions will show a precise configuration error for the administrator.';
  },
  mailboxChanged({ mailbox }) {
    $('#composeMailbox').textContent = mailbox;
    services.composer?.renderComposeSignature?.();
  },
});

if (APP_IN_PAGE && APP_EMBED === 'compose') {
  document.addEventListener('zunt:before-close', (event) => {
    if (!services.composer || !$('#composeDialog').open) return;
    event.preventDefault();
    void services.composer.backFromCompose();
  });
}
