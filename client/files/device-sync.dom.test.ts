import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import type { DesktopCloudSync, DesktopSyncFolder } from '#windows/apps/app-bridges.ts';
import { keepOnComputer } from './device-keys.ts';
import { showCloudSync } from './device-sync.ts';

const asked: string[] = [];
let refusal = 0;
const folder: DesktopSyncFolder = {
  id: 'f',
  name: 'Plans',
  root: '/home/anna/Plans',
  device: 'd1',
  mailbox: 'second',
  held: '3 files',
  counts: { uploaded: 2 },
};

beforeEach(() => {
  asked.length = 0;
  refusal = 0;
  localStorage.clear();
  state.profile = 'member';
  vi.stubGlobal('confirm', () => true);
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method = 'GET' } = {}) => {
    asked.push(`${method} ${String(address).replace('/api/mailboxes/', '')}`);
    if (method === 'DELETE' && refusal) return Response.json({ error: 'Not now.' }, { status: refusal });
    return Response.json(
      method === 'POST' ? { username: 'anna', key: 'secret', device: 'new' } : { devices: [{ kind: 'folder', device: 'd1', folder: 'x' }] },
    );
  });
});
afterEach(() => {
  // The list follows its folders for as long as it is on the page.
  document.body.replaceChildren();
  delete window.zuntDesktop;
  vi.restoreAllMocks();
});

test('a folder shows once, and is kept while its key cannot be taken away', async () => {
  document.body.innerHTML = mainPage();
  $('#driveConnect').hidden = false;
  const sync = { list: async () => [folder], disconnect: vi.fn(), connect: vi.fn(async () => null) } satisfies DesktopCloudSync;
  window.zuntDesktop = { cloudSync: sync };
  await showCloudSync();
  const list = $('#driveConnect').querySelector('#driveSyncList')!;
  expect([...list.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual([
    'Delete the 3 files on the other side too',
    'Sync now',
    'Stop',
  ]);
  refusal = 503;
  list.querySelectorAll('button')[2]!.click();
  await vi.waitFor(() => expect($('#driveConnect').textContent).toContain('Not now.'));
  expect(sync.disconnect).not.toHaveBeenCalled();
  expect(asked).toContain('DELETE second/drive-devices/d1');

  // Nothing was chosen: the new key goes again, and the list is read anew.
  refusal = 0;
  $('#driveConnect').querySelector<HTMLElement>('#driveSyncChoose')!.click();
  await vi.waitFor(() => expect(asked.join()).toMatch(/DELETE member\/drive-devices\/new,.*GET member\/drive-devices/));
  expect($('#driveConnect').textContent).not.toContain('secret');
});

test('who refused a home folder is not asked again', async () => {
  const sync = { list: async () => [folder], home: vi.fn(async () => false) } satisfies DesktopCloudSync;
  await keepOnComputer(sync, 'member');
  await keepOnComputer(sync, 'member');
  expect(sync.home).toHaveBeenCalledOnce();
  expect(asked).toEqual(['POST member/drive-devices', 'DELETE member/drive-devices/new']);
});
