// Administrators give colleagues a mailbox, guard it and take it back: those of the platform everywhere, those of an organisation in it.

import { isAddress } from '#composer/rules/recipients.ts';
import { LONGEST } from '#contacts/rules/contact.ts';
import type { AliasAvailability } from '#contacts/rules/provisioning.ts';
import { upTo } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { type Field, flag, list, number, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { servicesOf } from '../base/services.ts';
import { hasActivated } from '../identity/member-passwords.ts';
import { typeable } from '../identity/typeable.ts';
import { memberBehind, ownMailboxes } from '../mail/mailboxes.ts';
import { MOST_SIGNED, signatureFields } from '../mail/own-looks.ts';
import { organisationOf } from '../shell/rights.ts';
import { adminConfig, gigabytesOf, organisationOfProfile, profileTables, seedProfiles } from './config.ts';
import { administratorTables } from './first-administrator.ts';
import { domainTables } from './house-domain.ts';
import { organisationGivenTo, organisationTables } from './house-organisations.ts';
import { invitationRoutes, invitationTables } from './invitations.ts';
import { addressProblem } from './new-address.ts';
import { configFor, forOrganisations, isReached } from './organisations.ts';
import { deleteProfile, writeProfile } from './profiles.ts';

const MOST_GB = 10_000;
/** Forms send it as it was typed. */
const gigabytes: Field<number> = (given, name) => {
  const typed = Number(given ?? 2);
  return typed >= 1 && typed <= MOST_GB ? typed : refuse(400, `A mailbox has 1 to ${MOST_GB} GB.`, { field: name });
};
const addressOrNone: Field<string> = (given, name) => {
  const address = textUpTo(320)(given, name).trim();
  return !address || isAddress(address) ? address : refuse(400, `${address} is not a whole address.`, { field: name });
};

const profile = record({
  displayName: textUpTo(LONGEST.firstName + LONGEST.lastName),
  senderAddress: addressOrNone,
  recoveryEmail: addressOrNone,
  phone: textUpTo(60),
  cloudGB: gigabytes,
  enabled: flag,
  blockedReason: textUpTo(500),
  organizationId: textUpTo(80),
  teamIds: list(textUpTo(80)),
  division: textUpTo(LONGEST.divisionCategory),
  productAdmin: flag,
  authorizedUsers: list(addressOrNone),
  signature: optional(record(signatureFields)),
});

export const provisioning: Subsystem = {
  name: 'provisioning',
  tables: [...profileTables, ...invitationTables, ...organisationTables, ...administratorTables, ...domainTables],
  routes(app, platform) {
    invitationRoutes(app, platform);
    app.get('/admin/api/config', forOrganisations, (asked) =>
      asked.json(configFor(platform, asked.get('person'), asked.req.query('profile'))),
    );
    app.get('/admin/api/address-available', forOrganisations, (asked) => {
      const address = (asked.req.query('address') ?? '').trim().toLowerCase();
      const person = asked.get('person');
      const mayGive = (organisation: string): boolean => person.isAdmin || organisation === organisationOf(platform, person.id);
      const problem = addressProblem(platform, address, { mayGive, by: person });
      const owner = memberBehind(platform.database, address);
      const isTheirs = owner && hasActivated(platform, owner.id);
      const reason = problem || (isTheirs ? `${owner.name} signs in with ${address} and gets it back, with the password they have.` : '');
      return asked.json({ available: !problem, address, reason } satisfies AliasAvailability);
    });
    app.post('/admin/api/organization-codes', forOrganisations, (asked) => asked.json({ code: typeable(2, 5).toUpperCase() }));
    app.put('/admin/api/profiles/:id', forOrganisations, upTo(MOST_SIGNED), async (asked) => {
      const wanted = await readFields(asked, { profile, revision: number, password: text });
      const person = asked.get('person');
      const id = asked.req.param('id');
      writeProfile(platform, person, { ...wanted, id });
      return asked.json(configFor(platform, person, id));
    });
    app.delete('/admin/api/profiles/:id', forOrganisations, async (asked) => {
      deleteProfile(platform, asked.get('person'), asked.req.param('id'), (await readFields(asked, { revision: number })).revision);
      return asked.json({});
    });
    // Their other addresses are linked where members link those of their own. Most members administer nothing.
    servicesOf(platform.database).organisations = {
      looksAfter: (person, mailbox) => !!organisationOf(platform, person.id) && isReached(platform, person, adminConfig(platform), mailbox),
      organisationOf: (mailbox) => organisationOfProfile(platform.database, mailbox),
      gigabytesOf: (mailbox) => gigabytesOf(platform.database, mailbox),
      givenTo: (person) => organisationGivenTo(platform, person),
      worksIn: (person, organisation) =>
        ownMailboxes(platform.database, person).some(
          ({ id, is_off }) => !is_off && organisationOfProfile(platform.database, id) === organisation,
        ),
    };
  },
  seed: seedProfiles,
};
