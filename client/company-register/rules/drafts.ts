// What people typed in each step of the register, from the first letter until the register has it. Every step is kept on the device and
// on the server; a revision tells whether the server has seen another window's words meanwhile, an operation whether it took a save
// whose answer was lost.

/** What one control of a step holds. */
export interface FieldValue {
  /** Its name, and the how many-th of that name it is. */
  key: string;
  type: 'text' | 'checkbox' | 'radio' | 'select-multiple';
  value: string;
  checked: boolean;
  /** As the register has it: nobody changed it, and should the register change it, that counts. */
  same?: boolean;
  /** What stood there when somebody began to change it. */
  was?: string;
}

/** Fields whose names begin so have a button of their own. They stay when the rest of their step is sent. */
export const OWN = 'own-';

/** The field of a new record that keeps the request id of its first save. */
export const REQUEST = 'requestId';

/** What is sent of a step, and what the server keeps of it. */
export interface DraftBody {
  /** The tab, a bar, and the record or `new`. */
  key: string;
  /** Empty for one that is not in the register yet. */
  record: string;
  fields: FieldValue[];
  /** The register has it: it is never put back into a form. */
  committed: boolean;
  /** The server's last that this builds on. */
  revision: number;
  /** Taken once. */
  operation: string;
}

/** A step as the server gives it. */
export interface KeptDraft extends DraftBody {
  updatedAt: string;
}

export interface DraftsAnswer {
  owner: string;
  drafts: Record<string, KeptDraft>;
}

export interface DraftAnswer {
  draft: KeptDraft;
}

/** A step as the device keeps it. */
export interface RegisterDraftEntry extends Omit<DraftBody, 'operation'> {
  /** Holds something that the server has not confirmed. */
  dirty: boolean;
  /** When it was changed here; no two changes have the same. */
  localAt: number;
  /** A save on its way: sent unchanged until the server has taken it. */
  pending?: { version: number; body: DraftBody };
  /** The server holds other words. Nothing is sent until the person chooses these. */
  conflict?: boolean;
  updatedAt?: string;
  operation?: string;
}

export type Entries = Readonly<Record<string, RegisterDraftEntry>>;

/** What is not in the register yet is open under no id, or under one that begins so: the one before it was still on its way. */
const ANOTHER = 'new-';
export const isNew = (record: string | undefined): boolean => !record || record.startsWith(ANOTHER);
export const anotherNew = (id: string): string => ANOTHER + id;

export const draftKey = (tab: string, record: string | undefined): string => `${tab}|${record || 'new'}`;
export const tabOf = (key: string): string => key.slice(0, key.indexOf('|'));

/** Two lists of fields with the same signature are one state of a step. */
export const signatureOf = (fields: readonly FieldValue[]): string => JSON.stringify(fields);

/** A clock that never tells the same time twice. */
export function stamps(now: () => number): () => number {
  let last = 0;
  return () => {
    last = Math.max(now(), last + 1);
    return last;
  };
}

/** After something was typed. */
export const typed = (
  before: RegisterDraftEntry | undefined,
  step: { key: string; record: string; fields: FieldValue[] },
  localAt: number,
): RegisterDraftEntry => ({ revision: 0, ...before, ...step, committed: false, dirty: true, localAt });

/** The fields that are there, and of those that were kept the others. */
export function withOthers(fields: readonly FieldValue[], kept: readonly FieldValue[]): FieldValue[] {
  const there = new Set(fields.map(({ key }) => key));
  return [...fields, ...kept.filter(({ key }) => !there.has(key))];
}

/** The save to send: the one that waits, else a new one. */
export function withSave(entry: RegisterDraftEntry, operation: string): RegisterDraftEntry & Required<Pick<RegisterDraftEntry, 'pending'>> {
  const { key, record, fields, committed, revision, localAt } = entry;
  return { ...entry, pending: entry.pending ?? { version: localAt, body: { key, record, fields, committed, revision, operation } } };
}

/** The server took the save. What was typed since still waits. */
export function confirmed(
  { pending, ...entry }: RegisterDraftEntry,
  version: number,
  { revision, updatedAt }: Pick<KeptDraft, 'revision' | 'updatedAt'>,
): RegisterDraftEntry {
  return { ...entry, revision, updatedAt, dirty: entry.localAt !== version };
}

/** What holds after the server told its drafts, when the page begins. */
export function reconciled(entries: Entries, drafts: Readonly<Record<string, KeptDraft>>): Entries {
  const after: Record<string, RegisterDraftEntry> = { ...entries };
  for (const [key, draft] of Object.entries(drafts)) {
    const own = entries[key];
    if (!own?.dirty) after[key] = { ...draft, dirty: false, localAt: Date.parse(draft.updatedAt) || 0 };
    else if (own.revision === draft.revision) continue;
    else if (own.pending && own.pending.body.operation === draft.operation) after[key] = confirmed(own, own.pending.version, draft);
    else after[key] = { ...own, conflict: true };
  }
  return after;
}

