// Certified letters: their numbers, the pages as they were filed, and who is asked to sign beside the writer.

import { createHash } from 'node:crypto';
import QRCode from 'qrcode';
import type { LetterCertification, LetterQrResult, PendingCountersignature } from '#letter/rules/certificate.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { largeBody } from '../base/files/large-bodies.ts';
import { notesUnnamed, whenUnnamed } from '../base/files/unnamed-files.ts';
import { forGuests, inPieces } from '../base/people/access.ts';
import { type Person, signedIn } from '../base/people/sessions.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { fieldsOf, list, number, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { escapeText, page } from '../base/site/pages.ts';
import { alsoShareDocument, documentIdsOf, dropDocuments, type FiledDocument, filedDocument, mayOpen } from '../files/documents.ts';
import { isOthers, mailboxById, mailboxesOf, requireMailbox } from '../mail/mailboxes.ts';

const PAGES = 'letter-pages';
const MOST_PAGES = 500;
/** More than a hundred full pages as text. A longer letter is there as its PDF alone. */
const WITH_PAGES = 80_000_000;
/** More than a page has room for. */
const WORDS = textUpTo(20_000);

export const certificateTables = [
  `create table letter_certificates (number integer primary key autoincrement, document text not null unique references filed_documents on delete cascade, sha256 text not null, certification text not null, certified_at text not null);
   create table letter_pages (document text not null references filed_documents on delete cascade, place integer not null, digest text not null, primary key (document, place));
   create table letter_countersignatures (document text not null references filed_documents on delete cascade, mailbox text not null references mailboxes on delete cascade, asked_by text not null, asked_at text not null, signed_by text not null default '', signed_at text not null default '',
     primary key (document, mailbox));
   create index letter_countersignatures_by_mailbox on letter_countersignatures (mailbox);`,
  `alter table letter_pages add column words text not null default '';`,
  'alter table letter_countersignatures add column asker text references people on delete set null;',
  `${notesUnnamed('letter_pages', PAGES)}
   create index letter_pages_by_digest on letter_pages (digest);`,
];

interface CertificateRow {
  number: number;
  document: string;
  sha256: string;
  certified_at: string;
}
interface Countersignature {
  document: string;
  mailbox: string;
  asked_by: string;
  /** Who that is. */
  asker: string | null;
  signed_by: string;
  signed_at: string;
}

const certificateOf = ({ database }: Platform, document: string): CertificateRow | undefined =>
  row(database, 'select * from letter_certificates where document = ?', document);

/** Such as "ZC-2026-004417". */
const codeOf = ({ number: running, certified_at }: CertificateRow): string =>
  `ZC-${certified_at.slice(0, 4)}-${String(running).padStart(6, '0')}`;

const countersignaturesOf = ({ database }: Platform, document: string): Countersignature[] =>
  rows(database, 'select * from letter_countersignatures where document = ? order by asked_at', document);

/** The mailboxes for which somebody signs: their own, and those that are a team's or nobody's. */
const signsFor = (platform: Platform, person: Person): Set<string> =>
  new Set(mailboxesOf(platform, person).flatMap((mailbox) => (isOthers(mailbox, person.id) ? [] : mailbox.id)));

/** Whoever had it written, or asks for the signature, is no second person, whichever mailbox they have open. */
const isWriter = ({ database }: Platform, person: string, letter: FiledDocument, asker: string | null): boolean =>
  person === asker || person === mailboxById(database, letter.mailbox)?.owner;

/** What of a letter waits for this person. */
function waitingFor(platform: Platform, person: Person, document: string): Countersignature[] {
  const letter = filedDocument(platform, document);
  const own = signsFor(platform, person);
  return countersignaturesOf(platform, document).filter(
    ({ mailbox, asker, signed_at }) => !signed_at && own.has(mailbox) && !!letter && !isWriter(platform, person.id, letter, asker),
  );
}

/** A letter that its own mailbox has filed. */
function ownLetter(platform: Platform, asked: Asked, id: string | undefined, profile: string): FiledDocument {
  const mailbox = requireMailbox(platform, asked.get('person'), profile).id;
  const letter = filedDocument(platform, id ?? '');
  return letter?.mailbox === mailbox ? letter : refuse(403, 'This document is not yours.');
}

const event = record({ id: textUpTo(100), signedAt: textUpTo(40) });
const certification = record({
  documentName: textUpTo(300),
  templateName: textUpTo(300),
  contentBytes: number,
  sha256: textUpTo(64),
  signatures: list(event),
  history: list(record({ action: textUpTo(1000), at: textUpTo(40) })),
});

function certify(platform: Platform, document: string, about: LetterCertification): CertificateRow {
  const { database } = platform;
  return inOneStep(database, () => {
    const known = certificateOf(platform, document);
    if (known && known.sha256 !== about.sha256) refuse(409, 'This document was certified for other words. File the letter again.');
    if (!known)
      run(
        database,
        'insert into letter_certificates (document, sha256, certification, certified_at) values (?, ?, ?, ?)',
        ...[document, about.sha256, JSON.stringify(about), new Date().toISOString()],
      );
    return certificateOf(platform, document)!;
  });
}

