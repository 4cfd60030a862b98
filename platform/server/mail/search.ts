// Finding mails by their words. An index holds the three-letter pieces of every mail, in which any part of a word can be looked up;
// what it finds is then compared with the words themselves.
import { hasShortWords, searchable } from '#page/rules/searchable.ts';
import { rows } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { type MailRow, SUMMARY, summary } from './store.ts';

/** The pieces of a mail: first one that tells its mailbox roughly, and two blanks before each word, so that one letter is a piece too. */
const pieces = (mail: string): string =>
  `char(1) || substr(${mail}.mailbox, -2) || '  ' || replace(replace(substr(${mail}.words, 1, 200000), char(10), ' '), ' ', '  ')`;
/** Where a mail stands in the index, which is read from its end: by time, and within a second by its row, which the lower bits name. */
const ROWS = 2 ** 28;
const place = (mail: string): string => `max(coalesce(unixepoch(${mail}.received_at), 0), 0) * ${ROWS} + ${mail}.rowid`;

/** The first lines clear away an earlier index. */
export const searchTables = `
  drop trigger if exists mail_filed; drop trigger if exists mail_changed; drop trigger if exists mail_gone;
  drop table if exists mail_pieces; drop index if exists mails_by_place;
  create virtual table mail_pieces using fts5 (words, content = '', contentless_delete = 1, tokenize = 'trigram', detail = none);
  insert into mail_pieces (rowid, words) select ${place('mails')}, ${pieces('mails')} from mails;
  create trigger mail_filed after insert on mails begin
    insert into mail_pieces (rowid, words) values (${place('new')}, ${pieces('new')});
  end;
  create trigger mail_changed after update of mailbox, words, received_at on mails begin
    delete from mail_pieces where rowid = ${place('old')};
    insert into mail_pieces (rowid, words) values (${place('new')}, ${pieces('new')});
  end;
  create trigger mail_gone after delete on mails begin delete from mail_pieces where rowid = ${place('old')}; end;`;

const MOST_WORDS = 12;
const MOST_LETTERS = 60;
const RESULTS = 50;
/** What can stand before a word. */
const BEFORE = [...` ("„“‚«-–/.,:@#+'`];

/** The newest mails of any folder that hold every word, or begin one with it when it has fewer than three letters. */
export function searchMails({ database }: Platform, mailbox: string, query: string) {
  const words = searchable(query).split(/\s+/).filter(Boolean).slice(0, MOST_WORDS);
  if (words.length === 0) return [];
  const letters = words.map((word) => [...word].slice(0, MOST_LETTERS));
  // The index has no pieces as short as a Japanese word: those are looked for in all mails of the mailbox.
  const isUnindexed = (word: readonly string[]): boolean => word.length < 3 && hasShortWords(word.join(''));
  const whole = letters.filter((word) => word.length >= 3 || isUnindexed(word)).map((word) => word.join(''));
  const found = rows<MailRow>(
    database,
    `select ${SUMMARY} from mail_pieces join mails on mails.rowid = mail_pieces.rowid % ${ROWS}
     where mail_pieces match ? and mailbox = ? ${whole.map(() => 'and instr(mails.words, ?)').join(' ')} order by mail_pieces.rowid desc limit ${RESULTS}`,
    [quoted(`\u0001${mailbox.slice(-2)}`), ...letters.filter((word) => !isUnindexed(word)).map(piecesOf)].join(' AND '),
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
