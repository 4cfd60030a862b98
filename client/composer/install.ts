import type { MailSummary } from '#mail/services.ts';
import { addToPage } from '#page/add-to-page.ts';
import { openComposeWindow } from '#page/own-windows/open.ts';
import { APP_EMBED, APP_IN_PAGE } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { click } from '#page/wiring.ts';
import { $ } from './dom.ts';
import { type ComposeMessage, shownMessage } from './message.ts';
import { handOverCopies } from './sending/device-copies.ts';
import { readPlainText } from './text/plain-text.ts';

const composer = onFirstUse(() => import('./compose.ts'));
const history = onFirstUse(() => import('./people/history.ts'));

const backFromCompose = async (): Promise<void> => (await composer()).backFromCompose();

/** Once the list stands. */
async function rememberMessageRecipients(messages: readonly MailSummary[]): Promise<void> {
  const { rememberMessageRecipients: remember } = await history();
  remember(messages);
}

/** What stands in the text. Its pictures count: a file that came in while he worked would go with his answer. */
function standing(): string {
  const body = $('#composeBodyEditor');
  return [readPlainText(body), ...Array.from(body.querySelectorAll('img'), ({ src }) => src)].join();
}

/** The message that the assistant was told last, and its words: what he proposes is for these alone. */
let told: { message: ComposeMessage | undefined; subject: string; bodyHtml: string; text: string } | undefined;

services.composer = {
  prepare: composer,
  openCompose: async (...asked) => (await composer()).openCompose(...asked),
  composeWith: async (...asked) => (await composer()).composeWith(...asked),
  fillCompose: async (...asked) => (await composer()).fillCompose(...asked),
  openServerDraft: async (id) => void (await (await composer()).openServerDraft(id)),
  isOpen: () => $('#composeDialog').open,
  backFromCompose,
  writtenText: () => ({ subject: $('#composeSubject').value, text: readPlainText($('#composeBodyEditor')) }),
  draft() {
    const written = { subject: $('#composeSubject').value, bodyHtml: $('#composeBodyEditor').innerHTML };
    told = { ...written, message: shownMessage(), text: standing() };
    return written;
  },
  async applyProposal(proposal) {
    const meant = told;
    const { applyProposal } = await import('./text/assistant.ts');
    // Another message stands there by now, or its writer went on.
    if (!meant?.message || meant.message !== shownMessage() || meant.text !== standing()) return false;
    // A subject that was written meanwhile stays.
    const { subject, bodyHtml } = proposal;
    const isOwnSubject = subject !== undefined && $('#composeSubject').value !== meant.subject;
    if (isOwnSubject && bodyHtml === meant.bodyHtml) return false;
    applyProposal(isOwnSubject ? { bodyHtml } : proposal);
    return true;
  },
  rememberMessageRecipients: (messages) => void rememberMessageRecipients(messages).catch(() => {}),
  rememberRecipients: (people) => void history().then(({ rememberRecipients }) => rememberRecipients(people)),
  async requestZuntDraft(action, prompt, context) {
    const { requestZuntDraft } = await import('#page/asking/zunt-draft.ts');
    const { paragraphs, notes = [] } = await requestZuntDraft({ action, prompt, context });
    return { text: [...paragraphs, ...notes].join('\n\n') };
  },
  writesAs: () => shownMessage()?.profile,
  renderComposeSignature: (what) => void (shownMessage() && composer().then(({ showSignatureAgain }) => showSignatureAgain(what))),
  makeRoom: (left, width) => void composer().then(({ makeRoom }) => makeRoom(left, width)),
};

addToPage({
  launch: [
    {
      to: 'compose',
      when: 'afterwards',
      asked: (query) => query.get('embed') === 'compose',
      open: async (query) => (await import('./open-from-launch.ts')).openComposeFromLaunch(query),
    },
  ],
  stepBack() {
    if (APP_EMBED !== 'mail' || !$('#composeDialog').open) return false;
    void backFromCompose();
    return true;
  },
  signedInAgain: () => void (shownMessage() && composer().then(({ showSenderAgain }) => showSenderAgain())),
  started: () => void (APP_EMBED !== 'compose' && handOverCopies()),
  // The composer closes the window itself once the draft is kept.
  endWindow: { compose: backFromCompose },
  controls: [
    click('[data-nav="compose"]', () => {
      // On a phone the folders, in which it stands, would lie over the message.
      services.shell?.closeMobileNav();
      openComposeWindow();
    }),
    click('#composeTeamSend', () => services.messenger?.sendComposeToTeam()),
  ],
  personKnown() {
    $('#composeAiStatus').textContent = state.aiDraftAvailable
      ? 'GPT-4o mini is connected securely. It can research authorised workspace records, draft content, and recommend document or multi-user actions for your review.'
      : 'Z.U.N.T connection is not configured. Instructions will show a precise configuration error for the administrator.';
  },
});

if (APP_IN_PAGE && APP_EMBED === 'compose') {
  document.addEventListener('zunt:before-close', (event) => {
    if (!$('#composeDialog').open) return;
    event.preventDefault();
    void backFromCompose();
  });
}
