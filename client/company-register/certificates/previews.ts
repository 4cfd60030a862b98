// What a visitor sees of the certificates that a company is given: the uploaded artwork, else the example company's own.
import { APPLICATION_KEYS, CAPITAL_KEYS, picked } from '#company/rules/application-fields.ts';
import type { CompanyApplication } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { drawExtract } from '../extract.ts';
import { page } from '../page.ts';
import { note } from '../parts.ts';
import { artworkUrl } from './scroller.ts';

/** The example of readers, as if it had been sent and saved. */
function exampleApplication(): CompanyApplication {
  const { demo, company } = page.config;
  const { savedAt, applicant, companyEmail, data, holders } = demo.plc;
  return {
    id: '',
    no: 'CR-000000',
    companyNumber: 'ENF-SBX-000000',
    status: 'saved',
    savedAt,
    updatedAt: savedAt,
    applicant,
    data: picked(data, APPLICATION_KEYS),
    email: { address: companyEmail },
    capital: picked(data, CAPITAL_KEYS),
    holders: holders.map((holder) => ({ id: '', email: '', ...holder })),
    design: '',
    designer: { own: false, left: 10 },
    zone: company.formation.zone,
  };
}

const artwork = (kind: string, name: string, look: string): HTMLImageElement =>
  h('img', { class: look, src: artworkUrl(kind), alt: `${name} · SAMPLE artwork`, width: 1414, height: 1000, 'data-kind': kind });

export function certificatePreviews(): HTMLElement {
  const register = artwork('company', 'Corporate Register Certificate', 'xr-live-company-preview');
  const extract = drawExtract(exampleApplication());
  // Neither is seen before it is known whether there is a picture.
  const show = (isThere: boolean): void => {
    register.hidden = !isThere;
    extract.hidden = isThere;
  };
  register.hidden = true;
  extract.hidden = true;
  register.addEventListener('load', () => show(true));
  register.addEventListener('error', () => show(false));

  const stock = artwork('stock', 'Stock Certificate', 'xr-live-stock-preview');
  stock.addEventListener('error', () => {
    const { stockFront } = page.config.certificates;
    if (!stock.src.endsWith(stockFront)) stock.src = stockFront;
  });
  return h(
    'section',
    { class: 'panel xr-box' },
    h('header', {}, h('h2', {}, 'Certificate previews')),
    h(
      'div',
      { class: 'xr-previews' },
      h('section', {}, h('h3', {}, 'Corporate Register Certificate'), register, extract),
      h('section', {}, h('h3', {}, 'Stock Certificate'), stock),
    ),
    note('SAMPLE · Final shareholder certificates follow company approval and fee payment.'),
  );
}
