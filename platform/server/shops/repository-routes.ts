// What the editor's repository asks for: folders, uploads, documents and their first pages.
import { randomUUID } from 'node:crypto';
import { createWriteStream, existsSync, mkdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as ByteStream } from 'node:stream/web';
import { inOneStep, run } from '../base/data/database.ts';
import { bodyOnDisk } from '../base/files/large-bodies.ts';
import { inPieces, upTo } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { list, readFields, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { filesFolder } from '../base/settings.ts';
import { addDocument, answerCover, answerPreview, DOCUMENTS, drawCover, ownDocument, renameDocument, takeCover } from './documents.ts';
import { type AddedPicture, addLargePicture, addPicture, ownFolder } from './pictures.ts';
import { keptPicture, picturePath } from './repository.ts';
import { ownShop } from './shops.ts';

const LARGEST_DOCUMENT = 200_000_000;
const LARGEST_PICTURE = 3_000_000_000;
const UPLOADS = 'shop-uploads';

const folderName = textUpTo(120);

const UPLOAD = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/;

/** What a file is called, where it goes, and the id that it brings along, by which it is known when it comes again. */
function named(asked: Asked): { name: string; folder: string; id: string } {
  const { fileName = '', folder = '', upload = '' } = asked.req.query();
  const id = UPLOAD.test(upload) ? upload : randomUUID();
  return { name: fileName.replace(/\s+/g, ' ').trim().slice(0, 160) || 'File', folder, id };
}

const bytesOf = async (asked: Asked): Promise<Uint8Array> => new Uint8Array(await asked.req.arrayBuffer());

export function repositoryRoutes(app: App, platform: Platform, api: string): void {
  const { database, settings } = platform;
  const folderOf = (shop: string, id: string): string => ownFolder(database, shop, id) ?? refuse(404, 'This folder is not there');

  app.post(`${api}/folders`, async (asked) => {
    const shop = ownShop(asked, platform);
    const { name, requestId } = await readFields(asked, { name: folderName, requestId: textUpTo(80) });
    if (!name.trim()) refuse(400, 'Give the folder a name');
    const made = once(asked, platform, requestId, () => {
      const id = randomUUID();
      const place = '(select coalesce(max(place), 0) + 1 from shop_folders where shop = ?)';
      run(database, `insert into shop_folders (id, shop, name, place) values (?, ?, ?, ${place})`, id, shop.id, name.trim(), shop.id);
      return { id, name: name.trim(), kind: 'own' };
    });
    return asked.json(made);
  });
  app.put(`${api}/folders/:folder`, async (asked) => {
    const shop = ownShop(asked, platform);
    const id = folderOf(shop.id, asked.req.param('folder'));
    const { name } = await readFields(asked, { name: folderName });
    if (!name.trim()) refuse(400, 'Give the folder a name');
    run(database, 'update shop_folders set name = ? where id = ?', name.trim(), id);
    return asked.json({ id, name: name.trim(), kind: 'own' });
  });
  app.delete(`${api}/folders/:folder`, (asked) => {
    const shop = ownShop(asked, platform);
    run(database, 'delete from shop_folders where id = ?', ownFolder(database, shop.id, asked.req.param('folder')) ?? '');
    return asked.json({});
  });
  app.post(`${api}/folder-pictures`, async (asked) => {
    const shop = ownShop(asked, platform);
    const { folder, pictures } = await readFields(asked, { folder: folderName, pictures: list(textUpTo(400)) });
    const target = folder ? folderOf(shop.id, folder) : null;
    inOneStep(database, () => {
      for (const path of pictures) {
        const id = path.slice(picturePath(shop.id, '').length);
        run(database, 'update shop_pictures set folder = ? where shop = ? and id = ?', target, shop.id, id);
      }
    });
    return asked.json({});
  });

  app.post(`${api}/pictures`, async (asked) => {
    const shop = ownShop(asked, platform);
    return asked.json(await addPicture(platform, shop.id, await bytesOf(asked), named(asked)));
  });
  app.post(`${api}/documents`, inPieces, async (asked) => {
    const shop = ownShop(asked, platform);
    const arrived = await bodyOnDisk(asked, platform, { kind: DOCUMENTS, most: LARGEST_DOCUMENT });
    return asked.json(await addDocument(platform, shop.id, arrived, named(asked)));
  });

  /** Where a large picture gathers. Its name is no word of the sender's but a number of known form. */
  function gathering(asked: Asked): { id: string; file: string } {
    const id = asked.req.param('upload') ?? '';
    if (!UPLOAD.test(id)) refuse(404, 'This upload is not there');
    const folder = join(filesFolder(settings), UPLOADS);
    mkdirSync(folder, { recursive: true });
    return { id, file: join(folder, `${ownShop(asked, platform).id}-${id}.part`) };
  }
  const sizeOf = (file: string): number => (existsSync(file) ? statSync(file).size : 0);

  app.put(`${api}/pictures/large/:upload`, inPieces, async (asked) => {
    const { id, file } = gathering(asked);
    // Chosen again, because another one beside it failed: nothing of it is needed any more.
    if (keptPicture(database, ownShop(asked, platform).id, id)) return asked.json({ arrived: LARGEST_PICTURE });
    const from = Number(asked.req.query('from'));
    // A piece that came before, because its answer was lost, is already here.
    if (from === sizeOf(file) && asked.req.raw.body) {
      let size = from;
      await pipeline(
        Readable.fromWeb(asked.req.raw.body as ByteStream<Uint8Array>),
        async function* (chunks: AsyncIterable<Uint8Array>) {
          for await (const chunk of chunks) {
            size += chunk.length;
            if (size > LARGEST_PICTURE) refuse(413, 'This picture is too large.');
            yield chunk;
          }
        },
        createWriteStream(file, { flags: 'a' }),
      );
    }
    return asked.json({ arrived: sizeOf(file) });
  });
  /** To make a large picture ready takes long: a request that comes again meanwhile waits for the same one. */
  const making = new Map<string, Promise<AddedPicture>>();
  app.post(`${api}/pictures/large/:upload`, async (asked) => {
    const shop = ownShop(asked, platform);
    const { id, file } = gathering(asked);
    const before = keptPicture(database, shop.id, id);
    if (before) return asked.json({ path: picturePath(shop.id, id), name: before.name });
    if (!making.has(file)) {
      if (sizeOf(file) !== Number(asked.req.query('size'))) refuse(409, 'This picture did not arrive whole');
      if (sizeOf(file) === 0) refuse(415, 'This picture is empty');
      const made = addLargePicture(platform, shop.id, file, { ...named(asked), id }).finally(() => {
        making.delete(file);
        rmSync(file, { force: true });
      });
      making.set(file, made);
    }
    return asked.json(await making.get(file)!);
  });

  const documentOf = (asked: Asked) => ownDocument(platform, ownShop(asked, platform).id, asked.req.param('document') ?? '');
  app.get(`${api}/documents/:document/preview`, (asked) => answerPreview(asked, platform, documentOf(asked)));
  app.get(`${api}/documents/:document/cover`, (asked) => answerCover(asked, platform, documentOf(asked)));
  app.post(`${api}/documents/:document/cover`, async (asked) => asked.json({ cover: await drawCover(platform, documentOf(asked)) }));
  app.put(`${api}/documents/:document/cover`, upTo(5_000_000), async (asked) =>
    asked.json({ cover: takeCover(platform, documentOf(asked), await bytesOf(asked)) }),
  );
  app.put(`${api}/documents/:document/name`, async (asked) => {
    const file = documentOf(asked);
    const { name } = await readFields(asked, { name: textUpTo(160) });
    const kept = name.replace(/\s+/g, ' ').trim() || refuse(400, 'Give the document a name');
    renameDocument(platform, file, kept);
    return asked.json({ name: kept });
  });
  app.put(`${api}/documents/:document/folder`, async (asked) => {
    const { id } = documentOf(asked);
    const { folder } = await readFields(asked, { folder: folderName });
    const target = folder ? folderOf(ownShop(asked, platform).id, folder) : null;
    run(database, 'update shop_documents set folder = ? where id = ?', target, id);
    return asked.json({});
  });
}
