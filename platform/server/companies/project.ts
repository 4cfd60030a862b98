// A formed company's project: the document that tells of it, and its sale to the company, which gives the stock its value.
import { centsText, companyMoney, companyNumber, valuePerShare } from '#company/rules/numbers.ts';
import { PROOF } from '#company/rules/records.ts';
import { MONEY, readAmount } from '#page/rules/amounts.ts';
import type { Database } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { documentText } from '../base/words/document-text.ts';
import { today } from './books/day.ts';
import { postEntry } from './books/journal.ts';
import { documentsOf, keepDocument, keptText } from './documents.ts';
import { type Company, changeCompany, companyById, companyName } from './store.ts';

const MOST_BYTES = 5 * 1024 * 1024;
const WRITER = 'Z.U.N.T';

interface SentFile {
  fileName: string;
  contentBase64: string;
}

/** The words of a project file that somebody hands in. */
export async function projectWords({ contentBase64 }: SentFile): Promise<string> {
  if (!contentBase64) refuse(400, 'Upload the project document');
  const bytes = Buffer.from(contentBase64, 'base64');
  if (bytes.length > MOST_BYTES) refuse(413, 'The project document may be at most 5 MB');
  const words = (await documentText(new Uint8Array(bytes)))?.trim();
  return words || refuse(400, 'The project document could not be read. Upload a PDF, a Word file or a text.');
}

const SOURCE = { kind: 'project-source', kindLabel: 'Project as handed in', name: 'Project as handed in.txt' };
const DOCUMENT = { kind: 'project-document', kindLabel: 'Project document', name: 'Project document.txt' };

/** Writes a company's project document, from new words or from those of the last time. */
export function writeProject(platform: Platform, company: Company, words?: string): void {
  const { database } = platform;
  const { id } = company;
  const before = documentsOf(database, id).find(({ kind, supersededBy }) => kind === SOURCE.kind && !supersededBy);
  const said = words ?? (before && keptText(platform, id, before.id)) ?? refuse(400, 'Upload the project document');
  if (words) keepDocument(platform, id, { ...SOURCE, content: words });
  const documentId = keepDocument(platform, id, { ...DOCUMENT, content: documentOf(company, said) });
  changeCompany(database, id, { project: { documentId, by: WRITER, at: new Date().toISOString() } });
}

/** An example of what a language model would write: the standard chapters around the project's own words. */
function documentOf(company: Company, words: string): string {
  const { data } = company.kept;
  const name = companyName(company);
  const paragraphs = words
    .split(/\n\s*\n/)
    .map((paragraph) => paragraph.replace(/\s+/g, ' ').trim())
    .filter(Boolean);
  return `PROJECT DOCUMENT
${name}

1. Summary
${data.description || paragraphs[0]}

2. The project
${paragraphs.slice(0, 40).join('\n\n')}

3. Who carries it out
${name} carries the project out under its Managing Board. Each officer reports on their field every month.

4. Money
The company has ${companyNumber(data.shares, 'en')} shares of ${data.currency} ${companyMoney(data.nominal)} each. What the project costs and earns is booked as it happens.

5. Risks
The board names the three largest risks in every report, with what is done about each.
`;
}

interface Sale {
  title: string;
  value: string;
  declaration: boolean;
}

const hasProof = ({ database }: Platform, company: string): boolean =>
  documentsOf(database, company).some(({ kind, supersededBy }) => kind === PROOF && !supersededBy);

/** Sells the founder's project to the company, and books it. Once sold it is not sold again. */
export function sellProject(platform: Platform, company: Company, { title, value, declaration }: Sale, day = today()): void {
  const { id, kept } = company;
  if (!kept.formation) refuse(409, 'Only a company that was formed here buys its project');
  if (!kept.projectSale) {
    if (!hasProof(platform, id)) refuse(409, 'First upload what proves that you own the project');
    if (!title.trim()) refuse(400, 'Write the project’s name');
    const worth = readAmount(value, MONEY);
    if (!worth || !/[1-9]/.test(worth) || worth.length > 16) refuse(400, 'Write the project’s value, such as 250.000,00');
    if (!declaration) refuse(400, 'Declare that you are the sole owner of the project');
    const at = new Date().toISOString();
    const { currency = 'EUR' } = kept.data;
    const total = centsText(centsOf(worth));
    const invoiceNo = `P-${day.slice(0, 4)}-${String(company.no).padStart(6, '0')}`;
    const sum = `${currency} ${companyMoney(total)}`;
    const write = (kind: string, kindLabel: string, text: string): string =>
      keepDocument(platform, id, {
        kind,
        kindLabel,
        name: `${kindLabel}.txt`,
        content: `${companyName(company)}\n${day}\n\n${text}\n`,
      });
    write(
      'purchase-resolution',
      'Shareholder resolution',
      `SHAREHOLDER RESOLUTION\n\nThe company buys the project “${title.trim()}” with all rights from its founder, for ${sum}. The price is entered as a capital reserve.`,
    );
    write(
      'project-invoice',
      'Invoice for the project',
      `INVOICE ${invoiceNo}\n\nFor the project “${title.trim()}”, transferred in full:\n${sum}`,
    );
    changeCompany(platform.database, id, { projectSale: { title: title.trim(), currency, value: total, invoiceNo, at } });
  }
  bookSale(platform, companyById(platform.database, id)!, day);
}

const centsOf = (amount: string): number => {
  const [whole = '0', decimals = ''] = amount.split('.');
  return Number(whole + decimals.padEnd(2, '0'));
};

function bookSale({ database }: Platform, { id, kept }: Company, day: string): void {
  const { projectSale: sale, data } = kept;
  if (!sale || sale.bookedAt) return;
  const cents = centsOf(sale.value);
  const lines = [
    { account: '1800', debit: cents, credit: 0 },
    { account: '3100', debit: 0, credit: cents },
  ];
  const entry = postEntry(database, id, { date: day, description: `Project ${sale.title}, invoice ${sale.invoiceNo}`, lines });
  changeCompany(database, id, {
    projectSale: { ...sale, bookedAt: new Date().toISOString(), entry },
    stockValue: { currency: sale.currency, total: sale.value, perShare: valuePerShare(sale.value, data.shares || '1') },
  });
}

/** The entry of a sale was reversed: the sale is kept, and can be booked again. */
export function followReversal(database: Database, company: string, entry: number): void {
  const { projectSale } = companyById(database, company)!.kept;
  if (projectSale?.entry !== entry) return;
  const { bookedAt: _, entry: __, ...sale } = projectSale;
  changeCompany(database, company, { projectSale: sale, stockValue: undefined });
}
