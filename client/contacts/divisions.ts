import { memberDomain } from '#page/page-settings.ts';
import type { SessionIdentity } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { $ } from './dom.ts';

/** Who registered by themselves belong to neither of the platform's own divisions. */
export function offerDivisions(identity: SessionIdentity | undefined): void {
  const selfRegistered =
    services.contacts?.registrationMode || identity?.emails.some((email) => email.toLowerCase().endsWith(`@${memberDomain.toLowerCase()}`));
  for (const option of $('#contactEditorDivisionCategory').options) {
    if (option.value !== 'corp' && option.value !== 'corplegal') continue;
    option.disabled = !!selfRegistered;
    option.hidden = !!selfRegistered;
  }
}
