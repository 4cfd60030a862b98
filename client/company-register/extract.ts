// The register's extract of an application: what stands in the register, to read and to print.
import type { CompanyApplication } from '#company/rules/records.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { page } from './page.ts';
import { day, facts, table } from './parts.ts';
import { printSheets } from './print.ts';
import { addressOf } from './rules/cards.ts';
import { capitalOf, europe, grouped, ownedPart } from './rules/numbers.ts';

const joined = (parts: readonly (string | undefined)[], by = ' · '): string => parts.filter(Boolean).join(by);

/** For 100000 shares of 1.00: "CHF 100.000,00 in 100.000 ordinary shares of CHF 1,00". */
function capitalText({ capital }: CompanyApplication): string | undefined {
  if (!capital) return undefined;
  const { currency, shares, nominal, shareType } = capital;
  const amount = europe(capitalOf(shares || '0', nominal) ?? '');
  return `${currency} ${amount} in ${grouped(shares)} ${(shareType || 'Ordinary shares').toLowerCase()} of ${currency} ${europe(nominal)}`;
}

const sectorOf = (code: string): string | undefined => {
  const division = page.config.company.isic.flatMap(({ divisions }) => divisions).find((one) => one.code === code);
  return division && `ISIC ${division.code} · ${division.title}`;
};

export const extractOf = (application: CompanyApplication): HTMLElement =>
  lasting(`extract-${application.id}`, [JSON.stringify(application)], () => ({ node: drawExtract(application) }));

const factsOf = (application: CompanyApplication): [label: string, text: string | undefined][] => {
  const { data, email } = application;
  const zone = application.zone ?? page.config.company.formation.zone;
  return [
    ['Company', data.issuer],
    ['Short name', data.issuerShort],
    ['Legal form', data.legalForm],
    ['Registered office', joined([zone.address, joined([zone.postalCode, zone.city], ' '), zone.countryName], ', ')],
    ['Email', email.address],
    ['Industry sector', sectorOf(data.isic)],
    ['Share capital', capitalText(application)],
    ['Object', data.description],
  ];
};

function owners({ holders, holderCount = 0, capital }: Pick<CompanyApplication, 'holders' | 'holderCount' | 'capital'>): HTMLElement[] {
  const rows = holders.map(({ name, address, shares }) => ({
    cells: [name, address || '—', grouped(shares), ownedPart(shares, capital?.shares ?? '')],
  }));
  const others = holderCount - holders.length;
  return [
    table(['Name', 'Address', 'Shares', 'Share'], rows, 'None yet.', 'xr-cards'),
    ...(others > 0 ? [h('p', {}, `And ${grouped(String(others))} others, as the corporate report lists them.`)] : []),
  ];
}

/** What the company wants to be, beside what it is: nothing of it is in the register yet. */
function proposals(application: CompanyApplication): HTMLElement | false {
  const { proposed, holders } = application;
  if (!proposed) return false;
  const known = new Map(factsOf(application));
  const other = factsOf({ ...application, ...proposed }).filter(([label, text]) => text !== known.get(label));
  const areOwnersOther = !isSame(holders, proposed.holders);
  return (
    (other.length > 0 || areOwnersOther) &&
    h(
      'section',
      { class: 'xr-proposed', 'aria-label': 'Proposed' },
      h('h4', {}, 'Proposed'),
      h('p', { class: 'xr-note' }, `This holds once ${page.config.company.lawFirm} has accepted the company.`),
      facts(other.map(([label, text]) => [label, text || '—'])),
      areOwnersOther && [h('h4', {}, 'Beneficial owners'), ...owners(proposed)],
    )
  );
}

export function drawExtract(application: CompanyApplication): HTMLElement {
  const { no, companyNumber, status, applicant, savedAt, formedAt } = application;
  const zone = application.zone ?? page.config.company.formation.zone;
  const isFormed = status === 'formed';
  const extract = h(
    'article',
    { class: 'xr-extract', 'aria-label': 'Corporate register extract' },
    h(
      'header',
      {},
      h('p', { class: 'kicker' }, zone.register),
      h('h3', {}, 'Corporate Register · Extract'),
      h('p', {}, h('strong', {}, no), ` · ${companyNumber}`),
      h('span', { class: isFormed ? 'xr-stamp is-formed' : 'xr-stamp' }, isFormed ? 'Formed' : 'Not registered'),
    ),
    facts(factsOf(application)),
    h('h4', {}, 'Beneficial owners'),
    owners(application),
    h('h4', {}, 'Applicant'),
    h('p', {}, joined([applicant.name, addressOf(applicant, navigator.language), applicant.email])),
    h(
      'footer',
      {},
      h('p', {}, joined([savedAt && `Saved on ${day(savedAt)}`, isFormed && formedAt ? `formed on ${day(formedAt)}` : undefined])),
      h('p', {}, 'Sandbox: kept on ZUNT Land for evaluation. Nothing here is filed with a register or has legal effect.'),
    ),
  );
  return h(
    'div',
    { class: 'xr-extract-frame' },
    extract,
    h(
      'button',
      { class: 'button', type: 'button', 'data-reads': '', onclick: () => void printSheets([extract], 'is-extract') },
      icon('i-printer'),
      'Print',
    ),
    proposals(application),
  );
}
