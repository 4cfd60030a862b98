// How somebody's cards look, and the page on which they choose it.
import { CARD_DESIGNS, type SuiteCard } from '#bank/rules/cards.ts';
import { type Database, run } from '../../base/data/database.ts';
import type { App, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { oneOf, readFields } from '../../base/requests/fields.ts';
import { page } from '../../base/site/pages.ts';
import { mailboxesOf } from '../../mail/mailboxes.ts';
import { accountById, accountOf } from '../accounts.ts';
import { BANK, DIVISION } from '../answers.ts';
import { sponsorshipOf, sponsorships } from '../sponsorships.ts';
import { type Card, cardById, cardsOfAccount, cardsOfMember } from './cards.ts';

export const designTables = `alter table bank_cards add column design text not null default '';`;

/** Whoever holds a card's account sees how it looks, and so does the one who gave it. */
export function seenCard(database: Database, person: string, id: string): Card {
  const card = cardById(database, id);
  const isTheirs = !!accountOf(database, person, card.account) || sponsorshipOf(database, card.account)?.sponsor === person;
  return isTheirs ? card : refuse(404, 'This card was not found');
}

function suiteCards(database: Database, person: string): SuiteCard[] {
  const given = [...sponsorships(database).values()].filter(({ sponsor }) => sponsor === person);
  const all = [...cardsOfMember(database, person), ...given.flatMap(({ account }) => cardsOfAccount(database, account).slice(0, 1))];
  return [...new Map(all.map((card) => [card.id, card])).values()].map(({ id, account, kind, last4, name, design }) => ({
    ...{ id, kind, last4, name, design },
    account: accountById(database, account)!.number,
  }));
}

export function designRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  app.get(`/marketplace/hall/${DIVISION}/card-suite`, (asked) => {
    const person = asked.get('person');
    // Who comes from a mailbox makes its business cards here as well.
    const mailbox = mailboxesOf(platform, person).find(({ id }) => id === asked.req.query('profile'));
    const maker = mailbox && { profile: mailbox.id, name: mailbox.display_name, address: mailbox.sender_address || mailbox.address };
    return page(asked, platform, 'card-suite', { data: { cards: suiteCards(database, person.id), maker } });
  });
  app.put(`${BANK}/me/cards/:id/design`, async (asked) => {
    const { id } = seenCard(database, asked.get('person').id, asked.req.param('id'));
    const { design } = await readFields(asked, { design: oneOf(...Object.keys(CARD_DESIGNS)) });
    run(database, 'update bank_cards set design = ?, designed_at = ? where id = ?', design, Date.now(), id);
    return asked.json({ design });
  });
}
