// What the exchange asks the corporate register, which stands on it: whose capital is still to be booked, and who holds a company's shares.
import type { CustodyCompany } from '#exchange/rules/house-records.ts';
import type { CompanyShare } from '#exchange/rules/records.ts';
import type { Database } from '../base/database.ts';
import type { Person } from '../base/sessions.ts';

export interface CorporateRegister {
  toBook(): CustodyCompany[];
  /** Books the capital of one of them; refused when it has changed since `snapshot`. */
  book(id: string, snapshot: string, reference: string): void;
  sharesOf(person: Person): CompanyShare[];
}

const registers = new WeakMap<Database, CorporateRegister>();
export const askRegister = (database: Database, register: CorporateRegister): void => void registers.set(database, register);
export const registerOf = (database: Database): CorporateRegister => registers.get(database)!;
