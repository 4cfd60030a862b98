// An application on its way to a company: where it stands, and the step at hand.
import type { CompanyApplication, CorporateState } from '#company/rules/records.ts';
import { fill, lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { api, keep } from './api.ts';
import { applicationCertificates } from './certificates/application-certificates.ts';
import { extractOf } from './extract.ts';
import { feesPart } from './fees.ts';
import { formPart } from './formation.ts';
import { ownersPart } from './owners.ts';
import { APPLY, page, reading, render } from './page.ts';
import { facts, lineOf } from './parts.ts';
import { recordHead } from './record-head.ts';
import { roadBar } from './road-bar.ts';
import { addressOf } from './rules/cards.ts';

interface Shown {
  application: CompanyApplication;
  register: CorporateState;
}

/** The box of an application that was sent. */
export const roadBox = (shown: Shown): HTMLElement =>
  lasting(`application-${shown.application.id}`, [], () => buildRoad(shown.application.id), shown);

function buildRoad(id: string): Part<Shown> {
  const node = h('section', { class: 'panel xr-box' });
  /** Where all steps say what happens. */
  const line = lineOf(id);
  return {
    node,
    show({ application, register }) {
      const { id, applicant, data, email, no, status } = application;
      const path = `${APPLY}/${encodeURIComponent(id)}`;
      if (!reading()) lookAtFees(application, path);
      fill(
        node,
        recordHead([data.issuer, no].filter(Boolean).join(' · '), 'plc'),
        roadBar(status),
        facts([
          ['Applicant', [applicant.name, addressOf(applicant, navigator.language)].filter(Boolean).join(' · ') || '—'],
          ['Your email', applicant.email || '—'],
          ['The company’s email', [email.address || '—', email.held && 'held until the fees are paid'].filter(Boolean).join(' · ')],
          ['Legal form', data.legalForm || '—'],
        ]),
        ownersPart(application, register, line, path),
        !!no && h('section', { class: 'xr-step', 'data-key': 'extract' }, h('h3', {}, 'Corporate register'), extractOf(application)),
        (status === 'saved' || status === 'paid') && applicationCertificates(application, path),
        status === 'saved' && feesPart(application, line, path),
        status === 'paid' && formPart(application, register, line),
        line,
      );
    },
  };
}

/**
 * A card can ask its holder back on a page of its bank, and a transfer comes in at another bank. Whoever returns finds out what became of
 * the payment, and the register does what follows from it.
 */
function lookAtFees({ id, status, paying, email }: CompanyApplication, path: string): void {
  const { payChecked } = page.state;
  const isOpen = (status === 'saved' && !!paying) || (status === 'paid' && !!email.held);
  if (!isOpen || payChecked[id]) return;
  payChecked[id] = true;
  void keep(() => api<CorporateState>(`${path}/pay/check`, {})).then(render, () => {});
}
