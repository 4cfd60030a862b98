import { afterEach, expect, test, vi } from 'vitest';
import { h } from '#ui/h.ts';
import { orStandIn } from './second-try.ts';

const PICTURE = new URL('../../../pictures/favicon-180.png', import.meta.url).href;

afterEach(() => vi.restoreAllMocks());

test('a picture that was lost on the line takes its place again, and one that is gone leaves it to its letters', async () => {
  const place = h('p', {}, orStandIn(h('img', { src: PICTURE, loading: 'lazy' }), new Text('AL')));
  document.body.append(place);
  await vi.waitFor(() => expect(place.querySelector('img')?.naturalWidth).toBeGreaterThan(0));
  let answer = (_: Response): void => {};
  vi.spyOn(window, 'fetch').mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const lose = (): unknown => place.querySelector('img')!.dispatchEvent(new Event('error'));
  lose();
  expect(place.innerHTML).toBe('AL');
  answer(new Response());
  await vi.waitFor(() => expect(place.querySelector('img')).not.toBeNull());
  lose();
  answer(new Response(null, { status: 404 }));
  await new Promise((later) => setTimeout(later));
  expect(place.innerHTML).toBe('AL');
});
