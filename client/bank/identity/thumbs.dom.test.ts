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
  // Also after the page was loaded anew.
  vi.resetModules();
  const { decisionBar } = await import('./decision.ts');
  const { node } = decisionBar({ id: 'elena', seen: '' } as KycReview, { done() {} });
  expect(node.querySelector<HTMLInputElement>('.input')!.value).toBe('Blurred');
});
