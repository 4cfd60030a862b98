// Documents of a shop's repository, with the pictures of their first pages.
import { createReadStream } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { downloadName } from '#shop-editor/rules/content.ts';
import { row, run } from '../base/data/database.ts';
import { earlierFirstPage, firstPage } from '../base/files/first-page.ts';
import { type ArrivedFile, answerFile, digestOf, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { oneByOne } from '../base/files/large-bodies.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { escapeText } from '../base/site/pages.ts';
import { answerPicture } from '../files/pictures.ts';
import { beginOf, documentType, pictureType, playedType, textReader } from './file-kinds.ts';
import { addPicture, type NewPicture, ownFolder } from './pictures.ts';

/** Where their bytes lie. */
export const DOCUMENTS = 'shop-documents';

interface ShopDocument {
  id: string;
  name: string;
  type: string;
  digest: string;
  cover: string;
  ending: string;
}

/** What stands at this address never changes, so browsers need not ask for it again. */
export function keptForGood(answer: Response): Response {
  if (answer.ok) answer.headers.set('Cache-Control', 'private, max-age=31536000, immutable');
  return answer;
}

const documentById = ({ database }: Platform, shop: string, id: string): ShopDocument | undefined =>
  row<ShopDocument>(database, 'select id, name, type, digest, cover, ending from shop_documents where shop = ? and id = ?', shop, id);

export const ownDocument = (platform: Platform, shop: string, id: string): ShopDocument =>
  documentById(platform, shop, id) ?? refuse(404, 'This document is not there');

const EXCERPT = 120;

/** The ending of a file's name, which tells devices what it is; whatever people call it later, its download keeps that. */
const endingIn = (name: string): string => /\.[a-z\d]{1,8}$/i.exec(name)?.[0] ?? '';

export function renameDocument({ database }: Platform, { id, name, ending }: ShopDocument, wanted: string): void {
  run(database, 'update shop_documents set name = ?, ending = ? where id = ?', wanted, ending || endingIn(name), id);
}

/** A picture that came as a document is taken as the picture that it is. */
export async function addDocument(platform: Platform, shop: string, arrived: ArrivedFile, picture: Required<NewPicture>) {
  const { id: key, name, folder } = picture;
  try {
    const begin = beginOf(arrived.file, EXCERPT * 4);
    if (pictureType(begin)) {
      const added = await oneByOne(async () => addPicture(platform, shop, await readFile(arrived.file), picture));
      return { ...added, type: 'picture' };
    }
    const type = await documentType(arrived.file);
    const before = documentById(platform, shop, key);
    if (before) return { key, name: before.name, type: before.type };
    const excerpt = type === 'text/plain' ? (await textReader(arrived.file))!.read(begin).replace(/\s+/g, ' ').slice(0, EXCERPT) : '';
    const { database } = platform;
    arrived.keep();
    run(
      database,
      `insert into shop_documents (id, shop, folder, name, type, digest, excerpt, ending, place) values (?, ?, ?, ?, ?, ?, ?, ?, (select coalesce(max(place), 0) + 1 from shop_documents where shop = ?))`,
      key,
      shop,
      ownFolder(database, shop, folder),
      name,
      type,
      arrived.digest,
      excerpt,
      endingIn(name),
      shop,
    );
    return { key, name, type };
  } finally {
    arrived.drop();
  }
}

/** A document with the name under which it is saved. */
export const asDownload = (file: ShopDocument): ShopDocument => ({
  ...file,
  name: downloadName({ ...file, pdf: file.type === 'application/pdf' }),
});

const READ = 'max-width:42em;margin:2em auto;padding:0 1em;font:15px/1.5 sans-serif;white-space:pre-wrap';
const PLAYED = 'display:grid;place-items:center;height:100vh;margin:0;background:#000';

/** A PDF for the browser's own reader; of text its words; a film or sound with its player; of anything else its name. */
export function answerPreview(asked: Asked, { settings }: Platform, file: ShopDocument): Response {
  const kept = keptFile(settings, DOCUMENTS, file.digest);
  if (file.type === 'application/pdf' && asked.req.query('as') !== 'file') {
    const answer = answerFile(asked, kept, asDownload(file));
    // Browsers show no PDF in a sandbox. It cannot act as a page of the site without one either.
    answer.headers.set('Content-Security-Policy', "default-src 'none'; frame-ancestors 'self'");
    return answer;
  }
  const type = file.type === 'text/plain' ? undefined : playedType(beginOf(kept));
  if (type && asked.req.query('read') === 'play') return answerFile(asked, kept, { ...file, type });
  const player = '<video src="?read=play" controls controlslist="nodownload" autoplay playsinline style="max-width:100%;max-height:100%">';
  const head = `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${escapeText(file.name)}</title>`;
  const headers = {
    'Content-Type': 'text/html; charset=utf-8',
    // A player in a sandbox gets no films.
    'Content-Security-Policy': `${type ? "media-src 'self'" : 'sandbox'}; default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'self'`,
  };
  if (file.type === 'application/pdf') {
    const { name } = asDownload(file);
    const words = `${escapeText(file.name)}\n\nThis browser shows no PDFs. <a href="?" download="${escapeText(name)}">Download the file</a>`;
    const policy = "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'self'";
    return asked.body(`${head}<body style="${READ}">${words}`, 200, { ...headers, 'Content-Security-Policy': policy });
  }
  if (type) return asked.body(`${head}<body style="${PLAYED}">${player}</video>`, 200, headers);
  const sheet = `${head}<body style="${READ}">`;
  if (file.type !== 'text/plain')
    return asked.body(`${sheet}${escapeText(`${file.name}\n\nThis file can't be shown here.`)}`, 200, headers);
  // Without ranges it goes out as it is read: packed, it would first lie in memory as a whole.
  return asked.body(Readable.toWeb(Readable.from(textPage(sheet, kept))) as ReadableStream, 200, { ...headers, 'Accept-Ranges': 'none' });
}

async function* textPage(sheet: string, file: string): AsyncGenerator<Uint8Array> {
  yield Buffer.from(sheet);
  const letters = await textReader(file);
  for await (const part of createReadStream(file) as AsyncIterable<Uint8Array>) yield Buffer.from(escapeText(letters!.read(part)));
}

function keepCover({ database, settings }: Platform, { id }: ShopDocument, bytes: Uint8Array): string {
  const cover = keepBytes(settings, 'shop-covers', bytes);
  run(database, 'update shop_documents set cover = ? where id = ?', cover, id);
  return cover;
}

/** The picture of a first page, as the editor drew it. */
export function takeCover(platform: Platform, file: ShopDocument, bytes: Uint8Array): string {
  if (!pictureType(bytes)) refuse(415, 'This is not a picture');
  return keepCover(platform, file, bytes);
}

/** Whether the server drew it when it could not draw scanned pages yet. What the editor drew stays. */
async function isDrawnEarlier({ settings }: Platform, { digest, cover }: ShopDocument): Promise<boolean> {
  const earlier = cover && (await readFile(earlierFirstPage(settings, DOCUMENTS, digest)).catch(() => undefined));
  return !!earlier && digestOf(earlier) === cover;
}

/** Draws a PDF's first page; empty when that cannot be done. */
export async function drawCover(platform: Platform, file: ShopDocument): Promise<string> {
  if (file.type !== 'application/pdf' || (file.cover && !(await isDrawnEarlier(platform, file)))) return file.cover;
  const drawn = await firstPage(platform.settings, DOCUMENTS, file.digest);
  return drawn ? keepCover(platform, file, await readFile(drawn)) : file.cover;
}

export async function answerCover(asked: Asked, platform: Platform, file: ShopDocument): Promise<Response> {
  const { name } = file;
  const cover = file.cover && (await drawCover(platform, file));
  if (!cover) return asked.notFound();
  const type = pictureType(beginOf(keptFile(platform.settings, 'shop-covers', cover))) ?? 'application/octet-stream';
  const answer = answerPicture(asked, platform, 'shop-covers', { digest: cover, name, type });
  return asked.req.query('v') === cover ? answer.then(keptForGood) : answer;
}
