// A house of real members for tests: its administrator is in, and lets in others.
import { expect } from 'vitest';
import { testPlatform, type Visitor } from '../platform.fixture.ts';
import { wayIn } from './first-administrator.ts';

export const OWN = 'quiet river 42';

export async function testHouse(environment: Record<string, string> = {}) {
  const { platform, visitor } = testPlatform({ EXAMPLE_DATA: 'no', MEMBER_DOMAIN: 'house.example', ...environment });

  /** Chooses a password behind the link that the start printed, or an administrator gave. */
  async function activate(link: string): Promise<Visitor> {
    const who = visitor();
    const { token } = (await who.post('/auth/activation', { token: link.split('activate=')[1] })).body.changePassword;
    expect((await who.post('/auth/sign-in/change-password', { token, password: OWN, passwordRepeat: OWN })).status).toBe(200);
    return who;
  }
  const admin = await activate(wayIn(platform)!.path);
  const config = async (by = admin) => (await by.get('/admin/api/config')).body;
  const write = async (id: string, profile: object, by = admin) =>
    by.post(`/admin/api/profiles/${id}`, { profile, revision: (await config()).revisions.profiles, password: '' }, {}, 'PUT');
  const remove = async (id: string, by = admin) =>
    by.post(`/admin/api/profiles/${id}`, { revision: (await config()).revisions.profiles }, {}, 'DELETE');
  async function add(id: string, displayName: string, address = `${id}@house.example`, organizationId = 'zunt') {
    const profile = { displayName, senderAddress: address, enabled: true, authorizedUsers: [], organizationId };
    const revision = (await config()).revisions.profiles;
    return admin.post(`/admin/api/profiles/${id}`, { profile, revision, password: 'nobody knows 1' }, {}, 'PUT');
  }
  async function invite(id: string): Promise<Visitor> {
    const way = { reset: false, existing: false, requestId: id };
    return activate((await admin.post(`/admin/api/profiles/${id}/invitation`, way)).body.activation.activationUrl);
  }
  async function letIn(id: string, name: string, organisation?: string): Promise<Visitor> {
    expect((await add(id, name, undefined, organisation)).status).toBe(200);
    return invite(id);
  }
  const mailboxes = async (who: Visitor): Promise<string[]> =>
    (await who.get('/api/mailboxes')).body.mailboxes.map(({ id }: { id: string }) => id);
  const adminsId = (await mailboxes(admin))[0]!;
  return { platform, visitor, admin, adminsId, config, write, remove, add, invite, letIn, mailboxes };
}
