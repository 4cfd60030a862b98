import { expect, test } from 'vitest';
import { run } from '../base/data/database.ts';
import { inviteWorkstation, takeBankEntry } from '../identity/workstations.ts';
import { testPlatform } from '../platform.fixture.ts';

const { platform, visitor, signedIn } = testPlatform();

test('a workstation shows its code at home alone, and only its own administrator can confirm it', async () => {
  const desk = await signedIn('admin@zunt.example');
  const form = (who: typeof desk, path: string, fields: Record<string, string> = {}) =>
    who.post(path, new URLSearchParams(fields).toString(), { 'Content-Type': 'application/x-www-form-urlencoded' });
  const wanted = { state: 'kept', challenge: 'a-challenge' };
  expect((await form(desk, '/bank/workstations/scan', wanted)).status).toBe(403);
  const token = inviteWorkstation(platform, { label: 'Front desk', deviceName: 'Windows PC', recipient: 'admin' });
  await desk.post('/bank/workstations/invite/redeem', { token });
  const page = (await form(desk, '/bank/workstations/scan', wanted)).headers.get('Location')!;
  const isShown = async (who: typeof desk) => (await who.get(page)).headers.has('Refresh');
  expect([await isShown(desk), await isShown(visitor())]).toEqual([true, false]);

  const phone = page.replace('/bank/workstations/scan', '/staff-scan');
  const member = await signedIn('member@zunt.example');
  const staff = await signedIn('admin@zunt.example');
  expect([(await visitor().post(`${phone}/status`, {})).status, (await member.post(`${phone}/status`, {})).status]).toEqual([401, 403]);
  expect((await staff.post(`${phone}/status`, {})).body).toEqual({ state: 'pending' });
  // A face alone is nobody's word.
  const capture = { photos: ['a'], presence: [1], motion: 1, face: { seen: [], pose: {} }, credential: {} };
  expect((await staff.post(`${phone}/verify`, { ...capture, token: 'made up' })).status).toBe(403);
  expect((await form(desk, `${page}/continue`)).status).toBe(403);

  run(platform.database, "update staff_scans set state = 'confirmed'");
  expect((await form(staff, `${page}/continue`)).status).toBe(403);
  const entry = new URL((await form(desk, `${page}/continue`)).headers.get('Location')!);
  expect(entry.searchParams.get('state')).toBe('kept');
  expect(takeBankEntry(platform, entry.searchParams.get('code')!, 'a-challenge')).toEqual({ person: 'admin', label: 'Front desk' });
  expect((await form(desk, `${page}/continue`)).status).toBe(403);

  // Who is blocked meanwhile comes in no more.
  const next = (await form(desk, '/bank/workstations/scan', wanted)).headers.get('Location')!;
  run(platform.database, "update staff_scans set state = 'confirmed'");
  run(platform.database, "update mailboxes set is_off = 1 where owner = 'admin'");
  const status = await staff.post(`${next.replace('/bank/workstations/scan', '/staff-scan')}/status`, {});
  expect([status.status, (await form(desk, `${next}/continue`)).status]).toEqual([403, 403]);
});
