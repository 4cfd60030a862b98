import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { businessCardMaker } from './business-card.ts';

function openMaker(): HTMLInputElement {
  document.body.replaceChildren(...businessCardMaker({ profile: 'member', name: 'Anna Berg', address: 'anna@zunt.example' }));
  return document.querySelector('[name="position"]')!;
}

test('a business card that was not saved when its window closed stands in the next one', async () => {
  await userEvent.fill(openMaker(), 'Head of design');
  expect(openMaker().value).toBe('Head of design');
});
