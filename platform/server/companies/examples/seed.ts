// Example companies: one on its way, with books, staff and papers, and for busy members one with 20,000 lines in its journal.
import { randomUUID } from 'node:crypto';
import { FILING, RESOLUTION } from '#company/rules/records.ts';
import { inOneStep } from '../../base/data/database.ts';
import type { Platform } from '../../base/platform.ts';
import { EXAMPLE_PEOPLE } from '../../identity/identity.ts';
import { examplePdf } from '../../mail/examples/pdf.ts';
import { BOARD, holdMeeting, writeFormation, ZONE } from '../board.ts';
import { runAudit } from '../books/audits.ts';
import { today } from '../books/day.ts';
import { postEntry } from '../books/journal.ts';
import { keepDocument } from '../documents.ts';
import { payRun, runPayroll, runsOf } from '../payroll/runs.ts';
import { addEmployee } from '../payroll/staff.ts';
import { addCompany, companyById } from '../store.ts';

const DAY = 86_400_000;
const dayBefore = (days: number): string => new Date(Date.now() - days * DAY).toISOString().slice(0, 10);

/** What was booked, with its account, the bank or the creditors against it, and how many days ago. */
type Booking = [description: string, debit: string, credit: string, cents: number, daysAgo: number];

const BOOKINGS: Booking[] = [
  ['Share capital paid in', '1000', '3000', 100_000_00, 170],
  ['Ovens and counters', '1500', '1000', 18_400_00, 161],
  ['Rent, harbour workshop', '6000', '1000', 2_400_00, 150],
  ['Sale of two kitchens', '1200', '4000', 19_860_00, 133],
  ['Timber and hinges', '1400', '2000', 9_385_00, 121],
  ['Payment from Harbour Estates', '1000', '1200', 19_860_00, 118],
  ['Rent, harbour workshop', '6000', '1000', 2_400_00, 90],
  ['Notary, formation', '6300', '1000', 1_480_00, 83],
  ['Paid: timber and hinges', '2000', '1000', 5_425_00, 77],
  ['Sale of three kitchens', '1200', '4000', 25_726_53, 64],
  ['Insurance of the workshop', '6600', '1000', 1_128_40, 58],
  ['Rent, harbour workshop', '6000', '1000', 2_400_00, 29],
];

const STAFF = [
  ['Elena Rossi', 'elena@lantern.example', 'Designer', '4200.00', 165],
  ['Jonas Weber', 'second@zunt.example', 'Head of workshop', '4800.00', 165],
  ['Samira Haddad', 'samira@lantern.example', 'Joiner', '3180.00', 110],
] as const;

const paper = (title: string, lines: string[]): Buffer =>
  examplePdf({
    texts: [
      { x: 104, y: 90, text: title, size: 16, bold: true },
      ...lines.map((text, index) => ({ x: 56, y: 160 + index * 20, text, size: 11 })),
    ],
    rules: [130],
  });

export function seedCompanies(platform: Platform): void {
  const { database } = platform;
  const [anna, jonas] = EXAMPLE_PEOPLE;
  const holder = (name: string, email: string, shares: string) => ({ id: randomUUID(), name, email, address: 'Vienna, Austria', shares });
  const id = addCompany(database, anna!.id, {
    symbol: 'LNTK',
    data: {
      issuer: 'Lantern Kitchens',
      issuerShort: 'Lantern',
      legalForm: 'Public limited company (PLC)',
      institutionType: 'Limited company',
      institutionStatus: 'Active',
      companyNumber: 'ZL-2026-0431',
      founded: dayBefore(175),
      street: 'Lantern Quay 14',
      postalCode: '1020',
      city: 'Vienna',
      domicile: 'AT',
      phone: '+43 1 555 0142',
      email: 'office@lantern.example',
      currency: 'EUR',
      shares: '1000000',
      nominal: '0.10',
      shareType: 'Ordinary shares',
      isic: '31',
      description: 'Kitchens for small homes, built in a workshop by the harbour.',
    },
    holders: [holder(anna!.name, anna!.email, '600000'), holder(jonas!.name, jonas!.email, '400000')],
    splits: [
      { from: '1000', to: '1000000', nominalBefore: '100.00', nominalAfter: '0.10', at: new Date(Date.now() - 40 * DAY).toISOString() },
    ],
    board: BOARD,
    formation: { zone: ZONE.name },
  });
  const company = () => companyById(database, id)!;
  writeFormation(platform, company());
  holdMeeting(platform, company(), 'Take on a second joiner for the spring orders');
  const extract = paper('Register extract', ['Lantern Kitchens', 'Company number ZL-2026-0431', 'Vienna, Austria']);
  keepDocument(platform, id, { kind: 'register-extract', name: 'register-extract.pdf', content: extract }, Date.now() - 120 * DAY);
  const lease = paper('Lease', ['Harbour workshop, Lantern Quay 14', 'EUR 2,400.00 a month', 'From the first day of the month']);
  keepDocument(platform, id, { kind: 'contract', name: 'lease-harbour-workshop.pdf', content: lease }, Date.now() - 150 * DAY);
  const filing = paper('Confirmation', ['The share conversion of Lantern Kitchens is entered.', '1,000 shares became 1,000,000 shares.']);
  keepDocument(platform, id, { kind: FILING, name: 'share-conversion.pdf', content: filing }, Date.now() - 20 * DAY);

  for (const [description, debit, credit, cents, daysAgo] of BOOKINGS) {
    const lines = [
      { account: debit, debit: cents, credit: 0 },
      { account: credit, debit: 0, credit: cents },
    ];
    postEntry(database, id, { date: dayBefore(daysAgo), description, lines });
  }
  for (const [name, email, position, gross, daysAgo] of STAFF) {
    addEmployee(database, id, { name, email, position, type: 'permanent', start: dayBefore(daysAgo), end: '', hours: '40', gross });
  }
  const now = new Date();
  const lastMonth = new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - 1)).toISOString().slice(0, 7);
  runPayroll(database, company(), lastMonth);
  payRun(database, id, runsOf(database, id)[0]!.id, 'salaries');
  runAudit(database, company(), today());
  seedWaitingCompany(platform);
}

