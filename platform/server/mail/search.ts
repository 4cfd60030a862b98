// Finding mails by their words. An index holds the three-letter pieces of every mail, in which any part of a word can be looked up;
// what it finds is then compared with the words themselves.
import { rows } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import { type MailRow, SUMMARY, summary } from './store.ts';

/** The pieces of a mail: first one that tells its mailbox roughly, and two blanks before each word, so that one letter is a piece too. */
const PIECES = `char(1) || substr(mailbox, -2) || '  ' || replace(replace(substr(words, 1, 200000), char(10), ' '), ' ', '  ')`;
/** Where a mail stands in the index, which is read from its end: newer mails come later, and no two share a place. */
const PLACE = 'max(coalesce(unixepoch(received_at), 0), 0) * 1048576 + rowid % 1048576';
const file = (mail: string): string => `
  update mails set place = ${PLACE} where rowid = ${mail};
  insert into mail_pieces (rowid, words) select place, ${PIECES} from mails where rowid = ${mail};`;

export const searchTables = `
  alter table mails add column place integer;
  update mails set place = ${PLACE};
  create unique index mails_by_place on mails (place);
  create virtual table mail_pieces using fts5 (words, content = '', contentless_delete = 1, tokenize = 'trigram', detail = none);
  insert into mail_pieces (rowid, words) select place, ${PIECES} from mails;
  create trigger mail_filed after insert on mails begin ${file('new.rowid')} end;
  create trigger mail_changed after update of mailbox, words, received_at on mails begin
    delete from mail_pieces where rowid = old.place; ${file('new.rowid')}
  end;
  create trigger mail_gone after delete on mails begin delete from mail_pieces where rowid = old.place; end;`;

const MOST_WORDS = 12;
const MOST_LETTERS = 60;
const RESULTS = 50;
/** What can stand before a word. */
const BEFORE = [...' ("„“‚«-–/.,:@#+'];

/** The newest mails of any folder that hold every word, or begin one with it when it has fewer than three letters. */
export function searchMails({ database }: Platform, mailbox: string, query: string) {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean).slice(0, MOST_WORDS);
  if (words.length === 0) return [];
  const letters = words.map((word) => [...word].slice(0, MOST_LETTERS));
  const whole = letters.filter(({ length }) => length >= 3).map((word) => word.join(''));
  const found = rows<MailRow>(
    database,
    `select ${SUMMARY} from mail_pieces join mails on place = mail_pieces.rowid
     where mail_pieces match ? and mailbox = ? ${whole.map(() => 'and instr(mails.words, ?)').join(' ')} order by mail_pieces.rowid desc limit ${RESULTS}`,
    [quoted(`\u0001${mailbox.slice(-2)}`), ...letters.map(piecesOf)].join(' AND '),
    mailbox,
    ...whole,
  );
  return found.map(summary);
}

const quoted = (piece: string): string => `"${piece.replaceAll('"', '""')}"`;

/** What the index is asked for about one word. */
function piecesOf(letters: readonly string[]): string {
  const word = letters.join('');
  if (letters.length === 1) return quoted(`  ${word}`);
  if (letters.length === 2) return `(${BEFORE.map((sign) => quoted(sign + word)).join(' OR ')})`;
  return letters
    .slice(2)
    .map((_, index) => quoted(letters.slice(index, index + 3).join('')))
    .join(' AND ');
}
