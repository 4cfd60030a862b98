// Stickers: the ready-made ones, members' own, and how these are made.

import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import {
  type OwnStickersAnswer,
  type StickerAnswer,
  type StickerPacksAnswer,
  type StickerResultsAnswer,
  WAYS,
} from '#messenger/rules/stickers.ts';
import { readAddress } from '#page/rules/read-address.ts';
import { inOneStep } from '../base/data/database.ts';
import { answerFile, keptFile } from '../base/files/kept-files.ts';
import { upTo } from '../base/people/access.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { page } from '../base/site/pages.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { type Drawn, MOVING, PACKS } from './drawn.ts';
import { matchingDrawings } from './find.ts';
import { asAvatar, asSticker, cutOut, type Made, painted, pictureOf } from './make.ts';
import { picturesOfPack } from './pack.ts';
import {
  addSticker,
  drawnImage,
  FILES,
  libraryId,
  type NewSticker,
  ownStickers,
  READY_MADE,
  removeSticker,
  requireSticker,
  stickerPicture,
  stickerTables,
} from './store.ts';

const MOVING_ID = 'moving:';
const EXAMPLE = 'Example';
/** What somebody with a workshop for models would need. */
const TURNING_MS = 8000;
const LARGEST_PACK = 40_000_000;
const PICTURES = resolve(import.meta.dirname, '../../../pictures');

export const stickers: Subsystem = {
  name: 'stickers',
  tables: [stickerTables],
  routes(app, platform) {
    const mailboxOf = (asked: Asked, profile = asked.req.query('profile')): string =>
      requireMailbox(platform, asked.get('person'), profile).id;

    app.get('/api/stickers', (asked) => {
      const packs = PACKS.map((pack) => ({
        ...pack,
        stickers: pack.stickers.map((sticker) => ({ id: libraryId(sticker), image: drawnImage(sticker), label: sticker.label })),
      }));
      return asked.json({ packs } satisfies StickerPacksAnswer);
    });

    app.get('/api/member-stickers', (asked) =>
      asked.json({ stickers: ownStickers(platform, mailboxOf(asked)), make3d: true, makeAi: true } satisfies OwnStickersAnswer),
    );

    app.get('/api/member-stickers/search', (asked) => {
      const { q = '', kind } = asked.req.query();
      const found = matchingDrawings(kind === 'gif' ? MOVING : READY_MADE, q);
      const id = (one: Drawn): string => (kind === 'gif' ? MOVING_ID + one.name : libraryId(one));
      return asked.json({
        results: found.map((one) => ({ id: id(one), thumbnail: drawnImage(one), title: one.label })),
      } satisfies StickerResultsAnswer);
    });

    app.post('/api/member-stickers', async (asked) => {
      const sent = await readFields(asked, {
        profile: text,
        from: oneOf(...WAYS),
        result: text,
        link: textUpTo(2000),
        photo: text,
        prompt: textUpTo(300),
        requestId: text,
      });
      const mailbox = mailboxOf(asked, sent.profile);
      const ready = READY_MADE.find((one) => libraryId(one) === sent.result);
      if (sent.from === 'internet' && ready)
        return asked.json({ sticker: { id: libraryId(ready), image: drawnImage(ready), label: ready.label } } satisfies StickerAnswer);
      const [made, about] = await make(sent, asked);
      const answer = once(asked, platform, sent.requestId, (): StickerAnswer => ({ sticker: addSticker(platform, mailbox, made, about) }));
      return asked.json(answer);
    });

    app.post('/api/member-stickers/pack', upTo(LARGEST_PACK), async (asked) => {
      const mailbox = mailboxOf(asked);
      const made: Made[] = [];
      for (const bytes of picturesOfPack(new Uint8Array(await asked.req.arrayBuffer()))) made.push(await asSticker(bytes));
      const added = once(asked, platform, asked.req.query('requestId') ?? '', () =>
        // The last one added stands first.
        inOneStep(platform.database, () =>
          made
            .reverse()
            .map((one) => addSticker(platform, mailbox, one, { label: 'Sticker' }))
            .reverse(),
        ),
      );
      return asked.json({ stickers: added });
    });

    app.get('/api/member-stickers/:id', (asked) =>
      asked.json({ sticker: requireSticker(platform, mailboxOf(asked), asked.req.param('id')) } satisfies StickerAnswer),
    );

    app.delete('/api/member-stickers/:id', (asked) => {
      removeSticker(platform, mailboxOf(asked), asked.req.param('id'));
      return asked.json({});
    });

    app.get('/api/sticker-pictures/:id', (asked) => {
      const { digest, still, type, label } = stickerPicture(platform, asked.req.param('id'));
      if (!digest) refuse(404, 'This sticker is no longer there.');
      const wanted = asked.req.query('still') !== undefined && still ? still : digest;
      return answerFile(asked, keptFile(platform.settings, FILES, wanted), { digest: wanted, name: label, type });
    });

    app.get('/sticker/:id', (asked) => {
      const { image, label } = stickerPicture(platform, asked.req.param('id'));
      return page(asked, platform, 'sticker', { words: { image, label } });
    });
  },
  seed: seedStickers,
};

interface Sent {
  from: (typeof WAYS)[number];
  result: string;
  link: string;
  photo: string;
  prompt: string;
}

async function make({ from, result, link, photo, prompt }: Sent, asked: Asked): Promise<[Made | string, NewSticker]> {
  switch (from) {
    case 'internet': {
      const moving = MOVING.find(({ name }) => result === MOVING_ID + name);
      if (moving) return [drawnImage(moving), { label: moving.label }];
      return [drawingAt(link, asked), { label: 'Sticker' }];
    }
    case 'ai': {
      if (!prompt.trim()) refuse(400, 'Say what the sticker shows.');
      const [drawing] = matchingDrawings(READY_MADE, prompt);
      const picture = drawing && (await readFile(join(PICTURES, drawnImage(drawing))));
      return [painted(prompt, picture), { label: prompt.trim().slice(0, 80), credit: EXAMPLE }];
    }
    case 'avatar':
      return [await asAvatar(pictureOf(photo)), { label: 'Avatar' }];
    case '3d':
      return [await cutOut(pictureOf(photo)), { label: '3D sticker', turns: true, readyAt: Date.now() + TURNING_MS }];
    default:
      return [await cutOut(pictureOf(photo)), { label: 'Sticker' }];
  }
}

/** Nothing is fetched from other sites here, so only the platform's own drawings have addresses that lead to a sticker. */
function drawingAt(link: string, asked: Asked): string {
  const address = readAddress(link);
  const drawing = [...READY_MADE, ...MOVING].find((one) => drawnImage(one) === address?.pathname);
  if (drawing && address?.host === asked.req.header('Host')) return drawnImage(drawing);
  return refuse(400, 'Pictures of other sites can’t be fetched here. Save it on your device, then choose “From a photo”.');
}

function seedStickers(platform: Platform): void {
  const first = ['hello', 'love', 'haha', 'dog', 'night', 'me', 'coffee', 'party'];
  for (const mailbox of ['member', 'second'])
    for (const name of first.toReversed()) {
      const label = READY_MADE.find((one) => one.name === name)?.label ?? 'Me';
      addSticker(platform, mailbox, `/stickers/${name}.webp`, { label, turns: name === 'me' });
    }
}
