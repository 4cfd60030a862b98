// Staff look at what members sent, and decide. What was decided stays in the history.

import { type DocumentStep, type KycDecision, SENT_STEPS, type SentStep } from '#identity-check/rules/kyc-status.ts';
import type { BioMode, KycFiles, KycListItem, KycReview } from '#identity-check/rules/review.ts';
import { type Database, everyNowAndThen, inOneStep, row, rows, run } from '../base/data/database.ts';
import { everybody, type Person, personById } from '../base/people/sessions.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { list, oneOf, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { askNoMore, REMINDS_EACH_MS, tellMember } from '../messenger/from-staff.ts';
import { assistedOf } from './assisted.ts';
import { answerPaper, papersOf } from './papers.ts';
import { listCounts, screen } from './sanctions.ts';
import { bioRecord, DOCUMENT_TYPES, decide, kycStatus } from './store.ts';

export const reviewTables = `
  create table identity_decisions (
    no integer primary key autoincrement, person text not null references people on delete cascade, decision text not null, note text not null,
    steps text not null, by text not null, at integer not null);
  create index identity_decisions_of_person on identity_decisions (person);
  create table identity_settings (name text primary key, value text not null);
  insert into identity_settings values ('bio', 'approve'), ('lists-at', '2026-12-21T00:00:00.000Z');`;

export const reminderTables = `alter table identity_decisions add column told_at integer not null default 0;`;

const setting = (database: Database, name: string): string =>
  row<{ value: string }>(database, 'select value from identity_settings where name = ?', name)?.value ?? '';
const keepSetting = (database: Database, name: string, value: string): number =>
  run(database, 'update identity_settings set value = ? where name = ?', value, name);

interface Decision {
  decision: string;
  note: string;
  steps: string;
  by: string;
  at: number;
}
const decisionsOn = (database: Database, person: string): Decision[] =>
  rows(database, 'select * from identity_decisions where person = ? order by no', person);

const filesOf = (database: Database, person: string, step: SentStep): KycFiles['id'] =>
  papersOf(database, person, step).map(({ name, content_type: contentType }, ravav) => ({ ravav, name, contentType }));

export const kycFiles = (database: Database, person: string): KycFiles => ({
  id: filesOf(database, person, 'id'),
  address: filesOf(database, person, 'address'),
  bio: papersOf(database, person, 'bio').length,
});

const updatedAt = (database: Database, person: string): string =>
  row<{ updated_at: string }>(database, 'select updated_at from identity_checks where person = ?', person)?.updated_at ?? '';

/** Everybody who has begun, by their ids. */
export const begunChecks = (database: Database): string[] =>
  rows<{ person: string }>(database, 'select person from identity_checks order by updated_at desc').map(({ person }) => person);

function listItem(database: Database, { id, name, email }: Person): KycListItem {
  const { state = 'incomplete', profile } = kycStatus(database, id);
  const screening = screen(profile?.legalName ?? '', '');
  return {
    ...{ id, name, email, state, updatedAt: updatedAt(database, id), files: kycFiles(database, id) },
    ...{ screening: screening?.status ?? '', hits: screening?.hits.length ?? 0 },
  };
}

const typeLabel = (step: DocumentStep, type = ''): string => DOCUMENT_TYPES[step].find(([key]) => key === type)?.[1] ?? type;

function review(database: Database, id: string): KycReview {
  const person = personById(database, id) ?? refuse(404, 'This verification was not found');
  const { state = 'incomplete', profile: known, documents, decision } = kycStatus(database, id);
  const profile: KycReview['profile'] = known ?? {};
  const bio = bioRecord(database, id);
  const assisted = assistedOf(database, id);
  const decisions = decisionsOn(database, id);
  const last = decisions.at(-1);
  const screening = screen(profile.legalName ?? '', setting(database, 'lists-at'));
  const nameOf = (by: string): string => personById(database, by)?.name ?? '';
  const history = decisions.map(({ decision, note, by, at }) => ({ decision, note, by: nameOf(by), at: new Date(at).toISOString() }));
  return {
    ...{ id, name: person.name, email: person.email, state, profile },
    documents: {
      id: { type: typeLabel('id', documents.id?.type), files: filesOf(database, id, 'id') },
      address: { type: typeLabel('address', documents.address?.type), files: filesOf(database, id, 'address') },
    },
    ...(bio && {
      bio: {
        photos: papersOf(database, id, 'bio').length,
        // Without the device's own check nothing was taken.
        deviceVerified: true,
        location: bio.location,
        face: { checked: !bio.needsReview, actions: (bio.face as { seen?: string[] } | undefined)?.seen ?? [] },
        needsReview: bio.needsReview,
      },
    }),
    ...(assisted && { assisted }),
    ...(screening && { screening }),
    ...(last && decision && { decision: { ...last, at: new Date(last.at).toISOString(), steps: decision.steps ?? [] } }),
    ...(last?.decision === 'reject' && !decision && { recheck: true as const }),
    seen: `${updatedAt(database, id)} ${decisions.length}`,
    ...(history.length && { decisionHistory: history }),
  };
}

const STEP_NAMES: Record<string, string> = { id: 'your identity document', address: 'your proof of address', bio: 'your bio scan' };

const REJECTED = 'Your identity verification needs something more';

function wanted(note: string, steps: readonly string[] = []): string {
  const again = steps.map((step) => STEP_NAMES[step]).join(', ');
  return again ? `${note.replace(/[^.!?]$/, '$&.')} Please send again: ${again}.` : note;
}

