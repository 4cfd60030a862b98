// Administrators give colleagues a mailbox, guard it and take it back. Whoever reaches these routes has an administrator's session.

import { isAddress } from '#composer/rules/recipients.ts';
import { LONGEST } from '#contacts/rules/contact.ts';
import type { AliasAvailability } from '#contacts/rules/provisioning.ts';
import { type Field, flag, list, number, readFields, record, text, textUpTo } from '../base/fields.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { typeable } from '../identity/typeable.ts';
import { invitationRoutes, invitationTables } from './invitations.ts';
import { addressProblem } from './new-address.ts';
import { adminConfig, deleteProfile, profileTables, writeProfile } from './profiles.ts';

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
});

export const provisioning: Subsystem = {
  name: 'provisioning',
  tables: [...profileTables, ...invitationTables],
  routes(app, platform) {
    invitationRoutes(app, platform);
    app.get('/admin/api/config', (asked) => asked.json(adminConfig(platform)));
    app.get('/admin/api/address-available', (asked) => {
      const address = (asked.req.query('address') ?? '').trim().toLowerCase();
      const reason = addressProblem(platform, address);
      return asked.json({ available: !reason, address, reason } satisfies AliasAvailability);
    });
    app.post('/admin/api/organization-codes', (asked) => asked.json({ code: typeable(2, 5).toUpperCase() }));
    app.put('/admin/api/profiles/:id', async (asked) => {
      const wanted = await readFields(asked, { profile, revision: number, password: text });
      writeProfile(platform, asked.get('person'), { ...wanted, id: asked.req.param('id') });
      return asked.json(adminConfig(platform));
    });
    app.delete('/admin/api/profiles/:id', async (asked) => {
      deleteProfile(platform, asked.req.param('id'), (await readFields(asked, { revision: number })).revision);
      return asked.json({});
    });
  },
};
