// Documents that people file under a project. Their mailbox decides who else may see them, and the museum's are for everybody.

import { randomUUID } from 'node:crypto';
import QRCode from 'qrcode';
import type { CloudDocument, DocumentsAnswer } from '#files/rules/filed-documents.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { type ArrivedBytes, answerFile, keepBytes, keptFile, shareBytes } from '../base/files/kept-files.ts';
import { largeRequest } from '../base/files/large-bodies.ts';
import { whenUnnamed } from '../base/files/unnamed-files.ts';
import { inPieces } from '../base/people/access.ts';
import type { Person } from '../base/people/sessions.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { fieldsOf, list, number, oneOf, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { mailboxesOf, requireMailbox } from '../mail/mailboxes.ts';
import { addFile, CLOUD, expectUpload, fileById, filesWithFolders, requireFile } from './folders.ts';
import { answerPicture, dropPictures } from './pictures.ts';

const DOCUMENTS = 'documents';
/** A film of 200 MB as text. */
const LARGEST = 280_000_000;

export interface FiledDocument {
  id: string;
  mailbox: string;
  file_name: string;
  project_name: string;
  project_code: string;
  category_code: string;
  country: string;
  reason: string;
  editor: string;
  repository: 'museum' | 'private';
  content_type: string;
  size: number;
  digest: string;
  created_at: string;
}

const CATEGORIES: Record<string, string> = {
  'CA-009': 'Correspondence',
  'CA-042': 'Signatures',
  'CA-100': 'Chat files',
};

const VISIBLE =
  "(mailbox = ? or repository = 'museum' or exists (select 1 from filed_document_access as shown where document = id and shown.mailbox = ?))";

function accessTo({ database }: Platform, id: string): string[] {
  return rows<{ mailbox: string }>(database, 'select mailbox from filed_document_access where document = ? order by place', id).map(
    ({ mailbox }) => mailbox,
  );
}

const shown = (platform: Platform, found: FiledDocument): CloudDocument => ({
  id: found.id,
  fileName: found.file_name,
  projectName: found.project_name,
  projectCode: found.project_code,
  category: CATEGORIES[found.category_code] ?? 'Documents',
  categoryCode: found.category_code,
  reason: found.reason,
  editor: found.editor,
  contentType: found.content_type,
  size: found.size,
  createdAt: found.created_at,
  repository: found.repository,
  ownerProfileId: found.mailbox,
  accessProfileIds: accessTo(platform, found.id),
  qrCodeUrl: `/api/documents/${found.id}/code`,
});

interface NewDocument {
  mailbox: string;
  fileName: string;
  projectName: string;
  projectCode: string;
  categoryCode: string;
  country: string;
  reason: string;
  editor: string;
  repository?: FiledDocument['repository'];
  contentType: string;
  bytes: Uint8Array | ArrivedBytes;
  createdAt?: string;
}

export function fileDocument(platform: Platform, document: NewDocument): string {
  const id = randomUUID();
  const { bytes } = document;
  if ('keep' in bytes) bytes.keep();
  const kept = 'keep' in bytes ? bytes : { digest: keepBytes(platform.settings, DOCUMENTS, bytes), size: bytes.length };
  run(
    platform.database,
    'insert into filed_documents values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
    id,
    document.mailbox,
    document.fileName,
    document.projectName,
    document.projectCode,
    document.categoryCode,
    document.country,
    document.reason,
    document.editor,
    document.repository ?? 'private',
    document.contentType,
    kept.size,
    kept.digest,
    document.createdAt ?? new Date().toISOString(),
  );
  return id;
}

const FROM_CHATS = 'CA-100';

/** Gives a document its place among the folders, where its person looks for it. */
function placeInFolders(platform: Platform, id: string): void {
  const { database, settings } = platform;
  const { mailbox, file_name: name, content_type: type, digest, size } = filedDocument(platform, id)!;
  const upload = expectUpload(platform, mailbox, { folder: '', name: name.replace(/[/\\]/g, '_'), type });
  const { path } = addFile(platform, upload, { digest, size, keep: () => shareBytes(settings, DOCUMENTS, CLOUD, digest), drop() {} });
  run(database, 'insert or replace into filed_in_folders values (?, ?)', requireFile(platform, mailbox, path).id, id);
}

