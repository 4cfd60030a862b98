import { expect, test, vi } from 'vitest';
import { mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { openComposeFromLaunch } from './open-from-launch.ts';

test.each([
  ['stays the same', 'A', 'reply', '7', ''],
  ['changes meanwhile', 'B', 'new', undefined, 'The selected mailbox changed before this finished.'],
])('an answer to a message begins with it only while the mailbox %s', async (_, later, mode, selected, notice) => {
  document.body.innerHTML = mainPage();
  const openCompose = vi.fn(async () => {});
  services.composer = { openCompose } as unknown as NonNullable<typeof services.composer>;
  Object.assign(state, { profile: 'A', selected: undefined });
  const fetching = vi.spyOn(window, 'fetch').mockImplementation(async () => {
    state.profile = later;
    return Response.json({ id: '7' });
  });
  await openComposeFromLaunch(new URLSearchParams('compose=reply&message=7'));
  expect(fetching.mock.calls[0]?.[0]).toContain('/api/mail/7?profile=A');
  expect([openCompose.mock.calls, state.selected?.id, document.querySelector('#toastRegion')?.textContent]).toEqual([
    [[mode]],
    selected,
    notice,
  ]);
  fetching.mockRestore();
  delete services.composer;
});
