// Links an address of another provider to the active mailbox. The server finds the provider's servers where it can, and asks for them
// where it can't.
import './accounts.css';
import { ApiError, api } from '#page/asking/api.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { afterChoice } from '#ui/after-choice.ts';
import { beginIn } from '#ui/begin-in.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';
import { isProvider, type MailServerSettings, providerOf, shownReason } from '../rules/outside-accounts.ts';
import { state } from '../state.ts';
import { loadExternalMailAccounts, tellAccountStatus } from './account-list.ts';

const dialog = $('#addAccountDialog');
const own = <Found extends HTMLElement = HTMLInputElement>(name: string): Found => dialog.querySelector<Found>(`[data-own="${name}"]`)!;
const boxes = (): HTMLInputElement[] => [...dialog.querySelectorAll<HTMLInputElement>('form input')];

const linked = requestIds();
let provider = providerOf('');
let activating = false;

function tell(message: string, isError = false): void {
  const line = own('status');
  line.textContent = message;
  line.className = isError ? 'identity-status error' : 'identity-status';
  if (isError) line.scrollIntoView({ block: 'nearest' });
}

/** Shows the boxes of a provider; without one, the choice alone. */
function choose(name: string): void {
  provider = providerOf(name);
  own('provider').value = isProvider(name) ? name : '';
  own('form').hidden = !isProvider(name);
  tell('');
  clear();
  own('email').placeholder = provider.example;
  own('password').placeholder = provider.appPassword ? 'App password' : 'Password';
  own('repeat').placeholder = provider.appPassword ? 'Repeat app password' : 'Repeat password';
  own('kind').parentElement!.hidden = !!provider.exchange;
  if (provider.exchange) showServers();
}

function clear(): void {
  for (const box of boxes()) box.value = '';
  own('servers').hidden = true;
}

function showServers(suggested: { imap?: { host?: string }; smtp?: { host?: string } } = {}): void {
  // What somebody typed there stays.
  if (!own('servers').hidden) return;
  own('servers').hidden = false;
  own('kind').value = provider.exchange ? 'exchange' : 'imap';
  Object.assign(own('imapPort'), { value: '993' });
  Object.assign(own('smtpPort'), { value: '587' });
  own('imapHost').value = suggested.imap?.host ?? '';
  own('smtpHost').value = suggested.smtp?.host ?? '';
  showKind();
}

function showKind(): void {
  const isExchange = own('kind').value === 'exchange';
  for (const part of dialog.querySelectorAll<HTMLElement>('.own-email-imap')) part.hidden = isExchange;
  for (const part of dialog.querySelectorAll<HTMLElement>('.own-email-exchange')) part.hidden = !isExchange;
}

function servers(): MailServerSettings | undefined {
  if (provider.servers) return provider.servers;
  if (own('servers').hidden) return undefined;
  const text = (name: string): string => own(name).value.trim();
  const username = text('username') || undefined;
  if (text('kind') === 'exchange') return { exchange: { host: text('exchangeHost') }, username };
  const server = (kind: 'imap' | 'smtp') => ({ host: text(`${kind}Host`), port: Number(text(`${kind}Port`)) });
  return { imap: server('imap'), smtp: server('smtp'), username };
}

async function activate(): Promise<void> {
  const { profile } = state;
  if (!profile || activating) return;
  const email = own('email').value.trim().toLowerCase();
  const password = own('password').value;
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) return tell('Enter the email address', true);
  if (!password) return tell('Enter the password', true);
  if (password !== own('repeat').value) return tell('The two passwords are not the same.', true);
  activating = true;
  own<HTMLButtonElement>('activate').disabled = true;
  tell('Activating…');
  /** Another address may be written there by now. */
  const isUntouched = (): boolean => own('email').value.trim().toLowerCase() === email && own('password').value === password;
  try {
    const path = `/api/mailboxes/${encodeURIComponent(profile)}/external-accounts`;
    const account = { email, password, servers: servers() };
    await sendOnce(linked, [path, email], (requestId) => api(path, { method: 'POST', body: JSON.stringify({ ...account, requestId }) }));
    if (state.profile !== profile) return;
    tell('');
    if (isUntouched()) {
      clear();
      dialog.close();
    }
    tellAccountStatus(`Activated ${email}`, 'success');
    await loadExternalMailAccounts();
  } catch (failure) {
    if (state.profile !== profile) return;
    if (!dialog.open || !isUntouched()) return tellAccountStatus(`${email}: ${shownReason((failure as Error).message)}`, 'error');
    if (failure instanceof ApiError && failure.code === 'needs_server_settings') showServers(failure.payload.suggestedServers as object);
    tell(shownReason((failure as Error).message), true);
  } finally {
    activating = false;
    own<HTMLButtonElement>('activate').disabled = false;
  }
}

const afterProvider = afterChoice(own('provider'), () => beginIn(own('form')));
own('provider').addEventListener('change', () => {
  choose(own('provider').value);
  afterProvider();
});
own('kind').addEventListener('change', showKind);
// The servers of another address are looked for anew.
own('email').addEventListener('input', () => {
  if (!provider.exchange) own('servers').hidden = true;
});
own('form').addEventListener('submit', (event) => {
  event.preventDefault();
  void activate();
});
own('close').addEventListener('click', () => dialog.close());

export function openAddAccount(): void {
  choose('');
  openFloatingWindow(dialog);
}