/** Those that were filed before there was such a place. */
function placeEarlier(platform: Platform): void {
  const { database } = platform;
  for (const { document } of rows<{ document: string }>(database, 'select document from documents_to_place')) {
    try {
      inOneStep(database, () => placeInFolders(platform, document));
    } catch (failure) {
      // Without room, or its bytes, it stays what it was.
      console.error(`A document could not be placed in the folders: ${(failure as Error).message}`);
    }
    run(database, 'delete from documents_to_place where document = ?', document);
  }
}

export function shareDocument({ database }: Platform, id: string, mailboxes: readonly string[]): void {
  inOneStep(database, () => {
    run(database, 'delete from filed_document_access where document = ?', id);
    mailboxes.forEach((mailbox, place) => void run(database, 'insert into filed_document_access values (?, ?, ?)', id, mailbox, place));
  });
}

export const documentIdsOf = (database: Database, mailbox: string): string[] =>
  rows<{ id: string }>(database, 'select id from filed_documents where mailbox = ?', mailbox).map(({ id }) => id);

/** Takes a mailbox's documents out of the house, but not those of the museum, which are everybody's, nor those that are named. */
export function dropDocuments(database: Database, mailbox: string, but: readonly string[]): void {
  const sql = "delete from filed_documents where mailbox = ? and repository = 'private' and id not in (select value from json_each(?))";
  run(database, sql, mailbox, JSON.stringify(but));
}

/** For subsystems that look after who may see it. */
export const filedDocument = ({ database }: Platform, id: string): FiledDocument | undefined =>
  row(database, 'select * from filed_documents where id = ?', id);

export const documentPath = ({ settings }: Platform, { digest }: FiledDocument): string => keptFile(settings, DOCUMENTS, digest);

/** One mailbox more may see it. */
export function alsoShareDocument(platform: Platform, id: string, mailbox: string): void {
  shareDocument(platform, id, [...new Set([...accessTo(platform, id), mailbox])]);
}

function isVisible(platform: Platform, person: Pick<Person, 'id'>, { id, mailbox, repository }: FiledDocument): boolean {
  const own = new Set(mailboxesOf(platform, person).map((one) => one.id));
  return repository === 'museum' || own.has(mailbox) || accessTo(platform, id).some((one) => own.has(one));
}

export function mayOpen(platform: Platform, person: Pick<Person, 'id'>, id: string): boolean {
  const found = filedDocument(platform, id);
  return !!found && isVisible(platform, person, found);
}

/** A document that one of the person's mailboxes may see. */
function requireDocument(platform: Platform, person: Person, id = ''): FiledDocument {
  const found = filedDocument(platform, id);
  if (!found) refuse(404, 'This document is no longer here.');
  return isVisible(platform, person, found) ? found : refuse(403, 'This document is not for you.');
}

/** Files of the folders can be read beside the documents, by a name of their own; they are not filed, and nobody shares them. */
const FOLDER_FILE = 'file-';

interface ShownFile {
  /** Where its bytes lie. */
  kind: typeof DOCUMENTS | typeof CLOUD;
  digest: string;
  name: string;
  type: string;
  size: number;
}

/** A document, or a file of the folders, that one of the person's mailboxes may see. */
function requireShown(platform: Platform, person: Person, id = ''): ShownFile {
  if (!id.startsWith(FOLDER_FILE)) {
    const { digest, file_name: name, content_type: type, size } = requireDocument(platform, person, id);
    return { kind: DOCUMENTS, digest, name, type, size };
  }
  const own = mailboxesOf(platform, person).map((mailbox) => mailbox.id);
  const file = fileById(platform.database, Number(id.slice(FOLDER_FILE.length)));
  if (!file || !own.includes(file.mailbox)) refuse(404, 'This document is no longer here.');
  const { digest, name, content_type: type, size } = file;
  return { kind: CLOUD, digest, name, type, size };
}

/** What somebody chose in DOROVarez as a file, for another subsystem that keeps a copy of it. */
export function documentFile(platform: Platform, person: Person, id: string): { name: string; type: string; size: number; path: string } {
  const { kind, digest, ...file } = requireShown(platform, person, id);
  return { ...file, path: keptFile(platform.settings, kind, digest) };
}

export function answerDocumentPicture(asked: Asked, platform: Platform, id: string): Promise<Response> {
  const { kind, ...file } = requireShown(platform, asked.get('person'), id);
  return answerPicture(asked, platform, kind, file);
}

