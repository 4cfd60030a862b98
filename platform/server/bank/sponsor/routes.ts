// Accounts that members open for others, each with a card that can be sent as a present.
import { cardNameOf } from '#bank/rules/cards.ts';
import type { SponsoredAccount } from '#bank/rules/records.ts';
import { RELATIONS } from '#bank/rules/sponsor.ts';
import { type Database, everyNowAndThen } from '../../base/data/database.ts';
import { MOST_FRAMES, turningPicture } from '../../base/files/turning-picture.ts';
import { whenSomebodyComes } from '../../base/people/newcomers.ts';
import type { Platform, Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { list, number, oneOf, readFields, text, textUpTo } from '../../base/requests/fields.ts';
import { page } from '../../base/site/pages.ts';
import { memberBehind } from '../../mail/mailboxes.ts';
import { accountById, isClosed, openAccount } from '../accounts.ts';
import { BANK, bankAnswers, DIVISION } from '../answers.ts';
import { cardsOfAccount, orderCard } from '../cards/cards.ts';
import { designRoutes, seenCard } from '../cards/designs.ts';
import { checkKind } from '../fields.ts';
import {
  handOver,
  handOverToMembers,
  keepSponsorship,
  refuseUnidentified,
  type Sponsorship,
  shownSponsorship,
  shutUnidentified,
  sponsorships,
} from '../sponsorships.ts';

const LOOKS_EACH_MS = 60_000;
/** Of one member for one other. */
const MOST_ACCOUNTS = 3;
const LIMITS = { daily: 1_000_00, monthly: 10_000_00 };

const sponsoredBy = (database: Database, sponsor: string): SponsoredAccount[] =>
  [...sponsorships(database).values()]
    .filter((one) => one.sponsor === sponsor && !isClosed(database, one.account))
    .map((one) => {
      const { id, number, type, currency, status, holder, holder_name, awaited } = accountById(database, one.account)!;
      const { identified, identifyBy } = shownSponsorship(database, one, holder, awaited);
      return {
        ...{ id, number, type, currency, status, holderName: holder_name, holderEmail: one.email, relation: one.relation },
        ...{ registered: !awaited, identified, identifyBy },
        cards: cardsOfAccount(database, id).map((card) => ({ id: card.id, designedAt: new Date(card.designed_at).toISOString() })),
      };
    });

interface Opening {
  type: string;
  name: string;
  manage: 'invite' | 'manage';
  email: string;
  relation: string;
  currency: string;
}

function open(
  platform: Platform,
  sponsor: { id: string; email: string },
  { type, name, manage, email, relation, currency }: Opening,
): string {
  const { database } = platform;
  const isManaged = manage === 'manage';
  const address = email.trim().toLowerCase();
  const owner = isManaged ? undefined : memberBehind(database, address);
  if (owner?.id === sponsor.id) refuse(400, 'Choose "I manage it" for an account under your own address', { field: 'email' });
  const given = [...sponsorships(database).values()].filter((one) => one.sponsor === sponsor.id && !one.is_managed);
  const isSame = ({ account, email: other }: Sponsorship): boolean =>
    other === address || (!!owner && accountById(database, account)?.holder === owner.id);
  if (!isManaged && given.filter(isSame).length >= MOST_ACCOUNTS)
    refuse(409, `You have opened ${MOST_ACCOUNTS} accounts for ${address} already`, { field: 'email' });
  const holding = { holder: owner?.id ?? sponsor.id, holder_name: name.trim(), awaited: isManaged || owner ? '' : address };
  const account = openAccount(database, { ...holding, type, currency });
  keepSponsorship(database, { account: account.id, sponsor: sponsor.id, relation, email: address }, isManaged);
  orderCard(platform, account, { kind: 'virtual', name: cardNameOf(name), ...LIMITS }, Date.now(), { isGift: !isManaged });
  return account.id;
}

export const bankSponsor: Subsystem = {
  name: 'bank-sponsor',
  tables: [],
  routes(app, platform) {
    designRoutes(app, platform);
    const { database } = platform;
    const { member } = bankAnswers(platform);
    member.show((asked) => ({ sponsoring: sponsoredBy(database, asked.get('person').id) }));
    whenSomebodyComes(database, (newcomer) => handOver(database, newcomer));
    everyNowAndThen(database, LOOKS_EACH_MS, 'The look for people without papers', () => {
      handOverToMembers(database);
      shutUnidentified(database);
    });

    const opening = {
      type: oneOf('private', 'business'),
      name: textUpTo(120),
      manage: oneOf('invite', 'manage'),
      email: textUpTo(254),
      relation: text,
      currency: text,
      requestId: text,
    };
    app.post(`${BANK}/me/sponsor`, async (asked) => {
      const { requestId, ...wanted } = await readFields(asked, opening);
      const { id, email } = asked.get('person');
      if (!wanted.name.trim()) refuse(400, 'Enter the name of the account', { field: 'name' });
      if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(wanted.email.trim())) refuse(400, "Enter the user's email address", { field: 'email' });
      if (!Object.hasOwn(RELATIONS, wanted.relation)) refuse(400, 'Choose who the person is to you', { field: 'relation' });
      checkKind(wanted.type, wanted.currency);
      return member.once(asked, requestId, () => {
        refuseUnidentified(database, id, 'before you open an account');
        return { account: open(platform, { id, email }, wanted) };
      });
    });

    const pictures = { frames: list(textUpTo(600_000), MOST_FRAMES), delays: list(number, MOST_FRAMES) };
    app.post(`${BANK}/me/cards/:id/turning`, async (asked) => {
      seenCard(database, asked.get('person').id, asked.req.param('id'));
      const { frames, delays } = await readFields(asked, pictures);
      const picture = await turningPicture(frames, delays);
      return asked.json({ picture: picture.toString('base64') });
    });
    app.get(`/marketplace/hall/${DIVISION}/bank/cards/:id/view`, async (asked) => {
      const { kind, last4, name, design } = seenCard(database, asked.get('person').id, asked.req.param('id'));
      return page(asked, platform, 'bank-card', { words: { kind, last4, name, design } });
    });
  },
};