/** A certified letter stays when its mailbox goes: others have it on paper, or signed it. So does a signature under theirs. */
export function keepCertified(database: Database, mailbox: string): string[] {
  const sql = 'select document from letter_certificates where document in (select value from json_each(?))';
  const certified = rows<{ document: string }>(database, sql, JSON.stringify(documentIdsOf(database, mailbox))).map(
    ({ document }) => document,
  );
  dropDocuments(database, mailbox, certified);
  run(database, "delete from letter_countersignatures where mailbox = ? and signed_at = ''", mailbox);
  return ['filed_documents', 'letter_countersignatures'];
}

export function certificateRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;
  whenUnnamed(platform, PAGES, (digest) => !!row(database, 'select 1 from letter_pages where digest = ?', digest));

  app.post('/api/documents/:id/pages', inPieces, async (asked) => {
    const letter = filedDocument(platform, asked.req.param('id'));
    // Nothing of it is read for a letter that isn't theirs.
    if (!mailboxesOf(platform, asked.get('person')).some(({ id }) => id === letter?.mailbox)) refuse(403, 'This document is not yours.');
    await largeBody(asked, platform, { kind: PAGES, most: WITH_PAGES }, (body) => filePages(asked, body.toString()));
    return asked.json({});
  });
  const pagesFields = { profile: text, pages: list(text, MOST_PAGES), words: list(WORDS, MOST_PAGES) };
  function filePages(asked: Asked, body: string): void {
    const { profile, pages, words } = fieldsOf(body, pagesFields);
    const { id } = ownLetter(platform, asked, asked.req.param('id'), profile);
    const contents = pages.map((content) => Buffer.from(content, 'base64'));
    const digests = contents.map((content) => createHash('sha256').update(content).digest('hex'));
    const filed = rows<{ digest: string }>(database, 'select digest from letter_pages where document = ? order by place', id);
    if (filed.length > 0 && filed.map(({ digest }) => digest).join() === digests.join()) return;
    // They are what was certified, and what others sign.
    if (filed.length > 0 || countersignaturesOf(platform, id).some(({ signed_at }) => signed_at))
      refuse(409, 'The pages of this letter are filed already.');
    for (const content of contents) keepBytes(settings, PAGES, content);
    inOneStep(database, () =>
      digests.forEach(
        (digest, place) =>
          void run(
            database,
            'insert into letter_pages (document, place, digest, words) values (?, ?, ?, ?)',
            ...[id, place + 1, digest, words[place] ?? ''],
          ),
      ),
    );
  }
  app.get('/api/documents/:id/pages/:place', (asked) => {
    const id = asked.req.param('id');
    if (!mayOpen(platform, asked.get('person'), id)) refuse(403, 'This letter is not for you.');
    const place = Number(asked.req.param('place')) || 0;
    const found = row<{ digest: string }>(database, 'select digest from letter_pages where document = ? and place = ?', id, place);
    if (!found) refuse(404, 'There is no such page.');
    return answerFile(asked, keptFile(settings, PAGES, found.digest), {
      digest: found.digest,
      name: `Page ${place}.jpg`,
      type: 'image/jpeg',
    });
  });

  app.post('/api/letter-qr', async (asked) => {
    const given = await readFields(asked, { profile: text, documentId: text, certification });
    if (!/^[\da-f]{64}$/.test(given.certification.sha256)) refuse(400, 'The fingerprint did not arrive whole.');
    const { id } = ownLetter(platform, asked, given.documentId, given.profile);
    const certificate = certify(platform, id, given.certification);
    const value = new URL(`/verify/${id}`, settings.publicSite || openedAt(asked)).href;
    const qrCode = await QRCode.toDataURL(value, { margin: 1, width: 264 });
    return asked.json({ value, qrCode, certificationCode: codeOf(certificate) } satisfies LetterQrResult);
  });

  // Nobody but the writer and those who are asked can open the letter.
  app.post('/api/documents/:id/share', async (asked) => {
    const { profile, granteeProfileId } = await readFields(asked, { profile: text, granteeProfileId: text });
    const person = asked.get('person');
    const letter = ownLetter(platform, asked, asked.req.param('id'), profile);
    const { id, mailbox } = letter;
    const { owner, is_team } = mailboxById(database, granteeProfileId) ?? refuse(404, 'This member is no longer here.');
    if (granteeProfileId === mailbox || (owner && !is_team && isWriter(platform, owner, letter, person.id)))
      refuse(400, 'A second person has to sign.');
    inOneStep(database, () => {
      alsoShareDocument(platform, id, granteeProfileId);
      run(
        database,
        'insert into letter_countersignatures (document, mailbox, asked_by, asker, asked_at) values (?, ?, ?, ?, ?) on conflict do nothing',
        ...[id, granteeProfileId, person.name, person.id, new Date().toISOString()],
      );
    });
    return asked.json({});
  });

  app.get('/api/documents', (asked, next) => {
    if (!asked.req.query('pending')) return next();
    const person = asked.get('person');
    const waiting = [...signsFor(platform, person)].flatMap((mailbox) =>
      rows<Countersignature>(database, "select * from letter_countersignatures where mailbox = ? and signed_at = ''", mailbox),
    );
    const pendingCountersignatures = waiting.flatMap(({ document, asked_by, asker }): PendingCountersignature[] => {
      const letter = filedDocument(platform, document);
      if (!letter || isWriter(platform, person.id, letter, asker)) return [];
      return [{ id: document, fileName: letter.file_name, reason: letter.reason, ownerName: asked_by }];
    });
    return asked.json({ pendingCountersignatures });
  });

  app.post('/api/documents/:id/countersign', (asked) => {
    const person = asked.get('person');
    const id = asked.req.param('id');
    const wanted = waitingFor(platform, person, id);
    // The answer to the first request may have been lost on its way.
    const own = signsFor(platform, person);
    const hasSigned = countersignaturesOf(platform, id).some(({ mailbox, signed_at }) => signed_at && own.has(mailbox));
    if (wanted.length === 0 && !hasSigned) refuse(403, 'You were not asked to sign this letter.');
    for (const { document, mailbox } of wanted)
      run(
        database,
        "update letter_countersignatures set signed_by = ?, signed_at = ? where document = ? and mailbox = ? and signed_at = ''",
        ...[person.name, new Date().toISOString(), document, mailbox],
      );
    return asked.json({});
  });

  // Whoever was asked to sign and has not signed in yet comes back here afterwards.
  app.get('/verify/:id/open', (asked) => asked.redirect(`/verify/${encodeURIComponent(asked.req.param('id'))}`));
  app.get('/verify/:id', forGuests, (asked) => verifyPage(asked, platform, asked.req.param('id')));
}

