import { expect, test, vi } from 'vitest';
import type { KycReview } from '#identity-check/rules/review.ts';
import { bookingIds } from '#page/sending/booking-ids.ts';
import { fill } from '#ui/fill.ts';
import { bank, drawWith } from '../page.ts';
import '../bank.css';
import { assistedReview } from './assisted.ts';

test('a message to an applicant is written across the whole form, and is the same one after a reload that took its answer', () => {
  Object.assign(bank, { view: document.body });
  drawWith(() => {});
  fill(
    document.body,
    assistedReview({ id: 'marta', assisted: { messages: [], submissionHistory: [] } } as unknown as KycReview, () => {}),
  );
  const [form, text] = [document.querySelector('form')!, document.querySelector('textarea')!.parentElement!];
  expect(text.offsetWidth).toBeGreaterThan(form.offsetWidth * 0.8);
  vi.spyOn(window, 'fetch').mockImplementation(() => new Promise(() => {}));
  document.querySelector('textarea')!.value = 'Who knows you?';
  form.requestSubmit();
  expect(bookingIds.sentAt(['/admin/api/kyc/marta/assisted/messages', { text: 'Who knows you?' }])).toBeTruthy();
});