/** What somebody whose check was rejected has to do. */
export function askedAgain(database: Database, person: string): string[] {
  const { state, decision } = kycStatus(database, person);
  return state === 'rejected' && decision?.note ? [`${REJECTED}. ${wanted(decision.note, decision.steps)}`] : [];
}

/** Whoever has done what was asked hears no more of it. */
export function endReminder(platform: Platform, person: string): void {
  if (kycStatus(platform.database, person).state !== 'rejected') askNoMore(platform, person, REJECTED);
}

/** Tells those who were rejected lately, and every three days those who have not done what was asked. */
function remindRejected(platform: Platform, now = Date.now()): void {
  const { database } = platform;
  const due = rows<Decision & { no: number; person: string }>(
    database,
    `select * from identity_decisions as last where decision = 'reject' and told_at <= ?
       and not exists (select 1 from identity_decisions as later where later.person = last.person and later.no > last.no)`,
    now - REMINDS_EACH_MS,
  );
  for (const { no, person, by, note, steps } of due) {
    if (kycStatus(database, person).state !== 'rejected') continue;
    inOneStep(database, () => {
      run(database, 'update identity_decisions set told_at = ? where no = ?', now, no);
      tellMember(platform, { by, person, subject: REJECTED, text: wanted(note, JSON.parse(steps)) });
    });
  }
}

interface NewDecision {
  decision: 'approve' | 'reject' | 'reset';
  note: string;
  steps: SentStep[];
  seen?: string;
}

function decideOn(platform: Platform, by: string, id: string, { decision, note, steps, seen }: NewDecision): void {
  const { database } = platform;
  const now = review(database, id);
  if (seen !== undefined && seen !== now.seen) {
    const decisions = now.decisionHistory ?? [];
    const isDecided = decisions.length > Number(seen.split(' ')[1]);
    const who = isDecided ? `${decisions.at(-1)!.by || 'The bank'} decided on this` : 'This was changed';
    refuse(409, `${who} meanwhile. Look at it as it is now, then decide.`);
  }
  if (decision === 'reject' && !note) refuse(400, 'Write what the user must do.', { field: 'note' });
  if (decision === 'approve' && now.state === 'incomplete') refuse(409, 'This verification is not complete yet');
  inOneStep(database, () => {
    const values = [id, decision, note, JSON.stringify(steps), by, Date.now()];
    run(database, 'insert into identity_decisions (person, decision, note, steps, by, at) values (?, ?, ?, ?, ?, ?)', ...values);
    decide(database, id, decision === 'reset' ? undefined : ({ decision, note, steps } satisfies KycDecision));
    endReminder(platform, id);
    remindRejected(platform);
  });
}

/** Where the setting says so, a whole check goes live by itself when the face followed and no list names the person. */
export function approveByItself({ database }: Platform, person: string): void {
  if (setting(database, 'bio') !== 'automatic') return;
  const { state, profile, assisted } = kycStatus(database, person);
  if (state !== 'review' || assisted || bioRecord(database, person)?.needsReview || screen(profile?.legalName ?? '', '')?.hits.length)
    return;
  inOneStep(database, () => {
    const note = 'The face check passed';
    run(
      database,
      `insert into identity_decisions (person, decision, note, steps, by, at) values (?, 'approve', ?, '[]', '', ?)`,
      ...[person, note, Date.now()],
    );
    decide(database, person, { decision: 'approve', note });
  });
}

const STAFF = '/admin/api/kyc';

export const reviewRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  everyNowAndThen(database, 60_000, 'Reminding members of their identity check', () => remindRejected(platform));
  app.get(STAFF, (asked) => {
    const people = new Map(everybody(database).map((person) => [person.id, person]));
    const items = begunChecks(database).flatMap((id) => people.get(id) ?? []);
    return asked.json({ items: items.map((person) => listItem(database, person)) });
  });
  app.get(`${STAFF}/:id`, (asked) => asked.json(review(database, asked.req.param('id')) satisfies KycReview));
  for (const size of ['thumb', 'file']) {
    app.get(`${STAFF}/:person/${size}/:step/:place`, (asked) =>
      answerPaper(asked, platform, { small: size === 'thumb', ...asked.req.param() }),
    );
  }

  const wanted = {
    decision: oneOf('approve', 'reject', 'reset'),
    note: textUpTo(300),
    steps: list(oneOf(...SENT_STEPS)),
    seen: optional(text),
    requestId: text,
  };
  app.post(`${STAFF}/sanctions/refresh`, (asked) => {
    keepSetting(database, 'lists-at', new Date().toISOString());
    return asked.json({ sources: listCounts(), changed: 0 });
  });
  app.post(`${STAFF}/:id/decision`, async (asked) => {
    const { note, requestId, ...typed } = await readFields(asked, wanted);
    const { id } = asked.get('person');
    once(asked, platform, requestId, () => decideOn(platform, id, asked.req.param('id'), { ...typed, note: note.trim() }));
    return asked.json({});
  });

  const bio = (): { bio: BioMode } => ({ bio: setting(database, 'bio') as BioMode });
  app.get('/admin/api/kyc-settings', (asked) => asked.json(bio()));
  app.post('/admin/api/kyc-settings', async (asked) => {
    const { bio: mode } = await readFields(asked, { bio: oneOf('approve', 'automatic') });
    keepSetting(database, 'bio', mode);
    return asked.json(bio());
  });
};
