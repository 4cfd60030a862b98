import { expect, test, vi } from 'vitest';
import type { KycListItem, KycReview } from '#identity-check/rules/review.ts';
import { fill } from '#ui/fill.ts';
import { bank, drawWith, render } from '../page.ts';
import '../bank.css';
import { verifications } from './desk.ts';
import { loadKyc } from './review.ts';

test('whoever is picked from a long list of checks comes into sight, and their answer takes no keyboard from a note on them', async () => {
  const view = document.body.appendChild(document.createElement('div'));
  const shown = { name: 'Elena', email: '', state: 'review' } as const;
  const listed = { screening: '', hits: 0, updatedAt: '', files: { id: [], address: [], bio: 0 } };
  const items = Array.from({ length: 60 }, (_, at): KycListItem => ({ ...shown, ...listed, id: `${at}` }));
  const documents = { id: { type: '', files: [] }, address: { type: '', files: [] } };
  const review: KycReview = { ...shown, id: '0', profile: {}, documents, seen: '' };
  vi.spyOn(window, 'fetch').mockImplementation(async (asked) => Response.json(String(asked).endsWith('/0') ? review : { items }));
  Object.assign(bank, { view, data: {} });
  drawWith(() => void fill(view, verifications()));
  render();
  await vi.waitFor(() => view.querySelector<HTMLElement>('.bk-pick')!.click());
  await vi.waitFor(() => expect(view.querySelector('.bk-kyc-detail')!.getBoundingClientRect().top).toBeLessThan(innerHeight * 0.75));
  const note = view.querySelector<HTMLElement>('.bk-decision .input')!;
  note.focus();
  review.seen = 'with the answer';
  await loadKyc();
  expect(document.activeElement).toBe(note);
});