const day = (time: string): string =>
  new Date(time).toLocaleString('en-GB', { dateStyle: 'long', timeStyle: 'short', timeZone: 'UTC' }).concat(' UTC');

/** Anybody learns that a letter is genuine. What it says is for those who may open it. */
async function verifyPage(asked: Asked, platform: Platform, id: string): Promise<Response> {
  const letter = filedDocument(platform, id);
  const certificate = letter && certificateOf(platform, id);
  const viewer = signedIn(asked, platform, 'member') ?? signedIn(asked, platform, 'admin');
  const isOpen = !!letter && !!viewer && mayOpen(platform, viewer, id);
  if (!letter || (!certificate && !isOpen)) return asked.notFound();
  const seal = certificate
    ? `Certificate No. ${codeOf(certificate)}, ${day(certificate.certified_at)}`
    : 'This letter is not certified yet.';
  const state = certificate ? 'is-certified' : 'is-uncertified';
  const words = { title: certificate ? 'This letter is genuine' : letter.file_name, seal, state, id };
  if (!isOpen) {
    const signIn = `<a class="button" href="/verify/${encodeURIComponent(id)}/open">Sign in to open it</a>`;
    return page(asked, platform, 'verify', { words, part: viewer ? '' : signIn });
  }
  const signers = countersignaturesOf(platform, id);
  const isAsked = waitingFor(platform, viewer, id).length > 0;
  const signed = signers.map(({ mailbox, signed_by, signed_at }) => {
    const { address = '', display_name = '' } = mailboxById(platform.database, mailbox) ?? {};
    // Anybody may bear a name; the address is one person's.
    const name = `${signed_by || display_name}${address && ` (${address})`}`;
    return `<li>${escapeText(signed_at ? `Countersigned by ${name}, ${day(signed_at)}` : `Waiting for ${name}`)}</li>`;
  });
  const pages = rows<{ place: number; words: string }>(
    platform.database,
    'select place, words from letter_pages where document = ? order by place',
    id,
  );
  const address = `/api/documents/${encodeURIComponent(id)}`;
  const drawn = pages.map(({ place, words: said }) => {
    const lines = said.split('\n').filter(Boolean);
    const heard = lines.map((line) => `<p dir="auto">${escapeText(line)}</p>`).join('');
    return `<section aria-label="Page ${place}"><img src="${address}/pages/${place}" alt="${heard ? '' : `Page ${place}`}" loading="lazy"><div class="visually-hidden">${heard}</div></section>`;
  });
  const part = [
    `<p class="from">${escapeText(letter.file_name)} · ${escapeText(letter.editor)}</p>`,
    signed.length > 0 ? `<ul class="signed">${signed.join('')}</ul>` : '',
    `<div class="actions">${isAsked ? '<button id="countersign" class="button primary" type="button">Countersign</button>' : ''}<a class="button" href="${address}" target="_blank">Open the PDF</a></div>`,
    '<p id="verifyStatus" class="quiet" role="status"></p>',
    `<div class="sheets">${drawn.join('')}</div>`,
  ];
  return page(asked, platform, 'verify', { words, part: part.join('') });
}
