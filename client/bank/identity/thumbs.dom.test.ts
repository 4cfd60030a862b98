import { expect, test, vi } from 'vitest';
import type { KycReview } from '#identity-check/rules/review.ts';
import { h } from '#ui/h.ts';
import { kycThumbs } from './thumbs.ts';

test('what is looked at is what is to be sent again, until a note on it is begun', async () => {
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ id: 'elena', seen: '' }));
  let turn = (_place: number): unknown => undefined;
  const picture: NonNullable<Window['ZuntPdfWindow']>['picture'] = ({ ravav, actions, shows }) => {
    turn = shows!;
    turn(ravav!);
    return document.body.appendChild(h('dialog', { open: true }, actions!));
  };
  Object.assign(window, { ZuntPdfWindow: { picture } });
  const file = { ravav: 0, name: 'Card', contentType: 'image/jpeg' };
  kycThumbs('elena', { id: [file], address: [file] }, () => {})[0]!.click();
  const ticked = () => [...document.querySelectorAll<HTMLInputElement>(':checked')].map(({ value }) => value);
  await vi.waitFor(() => expect(ticked()).toEqual(['id']));
  turn(1);
  expect(ticked()).toEqual(['address']);
  const note = document.querySelector<HTMLInputElement>('.input')!;
  note.value = 'Blurred';
  note.dispatchEvent(new Event('input'));
  turn(0);
  expect(ticked()).toEqual(['address']);
  const afterReload = async (review = {}): Promise<HTMLElement> => {
    vi.resetModules();
    const [{ bank }, { decisionBar }] = [await import('../page.ts'), await import('./decision.ts')];
    Object.assign(bank, { status: h('p') });
    return decisionBar({ id: 'elena', seen: '', ...review } as KycReview, { done() {} }).node;
  };
  const bar = await afterReload();
  expect(bar.querySelector<HTMLInputElement>('.input')!.value).toBe('Blurred');
  // What was carried out is not begun again, also when its answer was lost.
  vi.mocked(fetch).mockImplementation(() => new Promise(() => {}));
  bar.querySelector<HTMLButtonElement>('.tools button')!.click();
  const decided = await afterReload({ decisionHistory: [{ note: 'Blurred' }] });
  expect(decided.querySelector<HTMLInputElement>('.input')!.value).toBe('');
});
