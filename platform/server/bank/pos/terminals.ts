// The members' card terminals. Each exists from its first message on, with a book for every currency.
import { TERMINAL } from '#bank/rules/pos-terminal.ts';
import { type Database, rows } from '../../base/database.ts';

const MEMBER = 'member ';

/** Whose terminal a book is. An administrator's terminal has books of its own. */
export const terminalOwner = (person: string, isAdmins: boolean): string => `${isAdmins ? 'admin ' : MEMBER}${person}`;

/** The code of their terminal, by person. */
export const terminals = (database: Database): Map<string, string> =>
  new Map(
    rows<{ owner: string }>(database, 'select distinct owner from pos_ledgers where owner like ?', `${MEMBER}%`).map(({ owner }) => [
      owner.slice(MEMBER.length),
      TERMINAL,
    ]),
  );
