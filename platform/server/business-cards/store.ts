// The business cards that a mailbox has, and the page on which one turns.
import type { BusinessCardLook } from '#mail/rules/business-card.ts';
import { row } from '../base/data/database.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';

export interface CardRow {
  id: string;
  mailbox: string;
  name: string;
  look: string;
  saved_at: string;
}

export const cardById = ({ database }: Platform, mailbox: string, id: string): CardRow | undefined =>
  row(database, 'select * from business_cards where id = ? and mailbox = ?', id, mailbox);

/** The page on which a card turns; `look` is what the card holds. */
export const cardPage = (asked: Asked, platform: Platform, look: string): Promise<Response> =>
  page(asked, platform, 'business-card', { data: JSON.parse(look) as BusinessCardLook });
