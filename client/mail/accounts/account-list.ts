// The addresses that a mailbox can also send from, as the address book lists them: those of the person's own mailbox, and those of the
// mailbox in the contact editor.
import './accounts.css';
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { changeMailbox } from '#page/people/person.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { isInSight } from '#ui/in-sight.ts';
import { newest } from '#ui/newest.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import type { ExternalAccountsAnswer, ExternalMailAccount } from '../rules/outside-accounts.ts';
import { state } from '../state.ts';

const accountsPath = (profile: string, id?: string): string =>
  `/api/mailboxes/${encodeURIComponent(profile)}/external-accounts${id ? `/${encodeURIComponent(id)}` : ''}`;
const put = (path: string, body: object) =>
  sendUntilHeard(() => api(path, { method: 'PUT', body: JSON.stringify(body), signal: soonHeard() }));
const remove = (profile: string, id: string) =>
  sendUntilHeard(() => api(accountsPath(profile, id), { method: 'DELETE', signal: soonHeard() }));

/** Says in the list's own line what became of a press. */
export function tellAccountStatus(message: string, kind: '' | 'success' | 'error' = ''): void {
  for (const line of $$('#externalMailAccountStatus')) {
    line.textContent = message;
    line.className = `identity-status ${kind}`.trim();
  }
  // Below a long card, or while a contact is open, nobody would see it.
  if (message && !$$('#externalMailAccountStatus').some(isInSight)) toast(message, kind === 'error' ? kind : '');
}

const reads = newest();

/** Lists the addresses of the active mailbox. */
export async function loadExternalMailAccounts(): Promise<void> {
  const [list] = $$('#externalMailAccountList');
  const { profile } = state;
  const wanted = reads();
  const answer = await (profile ? api<ExternalAccountsAnswer>(accountsPath(profile)).catch(() => undefined) : undefined);
  if (!list || !wanted() || state.profile !== profile) return;
  if (!answer) {
    list.replaceChildren();
    return;
  }
  const senders = (answer.accounts ?? []).filter(({ active }) => active);
  changeMailbox(profile, { linkedAddresses: senders.map(({ email }) => email) });
  renderExternalMailAccountList(list, profile, answer);
}

function renderExternalMailAccountList(
  list: HTMLElement,
  profile: string,
  { accounts = [], defaultSendAddress }: ExternalAccountsAnswer,
): void {
  const mailbox = state.mailboxes.find(({ id }) => id === profile);
  const primary = mailbox?.senderAddress || mailbox?.mailbox;
  const chosen = defaultSendAddress || primary;
  /** Does something on the server, and shows what there is afterwards. */
  const change = async (work: () => Promise<unknown>, done = ''): Promise<void> => {
    try {
      await work();
      tellAccountStatus(done);
    } catch (failure) {
      tellAccountStatus((failure as Error).message, 'error');
    }
    if (state.profile === profile) await loadExternalMailAccounts();
  };
  const row = (address: string, about: string, account?: ExternalMailAccount): HTMLElement => {
    const choose = h('input', {
      type: 'radio',
      name: 'externalMailAccountDefault',
      'aria-label': `Use ${address} as the default send-from address`,
      checked: address === chosen,
      disabled: mailbox?.isOthers || (account && !account.active),
      onchange: () =>
        void change(() => put(`/api/mailboxes/${encodeURIComponent(profile)}/default-send-address`, { address: account ? address : '' })),
    });
    return h(
      'div',
      { class: `external-mail-account ${account?.active === false ? 'external-mail-account-inactive' : ''}`.trim() },
      h('label', {}, choose, h('span', {}, address), h('small', {}, about)),
      account &&
        !mailbox?.isOthers && [
          button(account.active ? 'Pause' : 'Reactivate', address, () => {
            const other = `${account.active ? 'Reactivate' : 'Pause'} ${address}`;
            goOnAt(() => list.querySelector(`[aria-label="${CSS.escape(other)}"]`));
            return change(() => put(`${accountsPath(profile, account.id)}/active`, { active: !account.active }));
          }),
          button('Remove', address, () => change(() => remove(profile, account.id), 'Account removed')),
        ],
    );
  };
  const rows = [
    ...(primary ? [row(primary, 'Primary mailbox')] : []),
    ...accounts.map((account) => row(account.email, account.active ? 'Mail' : 'Inactive', account)),
  ];
  list.replaceChildren(...(rows.length > 0 ? rows : [h('p', { class: 'quiet' }, 'No external accounts linked yet.')]));
}

function button(what: 'Pause' | 'Reactivate' | 'Remove', address: string, press: () => unknown): HTMLElement {
  const symbol = ({ Pause: 'i-pause', Reactivate: 'i-play', Remove: 'i-x' } as const)[what];
  return h(
    'button',
    { type: 'button', class: 'icon-button', title: what, 'aria-label': `${what} ${address}`, onclick: press },
    icon(symbol),
  );
}

const editorReads = newest();
/** Whose addresses the contact editor shows. */
let shownThere = '';

/** Lists the addresses of the mailbox that the contact editor shows; without one there are none. */
export async function loadLinkedAddressesForEditor(profile: string): Promise<void> {
  const [list] = $$('#contactEditorLinkedAddressList');
  const wanted = editorReads();
  shownThere = profile;
  const answer = await (profile ? api<ExternalAccountsAnswer>(accountsPath(profile)).catch(() => undefined) : undefined);
  if (list && wanted()) list.replaceChildren(...(answer?.accounts ?? []).map((account) => linkedAddress(account, profile)));
}

function linkedAddress({ id, email, inHouse, operative, operativeReason }: ExternalMailAccount, profile: string): HTMLElement {
  const light = operative ? 'Operative' : 'Not operative';
  const unlink = async (): Promise<void> => {
    try {
      await remove(profile, id);
      if (shownThere === profile) await loadLinkedAddressesForEditor(profile);
    } catch (failure) {
      if (shownThere !== profile) toast(`${email}: ${(failure as Error).message}`, 'error');
      else for (const line of $$('#contactEditorLinkAddressStatus')) line.textContent = (failure as Error).message;
    }
  };
  return h(
    'div',
    { class: 'external-mail-account' },
    h('i', { class: operative ? 'alias-light-ok' : 'alias-light-off', role: 'img', title: light, 'aria-label': light }),
    h('span', {}, email),
    h('small', {}, operativeReason || (inHouse ? '' : 'Outside account')),
    button('Remove', email, unlink),
  );
}
