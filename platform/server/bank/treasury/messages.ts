// Messages of the banks' networks, looked at for their structure and kept. None of them moves money.
import type { TreasuryMessage } from '#bank/rules/treasury.ts';
import { type Database, row, rows } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';

export const messageTables = `
  create table bank_treasury_messages (
    no integer primary key autoincrement, direction text not null, format text not null, clearing text not null, content text not null);`;

const NAMESPACE = 'urn:iso:std:iso:20022:tech:xsd:';
const ISO = [
  {
    format: 'pain.001.001.09',
    needed: [
      'CstmrCdtTrfInitn',
      'GrpHdr',
      'MsgId',
      'CreDtTm',
      'NbOfTxs',
      'InitgPty',
      'PmtInf',
      'PmtInfId',
      'PmtMtd',
      'DbtrAcct',
      'CdtTrfTxInf',
    ],
  },
  { format: 'camt.053.001.08', needed: ['BkToCstmrStmt', 'GrpHdr', 'MsgId', 'CreDtTm', 'Stmt', 'Acct', 'Bal'] },
];
/** Sender's reference, kind of operation, date with currency and amount, who orders it, who receives it, and who pays the charges. */
const MT103: Record<string, RegExp> = {
  20: /^:20:.{1,16}$/m,
  '23B': /^:23B:[A-Z]{4}$/m,
  '32A': /^:32A:\d{6}[A-Z]{3}\d{1,12},\d{0,2}$/m,
  50: /^:50[AFK]:/m,
  59: /^:59[AF]?:/m,
  '71A': /^:71A:(OUR|SHA|BEN)$/m,
};

const wrong = (words: string): never => refuse(400, words, { field: 'content' });

/** The names of all elements of a text, when each that opens also closes in its turn. */
function elementsOf(xml: string): Set<string> {
  const names = new Set<string>();
  const open: string[] = [];
  const plain = xml.replace(/<!--(?:(?!--)[\s\S])*-->|<\?(?:(?!<\?|\?>)[\s\S])*\?>/g, '');
  if (/<!/.test(plain)) wrong('A message has no document type');
  for (const [tag, closes, name = '', , isEmpty] of plain.matchAll(
    /<(\/?)([\w:.-]+)((?:\s+[\w:.-]+\s*=\s*(?:"[^"<]*"|'[^'<]*'))*)\s*(\/?)>/g,
  )) {
    const local = name.replace(/^.*:/, '');
    if (closes) {
      if (open.pop() !== name) wrong(`The message is not whole at ${tag}`);
    } else {
      names.add(local);
      if (!isEmpty) open.push(name);
    }
  }
  if (open.length) wrong(`The message is not whole: ${open.at(-1)} does not end`);
  return names;
}

function formatOf(content: string): string {
  const text = content.trim();
  if (text.startsWith('{1:')) {
    if (!/\{2:[IO]103/.test(text) || !/\{4:\s*\n[\s\S]*\n-\}/.test(text)) wrong('This is no whole MT103 message');
    const [missing] = Object.entries(MT103).find(([, field]) => !field.test(text.replaceAll('\r', ''))) ?? [];
    if (missing) wrong(`The field ${missing} of the MT103 message is missing or wrong`);
    return 'FIN MT103';
  }
  const known = ISO.find(({ format }) => text.includes(`"${NAMESPACE}${format}"`));
  if (!known) return wrong('Enter a FIN MT103, pain.001.001.09 or camt.053.001.08 message');
  const names = elementsOf(text);
  const missing = known.needed.find((name) => !names.has(name));
  return missing ? wrong(`The element ${missing} of the ${known.format} message is missing`) : known.format;
}

type Message = Pick<TreasuryMessage, 'direction' | 'clearingAccount' | 'content'>;

export function keepMessage(database: Database, { direction, clearingAccount, content }: Message): { id: string } {
  const format = formatOf(content);
  const { no } = row<{ no: number }>(
    database,
    'insert into bank_treasury_messages (direction, format, clearing, content) values (?, ?, ?, ?) returning no',
    ...[direction, format, clearingAccount ? JSON.stringify(clearingAccount) : '', content],
  )!;
  return { id: String(no) };
}

const SHOWN = 200;

export const keptMessages = (database: Database): TreasuryMessage[] =>
  rows<{ direction: TreasuryMessage['direction']; format: string; clearing: string; content: string }>(
    database,
    `select * from bank_treasury_messages order by no desc limit ${SHOWN}`,
  )
    .reverse()
    .map(({ direction, format, clearing, content }) => {
      return { direction, format, status: 'validated', content, ...(clearing && { clearingAccount: JSON.parse(clearing) }) };
    });
