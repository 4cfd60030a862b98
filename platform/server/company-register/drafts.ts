// What members have typed in the register and not sent yet: each step as it was last, and the save that brought it.
import type { DraftAnswer, DraftsAnswer, FieldValue, KeptDraft } from '#company-register/rules/drafts.ts';
import { inOneStep, row, rows, run } from '../base/data/database.ts';
import { upTo } from '../base/people/access.ts';
import { hashToken } from '../base/people/sessions.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, list, number, oneOf, optional, readFields, record, textUpTo } from '../base/requests/fields.ts';

export const draftTables = [
  `create table register_drafts (
     person text not null references people on delete cascade, key text not null, record text not null, fields text not null,
     committed integer not null, revision integer not null, operation text not null, updated_at integer not null, primary key (person, key));`,
];

const DRAFTS = '/exchange/register/drafts';
/** A long form with everything filled in has some hundred thousand characters. */
const LARGEST = 2_000_000;

interface DraftRow extends Omit<KeptDraft, 'fields' | 'committed' | 'updatedAt'> {
  fields: string;
  committed: number;
  updated_at: number;
}

const keptDraft = ({ key, record, fields, committed, revision, operation, updated_at }: DraftRow): KeptDraft => ({
  key,
  record,
  fields: JSON.parse(fields) as FieldValue[],
  committed: committed === 1,
  revision,
  operation,
  updatedAt: new Date(updated_at).toISOString(),
});

/** Tells whose steps they are, without naming the person. */
export const draftOwner = (person: string): string => hashToken(`register drafts of ${person}`).slice(0, 32);

const sent = {
  key: textUpTo(140),
  record: textUpTo(100),
  fields: list(
    record({
      key: textUpTo(200),
      type: oneOf('text', 'checkbox', 'radio', 'select-multiple'),
      value: textUpTo(100_000),
      checked: flag,
      same: optional(flag),
      was: optional(textUpTo(100_000)),
    }),
  ),
  committed: flag,
  revision: number,
  operation: textUpTo(60),
};

export function draftRoutes(app: App, { database }: Platform): void {
  const draftOf = (person: string, key: string): DraftRow | undefined =>
    row(database, 'select * from register_drafts where person = ? and key = ?', person, key);

  app.get(DRAFTS, (asked) => {
    const person = asked.get('person').id;
    const drafts = rows<DraftRow>(database, 'select * from register_drafts where person = ?', person).map(keptDraft);
    return asked.json({
      owner: draftOwner(person),
      drafts: Object.fromEntries(drafts.map((draft) => [draft.key, draft])),
    } satisfies DraftsAnswer);
  });

  app.put(DRAFTS, upTo(LARGEST), async (asked) => {
    const person = ownerOf(asked);
    const { key, record, fields, committed, revision, operation } = await readFields(asked, sent);
    if (!/^[\w-]+\|./.test(key) || !operation) refuse(400, 'This request could not be read.');
    return inOneStep(database, () => {
      const before = draftOf(person, key);
      if (before?.operation !== operation) {
        if (revision !== (before?.revision ?? 0)) refuse(409, 'Another window has saved this step meanwhile.');
        const values = [JSON.stringify(fields), committed ? 1 : 0, revision + 1, operation, Date.now()];
        run(database, 'insert or replace into register_drafts values (?, ?, ?, ?, ?, ?, ?, ?)', person, key, record, ...values);
      }
      return asked.json({ draft: keptDraft(draftOf(person, key)!) } satisfies DraftAnswer);
    });
  });
}

/** A window that is still open after somebody else has signed in on the device must not write among their steps. */
function ownerOf(asked: Asked): string {
  const person = asked.get('person').id;
  const owner = asked.req.query('owner');
  return owner === undefined || owner === draftOwner(person) ? person : refuse(403, 'Registration identity changed');
}
