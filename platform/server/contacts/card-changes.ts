// What somebody changed on a card, laid over it as it is kept by now.
import { cardRecord } from '#contacts/rules/card-changes.ts';
import { type Contact, MOST_ENTRIES, normalizeContact } from '#contacts/rules/contact.ts';
import { contactDisplayName, wholeName } from '#contacts/rules/edited-contact.ts';
import type { Change } from '#page/rules/record-changes.ts';
import { refuse } from '../base/refusal.ts';
import { merged } from '../base/requests/record-changes.ts';

const LISTS = { emails: 'email addresses', phones: 'phone numbers', messengers: 'messengers' } as const;
const isName = ({ path }: Change): boolean => path[0] === 'name';

export function withCardChanges(kept: Contact, changes: readonly Change[]): Contact {
  const card = merged(
    cardRecord(kept),
    changes.filter((change) => !isName(change)),
  );
  for (const [field, words] of Object.entries(LISTS))
    if (card[field as keyof typeof LISTS].length > MOST_ENTRIES) refuse(400, `A contact has room for ${MOST_ENTRIES} ${words}.`, { field });
  // Each window may have changed another part of the name.
  const name = changes.some(isName) ? contactDisplayName(card.firstName, card.lastName, wholeName(kept, card)) : kept.name;
  const { marketingOptIn, communicationPreferences, consentRecordedAt } = kept;
  return { ...normalizeContact({ ...card, name }), marketingOptIn, communicationPreferences, consentRecordedAt };
}
