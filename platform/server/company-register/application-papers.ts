// The certificates of a company that is applied for, from the day on which its owners are saved. Until the lawyers have accepted the company
// they are samples.
import { capitalOf } from '#company/rules/numbers.ts';
import type { CompanyApplication } from '#company/rules/records.ts';
import { stockKey } from '#company-register/rules/certificates.ts';
import { europe, ownedPart } from '#company-register/rules/numbers.ts';
import { officerNamed } from '../companies/board.ts';
import { divisionTitle } from '../companies/isic.ts';
import type { Look, Paper } from './artwork/paper.ts';
import { REGISTER_PAPER, stockFront, stockReverse } from './artwork/routes.ts';
import { cameraCode, factsRow, middle, type Stock, signatures, stamped, stockWords } from './certificate-words.ts';

const REGISTER = 'register';
const STOCK = /^stock-(\d{1,9})$/;
const DARK = '#20232b';

export interface CertificatePaper {
  key: string;
  title: string;
}

/** In the order in which they are shown. */
export const certificatesOf = ({ holders }: CompanyApplication): CertificatePaper[] =>
  holders.length === 0
    ? []
    : [
        { key: REGISTER, title: 'Corporate Register Certificate' },
        ...holders.map((holder, at) => ({ key: stockKey(holder, at), title: `Stock Certificate · ${holder.name}` })),
      ];

/** Whose stock certificate a key names, by the place among the owners. */
export const ownerPlace = (key: string): number | undefined => {
  const place = STOCK.exec(key)?.[1];
  return place === undefined ? undefined : Number(place);
};

export interface Sheet {
  paper: Paper;
  words: string;
}

const issuedOn = ({ acceptedAt, savedAt = '' }: CompanyApplication): string => (acceptedAt ?? savedAt).slice(0, 10);

/** What the certificate will say if nothing changes until the company is accepted. */
export function sampleStock(application: CompanyApplication, place: number): Stock | undefined {
  const { no, companyNumber, data, capital, holders, zone } = application;
  const holder = holders[place];
  if (!capital || !holder) return undefined;
  const { currency, shares, nominal } = capital;
  const money = (amount: string): string => `${currency} ${europe(amount)}`;
  const serial = `${no}-${String(place + 1).padStart(2, '0')}`;
  return {
    company: {
      name: data.issuer,
      legalForm: data.legalForm,
      jurisdiction: zone.countryName,
      registerNumber: companyNumber,
      folio: no,
      shares: europe(shares),
      nominal: money(nominal),
      capital: money(capitalOf(shares, nominal)),
      ...{ isin: '', cusip: '', lei: '' },
      sector: divisionTitle(data.isic),
      director: officerNamed('ceo'),
      secretary: officerNamed('clo'),
    },
    certificate: {
      serial,
      holder: holder.name,
      shares: europe(holder.shares),
      ownership: ownedPart(holder.shares, shares),
      issued: issuedOn(application),
    },
    record: [`ZUNT XCHG Register ${serial}`, data.issuer, 'SAMPLE'].join('\n'),
  };
}

/** Front and reverse. */
export function stockSheets(stock: Stock, look: Look, isSample: boolean): [front: Sheet, reverse: Sheet] {
  const { front, reverse } = stockWords(stock, look);
  const over = isSample ? stamped('SAMPLE', look) : '';
  return [
    { paper: stockFront(look), words: front + over },
    { paper: stockReverse(look), words: reverse + over },
  ];
}

export function registerSheet(application: CompanyApplication): Sheet | undefined {
  const { no, companyNumber, data, capital, holders, holderCount = holders.length, acceptedAt, zone, applicant } = application;
  if (!capital) return undefined;
  const { look } = REGISTER_PAPER;
  const money = (amount: string): string => `${capital.currency} ${europe(amount)}`;
  const words = [
    middle(data.issuer, 172.6, 69.3, look.ink, 'display'),
    middle('CORPORATE REGISTER CERTIFICATE', 210.3, 17, DARK, 'sans', { spacing: 5.1 }),
    middle([data.legalForm, zone.name, no].filter(Boolean).join(' · '), 245.4, 21.2),
    middle(companyNumber, 362, 50, look.ink, 'display', { most: 560 }),
    middle(`${europe(capital.shares)} shares      Nominal value: ${money(capital.nominal)} per share`, 462, 19.8),
    middle(`Total nominal share capital: ${money(capitalOf(capital.shares, capital.nominal))}`, 498, 19.8),
    middle('Entered in the', 552, 14.8, DARK, 'sans'),
    middle(zone.register, 600, 38, DARK, 'display'),
    factsRow(
      [
        ['Register no.', no],
        ['Company number', companyNumber],
        ['Entered', issuedOn(application)],
        ['Seat', `${zone.postalCode} ${zone.city}`],
        ['Beneficial owners', europe(String(holderCount))],
      ],
      651,
      look.ink,
    ),
    middle(divisionTitle(data.isic), 747.6, 17.7, DARK, 'italic', { most: 848 }),
    signatures([`Registrar · ${zone.name}`, `Applicant · ${applicant.name}`]),
    cameraCode(
      [`ZUNT XCHG Register ${no}`, data.issuer, acceptedAt ? `Issued ${issuedOn(application)}` : 'SAMPLE'].join('\n'),
      'Certificate verification',
    ),
  ];
  return { paper: REGISTER_PAPER, words: words.join('') + (acceptedAt ? '' : stamped('SAMPLE', look)) };
}
