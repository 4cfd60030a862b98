// The domains that a member's mailbox, or an address linked to it, can have.
import { api } from '#page/asking/api.ts';
import { preferredDomains } from '#page/page-settings.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { compareContactDomains, domainLight, type MailDomains } from './rules/mail-domains.ts';
import { state } from './state.ts';

const inOrder = compareContactDomains(preferredDomains);
const lightOf = (domain: string) => domainLight(domain, state.domainLights ?? {});
const isReady = (domain: string): boolean => lightOf(domain).ready;

/** Loads the domains; without an answer those known before stay. */
export async function loadContactDomains(): Promise<void> {
  const answer = await api<Partial<MailDomains>>('/api/domains').catch(() => undefined);
  if (answer) {
    state.availableDomains = answer.domains ?? [];
    state.domainLights = answer.lights ?? {};
  }
  populateLinkAddressDomains();
}

function domainOption(domain: string): HTMLOptionElement {
  const { ready, step } = lightOf(domain);
  return h('option', { value: domain, disabled: !ready }, ready ? `🟢 ${domain}` : `🔴 ${domain} - ${step}`);
}

/** Tells an administrator which domains wait for what. */
function renderDomainNote(note: HTMLElement, domains: readonly string[]): void {
  const waiting = state.identity?.isAdmin ? domains.filter((domain) => !isReady(domain)) : [];
  note.hidden = waiting.length === 0;
  note.replaceChildren(
    ...waiting.map((domain) =>
      h(
        'span',
        { class: 'domain-note-line' },
        `🔴 ${domain} - ${lightOf(domain).step} · `,
        h('a', { href: `/admin?${new URLSearchParams({ page: 'domains', domain })}`, target: '_top' }, 'Make ready'),
      ),
    ),
  );
}

function fill(select: HTMLSelectElement, domains: readonly string[], none: string, chosen: string | undefined): void {
  if (domains.length === 0) select.replaceChildren(h('option', { value: '', disabled: true, selected: true }, none));
  else select.replaceChildren(...domains.map(domainOption));
  select.value = chosen ?? '';
}

function populateLinkAddressDomains(): void {
  const select = $('#contactEditorLinkAddressDomain');
  const domains = [...(state.availableDomains ?? [])].sort(inOrder);
  renderDomainNote($('#contactEditorLinkDomainNote'), domains);
  const wanted = [select.value, $('#contactEditorAliasDomain').value].find((domain) => domains.includes(domain) && isReady(domain));
  fill(select, domains, 'No active domain', wanted ?? domains.find(isReady));
}

/** An existing mailbox's own domain stays on offer, also when the list no longer holds it. */
export function populateContactEditorAliasDomain(selectedDomain = ''): void {
  const known = state.availableDomains ?? [];
  const domains = [...new Set([...known, selectedDomain])].filter(Boolean).sort(inOrder);
  renderDomainNote($('#contactEditorAliasDomainNote'), [...known].sort(inOrder));
  const none = 'No domains registered — add one in Admin → Domains';
  fill($('#contactEditorAliasDomain'), domains, none, selectedDomain || domains.find(isReady));
}

/** The administration says when a domain has become ready. Called once. */
export function hearDomainChanges(): void {
  addEventListener('message', async ({ origin, data }: MessageEvent<{ source?: unknown; type?: unknown } | null>) => {
    if (origin !== location.origin || data?.source !== 'zunt-admin' || data.type !== 'refresh-contact-domains') return;
    if ($('#contactEditorAliasDomainField').hidden) return;
    const chosen = $('#contactEditorAliasDomain').value;
    await loadContactDomains();
    populateContactEditorAliasDomain(chosen);
  });
}
