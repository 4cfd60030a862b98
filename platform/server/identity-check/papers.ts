// What members send to prove who they are: their papers and the pictures of their face. Only who checked whose they are asks for them.
import { randomUUID } from 'node:crypto';
import { FILE_TOO_LARGE, KYC_FILE_LIMIT, type SentStep } from '#identity-check/rules/kyc-status.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { firstPage } from '../base/files/first-page.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { notesUnnamed, whenUnnamed } from '../base/files/unnamed-files.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { answerPicture, dropPictures } from '../files/pictures.ts';

const FILES = 'identity-papers';
const TILE_WIDTH = 320;

export const paperTables = `
  create table identity_papers (id text primary key, person text not null references people on delete cascade, step text not null, place integer not null,
    name text not null, content_type text not null, digest text not null, uploaded_at text not null, unique (person, step, place));
  create index identity_papers_by_digest on identity_papers (digest);`;

export const unnamedPaperTables = notesUnnamed('identity_papers', FILES);

const isNamed = (database: Database, digest: string): boolean => !!row(database, 'select 1 from identity_papers where digest = ?', digest);

/** Somebody's papers go with their account. */
export const dropUnnamedPapers = (platform: Platform): void =>
  whenUnnamed(
    platform,
    FILES,
    (digest) => isNamed(platform.database, digest),
    (digest) => dropPictures(platform.settings, FILES, digest),
  );

export interface NewPaper {
  name: string;
  bytes: Uint8Array;
}

interface Paper {
  name: string;
  content_type: string;
  digest: string;
  uploaded_at: string;
}

const begins = (bytes: Uint8Array, text: string, at = 0): boolean =>
  Buffer.from(bytes.subarray(at, at + text.length)).toString('latin1') === text;

/** What the bytes are, whatever their name says. */
function mediaType(bytes: Uint8Array): string {
  if (begins(bytes, '%PDF')) return 'application/pdf';
  if (begins(bytes, '\xFF\xD8\xFF')) return 'image/jpeg';
  if (begins(bytes, '\x89PNG')) return 'image/png';
  if (begins(bytes, 'RIFF') && begins(bytes, 'WEBP', 8)) return 'image/webp';
  if (['heic', 'heix', 'mif1', 'msf1', 'heim'].some((brand) => begins(bytes, `ftyp${brand}`, 4))) return 'image/heic';
  return refuse(400, 'Choose pictures or a PDF.');
}

/** The bytes of a file as pages send them. */
export function paperBytes(contentBase64: string): Uint8Array {
  if (!contentBase64 || !/^[A-Za-z0-9+/]*={0,2}$/.test(contentBase64)) refuse(400, 'This file could not be read.');
  const bytes = Buffer.from(contentBase64, 'base64');
  return bytes.length > KYC_FILE_LIMIT ? refuse(413, FILE_TOO_LARGE) : bytes;
}

export const papersOf = (database: Database, person: string, step: SentStep): Paper[] =>
  rows(database, 'select * from identity_papers where person = ? and step = ? order by place', person, step);

/** Keeps what was sent for a step in place of what was there. */
export function keepPapers(
  { settings, database }: Platform,
  person: string,
  step: SentStep,
  papers: readonly NewPaper[],
  at: string,
): void {
  const typed = papers.map((paper) => ({ ...paper, type: mediaType(paper.bytes) }));
  run(database, 'delete from identity_papers where person = ? and step = ?', person, step);
  typed.forEach(({ name, bytes, type }, place) => {
    run(
      database,
      'insert into identity_papers values (?, ?, ?, ?, ?, ?, ?, ?)',
      randomUUID(),
      person,
      step,
      place,
      name,
      type,
      keepBytes(settings, FILES, bytes),
      at,
    );
  });
}

/** Answers with a file, or with the small picture of it. */
export async function answerPaper(
  asked: Asked,
  platform: Platform,
  { person, step, place, small }: { person: string; step: string; place: string; small: boolean },
): Promise<Response> {
  const { settings, database } = platform;
  const {
    name,
    content_type: type,
    digest,
  } = row<Paper>(
    database,
    'select * from identity_papers where person = ? and step = ? and place = ?',
    person,
    step,
    /^\d{1,9}$/.test(place) ? Number(place) : 0,
  ) ?? refuse(404, 'This file is not available.');
  const isPdf = type === 'application/pdf';
  if (!isPdf && type !== 'image/heic') return answerPicture(asked, platform, FILES, { digest, name, type }, small ? TILE_WIDTH : undefined);
  if (!small) return answerFile(asked, keptFile(settings, FILES, digest), { digest, name, type });
  const picture = (isPdf && (await firstPage(settings, FILES, digest))) || refuse(404, 'There is no picture of this file.');
  return answerFile(asked, picture, { digest: `page-${digest}`, name: `${name}.jpg`, type: 'image/jpeg' });
}
