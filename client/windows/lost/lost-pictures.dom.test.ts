import { afterEach, expect, test, vi } from 'vitest';
import { h } from '#ui/h.ts';
import { bringPicturesAgain } from './lost-pictures.ts';

const PICTURE = new URL('../../../pictures/favicon-180.png', import.meta.url).href;

afterEach(() => vi.restoreAllMocks());

test('a picture that was lost on the line is loaded again once the server has it, also in a lifted dialog and in a mail’s frame', async () => {
  const root = document.body.appendChild(h('div')).attachShadow({ mode: 'open' });
  const { contentWindow: mail } = document.body.appendChild(h('iframe'));
  // As a sender may name it.
  mail!.document.body.append(h('img', { name: 'images' }));
  for (const place of [window, root, mail!]) bringPicturesAgain(place);
  const load = vi.spyOn(HTMLImageElement.prototype, 'src', 'set');
  const asked = vi.spyOn(window, 'fetch').mockResolvedValue(new Response());
  for (const place of [document.body, root, mail!.document.body]) {
    const picture = h('img', { src: PICTURE });
    place.append(picture);
    load.mockClear();
    for (const times of [1, 2, 3]) {
      picture.dispatchEvent(new Event('error'));
      await vi.waitFor(() => expect(load.mock.calls).toEqual(Array(times).fill([PICTURE])));
    }
    // It is there, and this browser can't show it.
    picture.dispatchEvent(new Event('error'));
  }
  document.body.append(h('img', { src: '' }));
  document.body.lastElementChild!.dispatchEvent(new Event('error'));
  expect(asked).toHaveBeenCalledTimes(9);
});
