// The business cards of a mailbox, as the card suite saved them, each with a page on which it turns.
import { randomUUID } from 'node:crypto';
import { type BusinessCardLook, CARD_COLOURS, type CardDesign, lookOf } from '#mail/rules/business-card.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { MOST_FRAMES, turningPicture } from '../base/files/turning-picture.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { list, number, oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { mailboxesOf, requireMailbox } from '../mail/mailboxes.ts';
import { type CardRow, cardById, cardPage } from './store.ts';

const MOST_CARDS = 50;
const MOST_LINES = 3;

export const businessCards: Subsystem = {
  name: 'business-cards',
  tables: [
    `create table business_cards (id text primary key, mailbox text not null references mailboxes on delete cascade, name text not null, look text not null, saved_at text not null);
     create index business_cards_of_mailbox on business_cards (mailbox);`,
  ],
  routes(app, platform) {
    const { database } = platform;
    app.get('/api/business-cards', (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const kept = rows<CardRow>(database, 'select * from business_cards where mailbox = ? order by rowid', id);
      const cards = kept.map((card) => ({ id: card.id, name: card.name, view: `/business-cards/${card.id}`, savedAt: card.saved_at }));
      return asked.json({ cards });
    });

    app.post('/api/business-cards', async (asked) => {
      const line = textUpTo(80);
      const { profile, requestId, ...written } = await readFields(asked, {
        ...{ profile: text, requestId: text, name: line, lines: list(line, MOST_LINES), foot: line },
        design: oneOf(...(Object.keys(CARD_COLOURS) as CardDesign[])),
      });
      const { id: mailbox } = requireMailbox(platform, asked.get('person'), profile);
      const trimmed = { ...written, name: written.name.trim(), lines: written.lines.map((one) => one.trim()), foot: written.foot.trim() };
      if (!trimmed.name) refuse(400, 'Write whose card it is', { field: 'name' });
      const made = once(asked, platform, requestId, () => {
        const { count } = row<{ count: number }>(database, 'select count(*) as count from business_cards where mailbox = ?', mailbox)!;
        if (count >= MOST_CARDS) refuse(409, `A mailbox has at most ${MOST_CARDS} business cards. Remove one first.`);
        const id = randomUUID();
        keepCard(database, id, mailbox, lookOf(trimmed));
        return id;
      });
      return asked.json({ id: made });
    });

    app.delete('/api/business-cards/:id', (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      run(database, 'delete from business_cards where id = ? and mailbox = ?', asked.req.param('id'), id);
      return asked.json({});
    });

    app.post('/api/business-cards/:id/turning', async (asked) => {
      const { profile, frames, delays } = await readFields(asked, {
        profile: text,
        frames: list(text, MOST_FRAMES),
        delays: list(number, MOST_FRAMES),
      });
      const { id } = requireMailbox(platform, asked.get('person'), profile);
      if (!cardById(platform, id, asked.req.param('id'))) refuse(404, 'This card is no longer here.');
      const picture = await turningPicture(frames, delays);
      return asked.body(new Uint8Array(picture), 200, { 'Content-Type': 'image/gif' });
    });

    app.get('/business-cards/:id', (asked) => {
      const own = mailboxesOf(platform, asked.get('person'));
      const card = own.map(({ id }) => cardById(platform, id, asked.req.param('id'))).find(Boolean);
      return cardPage(asked, platform, (card ?? refuse(404, 'This card is no longer here.')).look);
    });
  },
  seed({ database }) {
    for (const [id, mailbox, look] of EXAMPLES) keepCard(database, id, mailbox, look);
  },
};

function keepCard(database: Database, id: string, mailbox: string, look: BusinessCardLook): void {
  const savedAt = new Date().toISOString();
  run(database, 'insert or replace into business_cards values (?, ?, ?, ?, ?)', id, mailbox, look.name, JSON.stringify(look), savedAt);
}

const EXAMPLES: readonly [id: string, mailbox: string, look: BusinessCardLook][] = [
  [
    'card-berg',
    'member',
    {
      name: 'Anna Berg',
      lines: ['Managing Director', 'BERG PLC, Vienna'],
      foot: 'www.zunt.example',
      ink: '#f6eef0',
      ground: '#4d0c18',
      accent: '#d4667c',
    },
  ],
  [
    'card-private',
    'member',
    { name: 'Anna Berg', lines: ['Vienna'], foot: 'member@zunt.example', ink: '#201e20', ground: '#f5f2f1', accent: '#7f172a' },
  ],
  [
    'card-weber',
    'second',
    {
      name: 'Jonas Weber',
      lines: ['Legal Counsel', 'ZUNT XCHG'],
      foot: 'second@zunt.example',
      ink: '#e9f1fb',
      ground: '#1b2f47',
      accent: '#7fa6d6',
    },
  ],
];
