import { afterEach, expect, test, vi } from 'vitest';
import { state } from '../state.fixture.ts';
import { openOwnWindow } from './open.ts';

// Tests run in a frame, so the page around them is the outermost of this site.
const around = window.top as unknown as Record<string, unknown>;
const link = (path: string) => location.origin + path;

afterEach(() => {
  delete around.zuntDesktopWindow;
  delete around.zuntWindows;
  state.profile = '';
});

test('the launcher of the outermost page comes first', () => {
  state.profile = 'p1';
  const launch = vi.fn(() => true);
  const open = vi.fn();
  Object.assign(around, { zuntDesktopWindow: launch, zuntWindows: { open } });
  expect(openOwnWindow('documents')).toBe(true);
  expect(launch).toHaveBeenCalledWith(link('/?embed=documents&profile=p1'), {
    name: 'documents-3hmpw',
    title: 'DOROVarez',
    width: 1100,
    height: 820,
  });
  expect(open).not.toHaveBeenCalled();
});

test('a desk takes what the launcher refuses, and gets the pairing key back', () => {
  const open = vi.fn((): object | null => ({}));
  Object.assign(around, { zuntDesktopWindow: () => null, zuntWindows: { open } });
  expect(openOwnWindow('bank', { from: 'window', own: '1', host: 'k3y' })).toBe(true);
  expect(open).toHaveBeenCalledWith(
    'bank',
    link('/marketplace/hall/holvant/bank?from=room&host=k3y'),
    expect.objectContaining({ controls: true }),
  );
  open.mockReturnValue(null);
  expect(openOwnWindow('land')).toBe(false);
});

test('with no facility the caller shows the feature in the page', () => {
  expect(openOwnWindow('documents')).toBe(false);
});