/** One whose papers are on their way to the law firm, for its people to look at. */
function seedWaitingCompany(platform: Platform): void {
  const marta = EXAMPLE_PEOPLE.find(({ id }) => id === 'third')!;
  const id = addCompany(platform.database, marta.id, {
    symbol: 'HEST',
    data: { issuer: 'Harbour Estates', domicile: 'AT', city: 'Vienna', currency: 'EUR', shares: '500000', nominal: '0.10', isic: '68' },
    holders: [{ id: randomUUID(), name: marta.name, email: marta.email, address: 'Vienna, Austria', shares: '500000' }],
    splits: [
      { from: '500', to: '500000', nominalBefore: '100.00', nominalAfter: '0.10', at: new Date(Date.now() - 12 * DAY).toISOString() },
    ],
    lawfirm: { sentAt: new Date(Date.now() - 2 * DAY).toISOString(), reference: 'DX 4471 0922' },
  });
  const filing = paper('Confirmation', ['The share conversion of Harbour Estates is entered.', '500 shares became 500,000 shares.']);
  keepDocument(platform, id, { kind: FILING, name: 'share-conversion.pdf', content: filing }, Date.now() - 9 * DAY);
  const resolution = paper('Resolution', ['The shareholders of Harbour Estates agree to the conversion.', 'Notarised and apostilled.']);
  keepDocument(platform, id, { kind: RESOLUTION, name: 'resolution.pdf', content: resolution }, Date.now() - 3 * DAY);
}

/** A company with a long journal. */
export function seedLongBooks({ database }: Pick<Platform, 'database'>, entries = 10_000): void {
  inOneStep(database, () => {
    const data = { issuer: 'Long Ledger', domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '100.00', institutionStatus: 'Active' };
    const id = addCompany(database, EXAMPLE_PEOPLE[0]!.id, { data });
    for (let entry = 0; entry < entries; entry += 1) {
      const [debit, credit] = entry % 3 ? ['6900', '1000'] : ['1000', '4000'];
      const cents = entry % 3 ? 100 + (entry % 900) : 2_000;
      const lines = [
        { account: debit!, debit: cents, credit: 0 },
        { account: credit!, debit: 0, credit: cents },
      ];
      postEntry(database, id, { date: dayBefore(0), description: `Example entry ${entry + 1}`, lines });
    }
  });
}

/** A company with many owners, which the law firm has accepted. */
export function seedManyOwners({ database }: Pick<Platform, 'database'>, owners = 20_000): void {
  const holder = (no: number) => ({
    id: `owner-${no}`,
    name: `Example owner ${no}`,
    email: `owner${no}@owners.example`,
    address: `Lantern Quay ${no}, Vienna, Austria`,
    shares: '50',
  });
  addCompany(database, EXAMPLE_PEOPLE[0]!.id, {
    symbol: 'MANY',
    data: {
      issuer: 'Many Hands',
      domicile: 'AT',
      currency: 'EUR',
      shares: String(50 * owners),
      nominal: '0.10',
      institutionStatus: 'Active',
    },
    holders: Array.from({ length: owners }, (_, no) => holder(no + 1)),
    board: BOARD,
    formation: { zone: ZONE.name },
    lawfirm: { sentAt: dayBefore(9), receivedAt: dayBefore(2), receivedBy: 'Corvin & Partners' },
  });
}
