import { expect, test } from 'vitest';
import type { KycReview } from '#identity-check/rules/review.ts';
import { fill } from '#ui/fill.ts';
import { bank } from '../page.ts';
import '../bank.css';
import { assistedReview } from './assisted.ts';

test('a message to an applicant is written across the whole form', () => {
  Object.assign(bank, { view: document.body });
  fill(
    document.body,
    assistedReview({ id: 'marta', assisted: { messages: [], submissionHistory: [] } } as unknown as KycReview, () => {}),
  );
  const [form, text] = [document.querySelector('form')!, document.querySelector('textarea')!.parentElement!];
  expect(text.offsetWidth).toBeGreaterThan(form.offsetWidth * 0.8);
});