/** New records with words that the register lacks, the latest first. */
export const unsavedNew = (entries: Entries): RegisterDraftEntry[] =>
  Object.values(entries)
    .filter(({ record, committed }) => isNew(record) && !committed)
    .sort((one, other) => other.localAt - one.localAt);

/** The request that a new record was last sent with. */
export const requestIn = ({ fields }: RegisterDraftEntry): string => fields.find(({ key }) => key === `${REQUEST}:1`)?.value ?? '';

/** For each tab that has none open, the record that was worked on last; empty for a new one. */
export function latestRecords(entries: Entries, open: Readonly<Record<string, string | undefined>>): Record<string, string> {
  const at = ({ localAt, updatedAt }: RegisterDraftEntry): number => localAt || Date.parse(updatedAt ?? '') || 0;
  const latest: Record<string, string> = {};
  const begun = new Set(unsavedNew(entries).map(({ key }) => tabOf(key)));
  for (const entry of Object.values(entries).sort((one, other) => at(other) - at(one))) {
    const tab = tabOf(entry.key);
    // A new record may have been answered after the next one was begun.
    const isBefore = entry.committed && entry.key !== draftKey(tab, entry.record) && begun.has(tab);
    if (open[tab] === undefined && !isBefore) latest[tab] ??= entry.record;
  }
  return latest;
}

/** A step as it was when it was sent to the register. */
export interface DraftToken {
  key: string;
  signature: string;
  record: string;
}

const fieldsSent = ({ signature }: DraftToken): FieldValue[] => JSON.parse(signature);

/** What the register took from each field; nothing of those that have a button of their own. */
export const takenFields = (token: DraftToken): ReadonlyMap<string, FieldValue> =>
  new Map(fieldsSent(token).flatMap((field) => (field.key.startsWith(OWN) ? [] : [[field.key, field]])));

/** A field that is written in after it was sent goes on from what was sent. */
function goingOn(field: FieldValue, sent: FieldValue | undefined): FieldValue {
  if (!sent) return field;
  const { same, was, ...now } = field;
  return now.value === sent.value && now.checked === sent.checked ? { ...now, same: true } : { ...now, was: sent.value };
}

/** The register has the step. What was typed while it was sent goes on as a draft of the record that it made. */
export function submitted(entries: Entries, token: DraftToken, answered: string, stamp: () => number): Entries {
  const entry = entries[token.key];
  // Sent again with nothing typed since: the register has it already.
  if (!entry || entry.committed) return entries;
  const record = answered || token.record;
  const after: Record<string, RegisterDraftEntry> = {
    ...entries,
    [token.key]: { ...entry, record, committed: true, dirty: true, localAt: stamp() },
  };
  const isChanged = signatureOf(entry.fields) !== token.signature;
  const stays = entry.fields.filter(({ key, same }) => key.startsWith(OWN) && !same);
  if (record && (isChanged || stays.length > 0)) {
    const taken = takenFields(token);
    const key = draftKey(tabOf(token.key), record);
    const { pending, conflict, ...newer } = entry;
    after[key] = {
      ...newer,
      ...(key === token.key && { pending, conflict }),
      key,
      record,
      fields: isChanged ? entry.fields.map((field) => goingOn(field, taken.get(field.key))) : stays,
      revision: entries[key]?.revision ?? 0,
      committed: false,
      dirty: true,
      localAt: stamp(),
    };
  }
  return after;
}

/** Where a step stands, whoever kept it and when: the device and the server write down other things beside it. */
const standing = ({ revision, committed, dirty, conflict, record, fields, pending }: RegisterDraftEntry): string =>
  JSON.stringify([
    [revision || 0, committed, dirty, !!conflict, record, pending?.body.operation],
    fields.map(({ key, type, value, checked }) => [key, type, value, checked]),
  ]);

/** The steps that another window of this device knows better. `mine` are those with words that only this window has. */
export function takenOver(
  entries: Entries,
  incoming: Entries,
  { isMine, isSending }: { isMine(key: string): boolean; isSending(key: string): boolean },
): Entries {
  const better = Object.entries(incoming).filter(([key, theirs]) => {
    const own = entries[key];
    if (!own) return true;
    if (own.dirty && isMine(key)) return false;
    // The server has not heard yet what another window has typed.
    if (own.dirty && !theirs.dirty && theirs.revision === own.revision) return false;
    return !isSending(key) && (theirs.revision || 0) >= (own.revision || 0) && standing(theirs) !== standing(own);
  });
  return Object.fromEntries(better);
}
