import { beforeEach, expect, test, vi } from 'vitest';
import { mainPage } from '#page/main-page.fixture.ts';
import { administration } from '../own-windows/administration.ts';
import { showHeaderRole } from './header-role.ts';

const placed = vi.fn<NonNullable<Window['zuntAccountSwitch']>>(() => null);
const answer = (body: object, ok = true): Response => new Response(JSON.stringify(body), { status: ok ? 200 : 500 });
const shown = (id: string): string | false => {
  const element = document.getElementById(id)!;
  return !element.hidden && element.textContent!.trim();
};

beforeEach(() => {
  document.body.innerHTML = mainPage();
  window.zuntAccountSwitch = placed;
  placed.mockClear();
});

test.each([
  ['open', { administration: 'open', role: '', privateBox: 1 }, 'ADMIN', { private: true, admin: true, active: 'private' }],
  ['open', { administration: 'open', role: 'Owner' }, 'Owner', { private: false, admin: true, active: 'private' }],
  ['blocked', { administration: 'sign-in', role: 'x' }, false, { private: false, admin: false, active: 'private' }],
  ['blocked', {}, false, null],
])('the administration is %s after %j', async (state, body, word, side) => {
  vi.spyOn(window, 'fetch').mockResolvedValue(answer(body));
  await showHeaderRole();
  expect([administration.administrationState, shown('adminWord')]).toEqual([state, word]);
  expect(shown('businessCommandLauncher')).toBe(state === 'open' && 'Vuvevozu Vizozar');
  expect(placed).toHaveBeenCalledExactlyOnceWith(document.querySelector('.profile-control'), side);
});

test('an older answer that comes late changes nothing; a failed newest one closes the administration', async () => {
  const waiting: ((response: Response) => void)[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(() => new Promise((resolve) => waiting.push(resolve)));
  const [older, newer] = [showHeaderRole(), showHeaderRole()];
  waiting[1]!(answer({ administration: 'open' }));
  await newer;
  waiting[0]!(answer({}));
  await older;
  expect(shown('adminWord')).toBe('ADMIN');
  const last = showHeaderRole();
  waiting[2]!(answer({}, false));
  await last;
  expect(shown('adminWord')).toBe(false);
});
