// A company's papers: what its owner uploads and what the register writes. A newer version takes an older one's place and keeps it.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { type CompanyDocument, FILING, PROOF, RESOLUTION } from '#company/rules/records.ts';
import { isTooLarge, TOO_LARGE } from '#company/rules/steps.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { firstPage } from '../base/files/first-page.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { answerPicture } from '../files/pictures.ts';

const FILES = 'company-documents';
const PREVIEW_WIDTH = 640;

/** The kinds that a member may upload. */
export const DOCUMENT_KINDS: [key: string, label: string][] = [
  ['articles', 'Articles of association'],
  ['register-extract', 'Register extract'],
  ['shareholder-agreement', 'Shareholders’ agreement'],
  ['annual-accounts', 'Annual accounts'],
  ['statement', 'Statement or certificate'],
  ['contract', 'Contract'],
  ['permit', 'Permit or licence'],
  ['other', 'Other document'],
  [FILING, 'Local register’s confirmation'],
  [RESOLUTION, 'Notarised resolution'],
];

/** What a member uploads, and where it belongs. */
export const UPLOADED_KINDS = new Map([...DOCUMENT_KINDS, [PROOF, 'Proof of ownership']]);

/** Of these there is one in force, whatever its file is called. Any other paper is replaced by one of its kind with the same name. */
const ONE_IN_FORCE = new Set([FILING, RESOLUTION, 'articles', 'register-extract', 'formation-resolution']);

/** A phone's camera gives all its pictures this one. */
const NO_NAME = /^image\.(jpe?g|png)$/i;

interface Kept {
  id: string;
  kind: string;
  kind_label: string;
  name: string;
  content_type: string;
  digest: string;
  uploaded_at: number;
  superseded_by: string;
  superseded_at: number | null;
}

const timeOf = (at: number | null): string => (at ? new Date(at).toISOString() : '');

/** Oldest first, with the versions that were replaced. */
export const documentsOf = (database: Database, company: string): CompanyDocument[] =>
  rows<Kept>(database, 'select * from company_documents where company = ? order by uploaded_at, rowid', company).map((kept) => ({
    id: kept.id,
    kind: kept.kind,
    kindLabel: kept.kind_label,
    name: kept.name,
    contentType: kept.content_type,
    uploadedAt: timeOf(kept.uploaded_at),
    supersededBy: kept.superseded_by,
    supersededAt: timeOf(kept.superseded_at),
    preview: kept.content_type !== TEXT,
  }));

const TEXT = 'text/plain';

interface NewDocument {
  kind: string;
  /** For a kind that members do not upload themselves. */
  kindLabel?: string;
  name: string;
  /** A text that the register wrote, or a file's bytes. */
  content: string | Uint8Array;
}

/** Keeps a document of a company, in place of the version before it, and gives its id. */
export function keepDocument({ settings, database }: Platform, company: string, document: NewDocument, at = Date.now()): string {
  const { kind, name, content } = document;
  const label = document.kindLabel ?? UPLOADED_KINDS.get(kind) ?? kind;
  const type = typeof content === 'string' ? TEXT : mediaType(content);
  const digest = keepBytes(settings, FILES, typeof content === 'string' ? Buffer.from(content) : content);
  const id = randomUUID();
  return inOneStep(database, () => {
    run(
      database,
      `update company_documents set superseded_by = ?, superseded_at = ?
       where company = ? and kind = ? and superseded_by = '' and (? or name = ?)`,
      id,
      at,
      company,
      kind,
      ONE_IN_FORCE.has(kind) ? 1 : 0,
      NO_NAME.test(name) ? null : name,
    );
    run(
      database,
      'insert into company_documents (id, company, kind, kind_label, name, content_type, digest, uploaded_at) values (?, ?, ?, ?, ?, ?, ?, ?)',
      id,
      company,
      kind,
      label,
      name,
      type,
      digest,
      at,
    );
    return id;
  });
}

const BEGINNINGS: [type: string, first: number[]][] = [
  ['application/pdf', [0x25, 0x50, 0x44, 0x46]],
  ['image/jpeg', [0xff, 0xd8, 0xff]],
  ['image/png', [0x89, 0x50, 0x4e, 0x47]],
];

/** What the bytes are, whatever their name says. */
function mediaType(bytes: Uint8Array): string {
  const found = BEGINNINGS.find(([, first]) => first.every((byte, place) => bytes[place] === byte));
  return found?.[0] ?? refuse(400, 'Choose a PDF, a JPEG or a PNG.');
}

/** The bytes of an uploaded file. */
export function uploadedBytes(contentBase64: string): Uint8Array {
  if (!contentBase64 || !/^[A-Za-z0-9+/]*={0,2}$/.test(contentBase64)) refuse(400, 'This file could not be read.');
  const bytes = Buffer.from(contentBase64, 'base64');
  return isTooLarge(bytes.length) ? refuse(413, TOO_LARGE) : bytes;
}

const requireDocument = (database: Database, company: string, id: string): Kept =>
  row<Kept>(database, 'select * from company_documents where company = ? and id = ?', company, id) ??
  refuse(404, 'The document is not available.');

export function answerDocument(asked: Asked, { settings, database }: Platform, company: string, id: string): Response {
  const { digest, name, content_type: type } = requireDocument(database, company, id);
  return answerFile(asked, keptFile(settings, FILES, digest), { digest, name, type, preview: true });
}

/** A text that the register wrote. */
export const keptText = ({ settings, database }: Platform, company: string, id: string): string =>
  readFileSync(keptFile(settings, FILES, requireDocument(database, company, id).digest), 'utf8');

/** A picture of the first page, small enough for a card. */
export async function answerPreview(asked: Asked, platform: Platform, company: string, id: string): Promise<Response> {
  const { digest, name, content_type: type } = requireDocument(platform.database, company, id);
  if (type !== 'application/pdf') return answerPicture(asked, platform, FILES, { digest, name, type }, PREVIEW_WIDTH);
  const picture = (await firstPage(platform.settings, FILES, digest)) ?? refuse(404, 'There is no picture of this file.');
  return answerFile(asked, picture, { digest: `page-${digest}`, name: `${name}.jpg`, type: 'image/jpeg' });
}
