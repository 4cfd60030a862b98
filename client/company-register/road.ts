// An application on its way to a company: where it stands, and the step at hand.
import type { CompanyApplication, CorporateState } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { api, keep } from './api.ts';
import { extractOf } from './extract.ts';
import { feesPart } from './fees.ts';
import { formPart } from './formation.ts';
import { ownersPart } from './owners.ts';
import { APPLY, page, reading, render } from './page.ts';
import { facts, message } from './parts.ts';
import { recordHead } from './record-head.ts';
import { roadBar } from './road-bar.ts';
import { addressOf } from './rules/cards.ts';

export const pathOf = ({ id }: CompanyApplication): string => `${APPLY}/${encodeURIComponent(id)}`;

/** The box of an application that was sent. */
export function roadBox(application: CompanyApplication, register: CorporateState): HTMLElement {
  const { applicant, data, email, no, status } = application;
  const path = pathOf(application);
  if (status === 'saved' && application.paying && !reading()) void checkAfterReturn(application.id, path);
  const line = message();
  const isRegistered = !!no && h('section', { class: 'xr-step' }, h('h3', {}, 'Corporate register'), extractOf(application));
  return h(
    'section',
    { class: 'panel xr-box' },
    recordHead([data.issuer, no].filter(Boolean).join(' · '), 'plc'),
    roadBar(status),
    facts([
      ['Applicant', [applicant.name, addressOf(applicant, navigator.language)].filter(Boolean).join(' · ') || '—'],
      ['Your email', applicant.email || '—'],
      ['The company’s email', email.address || '—'],
      ['Legal form', data.legalForm || '—'],
    ]),
    ownersPart(application, register, line, path),
    isRegistered,
    status === 'saved' && feesPart(application, line, path),
    status === 'paid' && formPart(application, register, line),
    line,
  );
}

/** A card can ask its holder back on a page of its bank. Whoever returns from there finds out what became of the payment. */
async function checkAfterReturn(id: string, path: string): Promise<void> {
  const { payChecked } = page.state;
  if (payChecked[id]) return;
  payChecked[id] = true;
  // Whoever pays again is told what became of the first payment; until there is news, their card may be half typed.
  const register = await keep(() => api<CorporateState>(`${path}/pay/check`, {})).catch(() => undefined);
  if (register && register.applications.find((one) => one.id === id)?.status !== 'saved') render();
}
