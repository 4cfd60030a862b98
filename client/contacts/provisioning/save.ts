// Saving a company mailbox, before the contact's own card is saved.
import { api } from '#page/asking/api.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { FIRST_SIGNATURE } from '#signature/rules/draft.ts';
import { $ } from '../dom.ts';
import { managers } from '../managers.ts';
import { openCard } from '../open-card.ts';
import { type Contact, isEmail, normalizeContact } from '../rules/contact.ts';
import type { ContactFields } from '../rules/edited-contact.ts';
import { authorisedUsers } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { mailbox, readConfig, writeProfile } from './open-mailbox.ts';
import type { SavedMailbox } from './saving.ts';
import { wrong } from './undone.ts';
import { requireSamePerson } from './way-in.ts';

/** What nobody changed here may have been changed by another administrator meanwhile. */
const changedFields = <Typed extends object>(shown: object | undefined, typed: Typed): Partial<Typed> =>
  shown
    ? (Object.fromEntries(
        Object.entries(typed).filter(([field, value]) => String(value) !== String(shown[field as keyof typeof shown])),
      ) as Partial<Typed>)
    : typed;

/** The ids of new mailboxes whose answer was not heard, by card and address: they may have been made. */
const unheard = new Map<string, string>();

export async function persistContactProvisioning(
  edited: Partial<Contact> & { name: string },
  changed: Partial<ContactFields>,
): Promise<SavedMailbox> {
  const name = $('#contactEditorAliasLocalPart');
  const domain = $('#contactEditorAliasDomain');
  const recovery = $('#contactEditorRecoveryEmail');
  const password = $('#contactEditorPassword').value;
  const reason = $('#contactEditorBlockReason');
  // Everything is taken at the press: another contact may be open when the answers come.
  const { id: existing, managers: loaded, shown } = mailbox;
  const { place, contact } = openCard()!;
  const alias = name.value.trim().toLowerCase();
  const members = $('#contactEditorTeamMailbox').checked ? managers().map(({ address }) => address) : [];
  const phone = normalizeContact(edited).mobilePhone;
  // A card can be older than its mailbox: there it says nothing of it.
  const isSaid = (...fields: (keyof ContactFields)[]): boolean => !shown || fields.some((field) => field in changed);
  const typed = {
    // That of a team can be called like its organisation.
    ...((isSaid('firstName', 'lastName') || edited.name !== contact?.name) && { displayName: edited.name }),
    ...(isSaid('phones') && { phone }),
    ...(isSaid('divisionCategory') && { division: edited.divisionCategory ?? '' }),
    ...(state.identity?.isAdmin && {
      organizationId: $('#contactEditorOrganizationId').value,
      teamIds: [...$('#contactEditorTeamIds').selectedOptions].map(({ value }) => value),
      productAdmin: $('#contactEditorProductAdmin').checked,
      cloudGB: $('#contactEditorCloudGb').value,
    }),
    enabled: $('#contactEditorProfileEnabled').checked,
    blockedReason: reason.value.trim(),
    recoveryEmail: recovery.value.trim(),
  };
  if (!alias) wrong(name, 'Enter a name for the mailbox.');
  if (typed.productAdmin && !(typed.division ?? shown?.division))
    wrong($('#contactEditorDivisionCategory'), 'Select the DIVISION this sub-admin administers.');
  if (password !== $('#contactEditorPasswordRepeat').value) wrong($('#contactEditorPasswordRepeat'), 'The two passwords are not the same.');
  if (password && !typed.recoveryEmail) wrong(recovery, 'Enter the private email - password recovery emails go there.');
  if (typed.recoveryEmail && !isEmail(typed.recoveryEmail)) wrong(recovery, 'The private email is not a whole address (name@domain).');
  if ($('#contactEditorTeamMailbox').checked && members.length === 0)
    wrong($('#contactEditorManagerSearch'), 'Add the team members of this division mailbox.');
  const chosen = domain.value;
  requireSamePerson();

  const { profiles, portalAccounts, revisions } = await readConfig();
  const wish = `${place} ${alias}@${chosen}`;
  const known = existing || (unheard.get(wish) ?? '');
  const before = profiles[known];
  if (shown && !before) throw new Error('This mailbox was deleted in the meantime. Save again to keep the contact without it.');
  if (!before && !chosen) wrong(domain, 'Choose a domain for this mailbox.');
  if (!before && !password) wrong($('#contactEditorPassword'), 'Enter the password for this mailbox.');
  if (!typed.enabled && !typed.blockedReason && !before?.blockedReason) wrong(reason, 'Enter a reason for blocking this mailbox.');
  const makeId = () => api<{ code: string }>('/admin/api/organization-codes', { method: 'POST', signal: soonHeard() });
  const id = known || (await sendUntilHeard(makeId)).code.toLowerCase();
  const senderAddress = before?.senderAddress ?? `${alias}@${chosen}`;
  const own = [before?.mailbox ?? senderAddress, senderAddress, portalAccounts[id]?.alias.toLowerCase() ?? ''];
  const profile = {
    ...before,
    ...changedFields(shown, typed),
    ...(!typed.enabled && !typed.blockedReason && { blockedReason: before?.blockedReason ?? '' }),
    senderAddress,
    authorizedUsers: authorisedUsers(own, before?.authorizedUsers ?? [], loaded, members),
    // Its owner changes it too; what is not sent stays.
    signature: before ? undefined : { ...FIRST_SIGNATURE, name: edited.name, phone },
  };
  if (!before) unheard.set(wish, id);
  await writeProfile(id, { profile, revision: revisions.profiles, ...(password && { password }) }).catch((failure) => {
    if (!mayRetry(failure)) unheard.delete(wish);
    throw failure;
  });
  unheard.delete(wish);
  return { id, address: senderAddress, wasNamed: [shown?.displayName, before?.displayName] };
}
