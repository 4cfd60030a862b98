// The light beside the address of a new mailbox: whether somebody else has it.
import { api } from '#page/asking/api.ts';
import { services } from '#page/services.ts';
import { newest } from '#ui/newest.ts';
import { $ } from '../dom.ts';
import type { AliasAvailability } from '../rules/provisioning.ts';
import { thisCard } from './open-mailbox.ts';

const PAUSE_MS = 400;
const checks = newest();
let pause: ReturnType<typeof setTimeout> | undefined;

/** Without words nothing is known yet. */
export function showAddressLight(is: '' | 'free' | 'taken' = '', words = ''): void {
  const light = $('#contactEditorAliasDot');
  light.classList.toggle('is-free', is === 'free');
  light.classList.toggle('is-taken', is === 'taken');
  light.ariaLabel = words || 'Not checked yet';
  light.title = words;
}

/** What a colour alone would not say. */
function sayOfAddress(words: string): void {
  const line = $('#contactEditorAliasStatus');
  line.textContent = words;
  line.hidden = !words;
}

/** Asks the server once somebody pauses in typing. `profile` is the mailbox that the address is for, if there is one. */
export function checkContactAlias(profile = ''): void {
  clearTimeout(pause);
  const [wanted, isOpen] = [checks(), thisCard()];
  showAddressLight();
  sayOfAddress('');
  const alias = $('#contactEditorAliasLocalPart').value.trim().toLowerCase();
  const domain = $('#contactEditorAliasDomain').value;
  if (!alias || !domain) return;
  const ask = (): Promise<AliasAvailability> =>
    services.contacts?.registrationMode
      ? api('/api/zuvedizuz/alias', { method: 'POST', body: JSON.stringify({ alias }) })
      : api(`/admin/api/address-available?${new URLSearchParams({ address: `${alias}@${domain}`, profile })}`);
  pause = setTimeout(async () => {
    const answer = await ask().catch(() => undefined);
    if (!answer || !wanted() || !isOpen()) return;
    const { available, address, reason } = answer;
    sayOfAddress(reason);
    showAddressLight(available ? 'free' : 'taken', reason || (available ? `${address} is available` : 'Not available'));
  }, PAUSE_MS);
}

/** Whoever types the whole address has chosen its domain, too. */
$('#contactEditorAliasLocalPart').addEventListener('change', ({ currentTarget }) => {
  const field = currentTarget as HTMLInputElement;
  const domains = $('#contactEditorAliasDomain');
  const [name = '', domain] = field.value.trim().toLowerCase().split('@');
  if (![...domains.options].some(({ value, disabled }) => value === domain && !disabled)) return;
  field.value = name;
  domains.value = domain!;
  field.dispatchEvent(new Event('input', { bubbles: true }));
});
