// Drafts. Each is a mail of the folder Drafts, with what only the composer needs beside it.
import type { DraftRequest } from '#composer/rules/records.ts';
import { withoutReached } from '#composer/rules/send-answer.ts';
import { row, rows } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { changePeople, deleteMail, draftText, type MailPeople } from '../mail/store.ts';

/** A message being written keeps one request id through all its saves, so that none makes a second draft when an answer is lost. */
export const draftTables = `create table drafts (mail text primary key references mails on delete cascade, request text not null default '', quoted text not null default '');
   create index drafts_by_request on drafts (request);`;
export const draftStateTables = `alter table drafts add column edits integer not null default 0;
   alter table drafts add column version text not null default '';
   alter table drafts add column encrypted integer not null default 0;`;
export const draftSignatures = 'alter table drafts add column signature text;';
export const draftWaits = `alter table drafts add column answers text not null default '';
   alter table drafts add column unsent integer not null default 0;
   alter table drafts add column waiting text not null default '';`;
/** The draft that several people had open, of which one goes on in this one. */
export const draftSources = "alter table drafts add column source text not null default '';";
/** How much of each message ever came here, also once its draft is gone. */
export const draftsHeard = 'create table drafts_heard (request text primary key, edits integer not null);';

export interface Mailbox {
  id: string;
  address: string;
  display_name: string;
}
export interface DraftMore {
  request: string;
  quoted: string;
  edits: number;
  version: string;
  encrypted: number;
  /** Null where it is the mailbox's own. */
  signature: string | null;
  answers: string;
  unsent: number;
  /** The save as it came, when its files and pictures were still on their way. */
  waiting: string;
  source: string;
}
export interface DraftRow extends DraftMore {
  id: string;
  mailbox: string;
  body: string;
}

const WITHOUT_MORE: DraftMore = {
  request: '',
  quoted: '',
  edits: 0,
  version: '',
  encrypted: 0,
  signature: null,
  answers: '',
  unsent: 0,
  waiting: '',
  source: '',
};

/** A draft in one of these mailboxes. */
export function draftIn(platform: Platform, own: readonly Mailbox[], id: string): DraftRow | undefined {
  const text = draftText(platform, id);
  if (!own.some((mailbox) => mailbox.id === text?.mailbox)) return undefined;
  const more = row<DraftMore>(platform.database, `select ${Object.keys(WITHOUT_MORE).join(', ')} from drafts where mail = ?`, id);
  return { id, ...text!, ...(more ?? WITHOUT_MORE) };
}

/** What was kept of a message while it was written. */
export function draftsOf(platform: Platform, own: readonly Mailbox[], message: string): DraftRow[] {
  const kept = message ? rows<{ mail: string }>(platform.database, 'select mail from drafts where request = ?', message) : [];
  return kept.flatMap(({ mail }) => draftIn(platform, own, mail) ?? []);
}

/** A message by the names that its drafts have. */
export type Named = Pick<DraftRequest, 'draftId' | 'requestId'>;

export const earlierSave = (platform: Platform, own: readonly Mailbox[], { draftId, requestId }: Named): DraftRow | undefined =>
  draftsOf(platform, own, requestId)[0] ?? draftIn(platform, own, draftId);

/** What all versions of a draft have in common that people made who had it open together. */
export function sourceOf(platform: Platform, own: readonly Mailbox[], message: Named): string {
  const draft = earlierSave(platform, own, message);
  return draft?.source || draft?.id || message.draftId;
}

/** Takes a draft away, or just this state of it. Asked again after a lost answer, it succeeds. */
export function deleteDraft(platform: Platform, mailbox: Mailbox, id: string, version?: string): void {
  const draft = draftIn(platform, [mailbox], id);
  if (draft && (!version || version === draft.version)) deleteMail(platform, id);
}

export const addresses = (given: MailPeople['to'] = []): string[] => given.map(({ address }) => address);

interface Sent {
  message: string;
  draftId: string;
  draftVersion: string;
}

/** The drafts of a message that was sent: its own, and the one that it was opened from unless another window wrote on there. */
function draftsOfSent(platform: Platform, own: readonly Mailbox[], { message, draftId, draftVersion }: Sent): DraftRow[] {
  const opened = draftIn(platform, own, draftId);
  const drafts = draftsOf(platform, own, message);
  if (opened?.version === draftVersion && opened.request !== message) drafts.push(opened);
  return drafts;
}

export function dropDraftsOf(platform: Platform, own: readonly Mailbox[], sent: Sent): void {
  for (const { id } of draftsOfSent(platform, own, sent)) deleteMail(platform, id);
}

/** Some have the message: its draft goes on for the others. */
export function leaveReached(platform: Platform, own: readonly Mailbox[], sent: Sent, reached: readonly string[]): void {
  for (const { id } of draftsOfSent(platform, own, sent))
    changePeople(platform, id, ({ to, cc, bcc }) => {
      const left = withoutReached({ to: addresses(to), cc: addresses(cc), bcc: addresses(bcc) }, reached);
      const [first, copies, blind] = [left.to, left.cc, left.bcc].map((field) => field.map((address) => ({ address })));
      return { to: first!, cc: copies!, bcc: blind! };
    });
}
