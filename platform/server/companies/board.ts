// Where companies are formed, the officers that a formed company is given, and what they write.
import { randomUUID } from 'node:crypto';
import { companyMoney, companyNumber } from '#company/rules/numbers.ts';
import type { FormationZone, Officer } from '#company/rules/records.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { today } from './books/day.ts';
import { keepDocument } from './documents.ts';
import { holdersOf } from './holders.ts';
import { type Company, changeCompany, companyName } from './store.ts';

export const ZONE: FormationZone = {
  name: 'ZUNT Land Free Zone',
  register: 'Register of the ZUNT Land Free Zone',
  address: 'Lantern Quay 2',
  postalCode: '1020',
  city: 'Vienna',
  countryName: 'Austria',
};

export const BOARD: Officer[] = [
  { aicr: 'ceo', title: 'Chief Executive Officer', name: 'Adrian Holt', focus: 'Strategy and the company’s direction' },
  { aicr: 'cfo', title: 'Chief Financial Officer', name: 'Vera Lindt', focus: 'Books, payroll and reports' },
  { aicr: 'cpo', title: 'Chief Projects Officer', name: 'Elias Nord', focus: 'Projects, from the first drawing to the handover' },
  { aicr: 'coo', title: 'Chief Operating Officer', name: 'Mira Sund', focus: 'Daily work, suppliers and quality' },
  { aicr: 'cmo', title: 'Chief Marketing Officer', name: 'Liv Astra', focus: 'What customers hear, and what they say' },
  { aicr: 'cto', title: 'Chief Technology Officer', name: 'Tomas Reval', focus: 'Technology and its safety' },
  { aicr: 'clo', title: 'Chief Legal Officer', name: 'Ines Falk', focus: 'Contracts, filings and the register' },
];

/** Who has a seat on a company's board; a dash where nobody has it. */
export const officerNamed = (role: string, board: readonly Officer[] = BOARD): string =>
  board.find(({ aicr }) => aicr === role)?.name ?? '—';

const heading = (company: Company): string =>
  `${companyName(company)}\n${ZONE.name} · ${company.kept.data.companyNumber || 'number to come'}`;

/** Writes the articles and the resolution by which a company was formed, each once. */
export function writeFormation(platform: Platform, company: Company): void {
  const { data, formation, board } = company.kept;
  if (!formation) refuse(409, 'This company was not formed here.');
  const owners = holdersOf(platform.database, company.id)
    .map(({ name, shares }) => `  ${name}: ${companyNumber(shares, 'en')} shares`)
    .join('\n');
  const write = (kind: string, kindLabel: string, text: string): string =>
    keepDocument(platform, company.id, { kind, kindLabel, name: `${kind}.txt`, content: `${heading(company)}\n\n${text}\n` });
  const articles =
    formation.articles ||
    write(
      'articles',
      'Articles of association',
      `ARTICLES OF ASSOCIATION

1. Name and seat
The company is called ${companyName(company)}. Its seat is in ${ZONE.city}, ${ZONE.countryName}.

2. Purpose
${data.description || 'The company may do any lawful business.'}

3. Share capital
The capital is divided into ${companyNumber(data.shares, 'en')} ${(data.shareType || 'Ordinary shares').toLowerCase()} with a nominal value of ${data.currency} ${companyMoney(data.nominal)} each.

4. Management
The Managing Board leads the company. It decides by majority, and keeps minutes of each meeting.

5. Accounts
The business year is the calendar year. The books are kept in ${data.currency}.`,
    );
  const resolution =
    formation.resolution ||
    write(
      'formation-resolution',
      'Formation resolution',
      `FORMATION RESOLUTION

The founders form the company and adopt its articles of association. They take over all shares:
${owners || '  The shares are still to be taken over.'}

They appoint to the Managing Board:
${board.map(({ name, title }) => `  ${name}, ${title}`).join('\n')}`,
    );
  changeCompany(platform.database, company.id, { formation: { ...formation, articles, resolution } });
}

/** What the shareholders alone decide, the board votes down. */
const FOR_SHAREHOLDERS = /\b(dissol|liquidat|wind(?:ing)? up|merge)/i;

/** The board meets, votes and writes its minutes. An example: real officers would weigh what they are asked. */
export function holdMeeting(platform: Platform, company: Company, agenda: string, day = today()): void {
  const { board, meetings, formation } = company.kept;
  if (!formation) refuse(409, 'This company has no Managing Board.');
  if (agenda.trim().length < 3) refuse(400, 'Put what the board decides on the agenda');
  const carried = !FOR_SHAREHOLDERS.test(agenda);
  const votes = board.map(({ name }) => ({ name, vote: carried ? 'for' : 'against' }));
  const at = new Date().toISOString();
  const documentId = keepDocument(platform, company.id, {
    kind: 'minutes',
    kindLabel: 'Minutes',
    name: `board-${day}-${meetings.length + 1}.txt`,
    content: `${heading(company)}

MINUTES OF THE MANAGING BOARD
${day}

Agenda
${agenda.trim()}

Votes
${votes.map(({ name, vote }) => `  ${name}: ${vote}`).join('\n')}

${carried ? 'The motion is carried.' : 'The motion is not carried: it is for the shareholders to decide.'}
`,
  });
  const outcome = carried ? 'carried' : 'rejected';
  changeCompany(platform.database, company.id, {
    meetings: [...meetings, { id: randomUUID(), agenda: agenda.trim(), at, outcome, votes, documentId }],
  });
}
