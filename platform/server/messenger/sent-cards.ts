// Business cards in chats: each message keeps the card as it was sent.

import type { BusinessCardLook } from '#mail/rules/business-card.ts';
import type { ChatMessage } from '#messenger/rules/records.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { cardById, cardPage } from '../business-cards/store.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { requireConversation } from './conversations.ts';
import { findMessage } from './store.ts';

type SentCard = NonNullable<ChatMessage['card']> & { look: BusinessCardLook };

export function sentCard(platform: Platform, mailbox: string, id: string): SentCard {
  const card = cardById(platform, mailbox, id) ?? refuse(404, 'This card is no longer here.');
  return { name: card.name, look: JSON.parse(card.look) as BusinessCardLook };
}

export function sentCardRoutes(app: App, platform: Platform): void {
  app.get('/api/message-card-view/:id', (asked) => {
    const { profile, target = '' } = asked.req.query();
    const { id } = requireMailbox(platform, asked.get('person'), profile);
    const message = findMessage(platform, requireConversation(platform, id, target), asked.req.param('id'));
    return message?.card ? sentCardPage(asked, platform, message.card) : refuse(404, 'This card is no longer here.');
  });
}

export const sentCardPage = (asked: Asked, platform: Platform, { name, look }: NonNullable<ChatMessage['card']> & Partial<SentCard>) =>
  cardPage(asked, platform, JSON.stringify(look ?? { name }));