export function documentRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;

  app.get('/api/documents', (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    const found = rows<FiledDocument>(database, `select * from filed_documents where ${VISIBLE} order by created_at desc`, id, id);
    const documents = found.map((one) => shown(platform, one));
    if (!asked.req.query('folders')) return asked.json({ documents } satisfies DocumentsAnswer);
    const filed = new Set(found.map((one) => `${one.digest} ${one.file_name}`));
    const others = filesWithFolders(database, id)
      .filter(({ digest, name }) => !filed.has(`${digest} ${name}`))
      .map(
        (file): CloudDocument => ({
          id: FOLDER_FILE + file.id,
          fileName: file.name,
          projectName: file.folder,
          contentType: file.content_type,
          size: file.size,
          createdAt: file.modified_at,
          repository: 'private',
          ownerProfileId: id,
        }),
      );
    return asked.json({ documents: [...documents, ...others] } satisfies DocumentsAnswer);
  });

  placeEarlier(platform);
  whenUnnamed(
    platform,
    DOCUMENTS,
    (digest) => !!row(database, 'select 1 from filed_documents where digest = ?', digest),
    (digest) => dropPictures(settings, DOCUMENTS, digest),
  );
  const newDocument = {
    profile: text,
    categoryCode: textUpTo(20),
    country: textUpTo(2),
    projectCode: textUpTo(80),
    projectName: textUpTo(200),
    reason: textUpTo(1000),
    version: optional(number),
    repository: optional(oneOf('private')),
    fileName: textUpTo(255),
    contentType: textUpTo(200),
    contentBase64: text,
    requestId: textUpTo(100),
  };
  app.post('/api/documents', inPieces, async (asked) => {
    const person = asked.get('person');
    const id = await largeRequest(asked, platform, { kind: DOCUMENTS, most: LARGEST }, async ({ text: body, fileIn }) => {
      const { contentBase64, requestId, ...given } = fieldsOf(body, newDocument);
      const mailbox = requireMailbox(platform, person, given.profile).id;
      const arrived = fileIn(contentBase64);
      const isWhole = arrived ? arrived.isWhole : /^[\w+/]+={0,2}$/.test(contentBase64);
      if (!given.fileName || !isWhole) refuse(400, 'The document did not arrive whole.');
      const bytes = arrived ?? Buffer.from(contentBase64, 'base64');
      return once(asked, platform, requestId, () => {
        const filed = fileDocument(platform, { ...given, mailbox, editor: person.name, bytes });
        if (given.categoryCode === FROM_CHATS) placeInFolders(platform, filed);
        return filed;
      });
    });
    return asked.json({ document: shown(platform, requireDocument(platform, person, id)) });
  });

  app.get('/api/documents/:id', (asked) => {
    const { kind, ...file } = requireShown(platform, asked.get('person'), asked.req.param('id'));
    return answerFile(asked, keptFile(settings, kind, file.digest), { ...file, preview: !!asked.req.query('preview') });
  });

  app.get('/api/documents/:id/code', async (asked: Asked) => {
    const { id } = requireDocument(platform, asked.get('person'), asked.req.param('id'));
    const code = await QRCode.toString(new URL(`/api/documents/${id}`, openedAt(asked)).href, { type: 'svg', margin: 2 });
    return asked.body(code, 200, { 'Content-Type': 'image/svg+xml', 'Content-Security-Policy': "sandbox; default-src 'none'" });
  });

  app.put('/api/documents/:id/access', async (asked) => {
    const person = asked.get('person');
    if (!person.isAdmin) refuse(403, 'This is for administrators.');
    const document = requireDocument(platform, person, asked.req.param('id'));
    const { accessProfileIds, seen } = await readFields(asked, { accessProfileIds: list(text), seen: optional(list(text)) });
    const now = accessTo(platform, document.id);
    const own = new Set([...mailboxesOf(platform, person).map(({ id }) => id), ...now]);
    // What somebody else gave or took since the list was seen stays.
    const wanted = seen
      ? [...now.filter((id) => accessProfileIds.includes(id) || !seen.includes(id)), ...accessProfileIds.filter((id) => !seen.includes(id))]
      : accessProfileIds;
    const chosen = [...new Set(wanted)].filter((id) => id !== document.mailbox);
    if (chosen.some((id) => !own.has(id))) refuse(403, 'This mailbox is not yours.');
    shareDocument(platform, document.id, chosen);
    return asked.json({ document: shown(platform, document) });
  });
}
