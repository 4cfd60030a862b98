import { expect, test } from 'vitest';
import { drafted, draftOf, greetingCard, reworked, reworkedAsAsked } from './drafting.ts';

test.each([
  [
    'Thank her for the draft, ask for the rent review after three years',
    ['Thank you very much for the draft.', 'We would like to ask you for the rent review after three years.'],
  ],
  ['a letter to Ann Lee, tell her that the lift is ready', ['We would like to let you know that the lift is ready.']],
  ['The terrace belongs to the rented space', ['The terrace belongs to the rented space.']],
  // Figures, addresses and what is somebody else's stay.
  ['We offer a rent of EUR 4.500 a month', ['We offer a rent of EUR 4.500 a month.']],
  ['https://zunt.example/a,b', ['https://zunt.example/a,b']],
  ['Jonas lost his keys', ['Jonas lost his keys.']],
  [
    'Tell her that the plan is ready and Jonas lost his keys',
    ['We would like to let you know that the plan is ready and Jonas lost his keys.'],
  ],
  ['Thank him for his help', ['Thank you very much for your help.']],
])('%s becomes a letter', (prompt, sentences) => expect(draftOf(prompt, 'Anna Berg').paragraphs.slice(1, -3)).toEqual(sentences));

test.each([
  ['make it shorter', 'Thank you for the draft.'],
  ['Please shorten the letter', 'Thank you for the draft.'],
  ['make the terrace larger', undefined],
])('%s is said about the letter that is there, or is an errand', (prompt, second) => {
  const letter = 'Marta Keller\nVienna\nDear Ms Keller,\nThank you for the draft. It was a very long one.';
  expect(reworkedAsAsked(prompt, letter)?.paragraphs[1]).toBe(second);
});

test('a shorter letter keeps every figure and request', () => {
  const letter = 'Dear Ms Keller,\nThank you for the draft. It was a very long one. The rent is EUR 4,800. Could you send the plan?';
  expect(reworked('shorten', letter).paragraphs).toEqual([
    'Dear Ms Keller,',
    'Thank you for the draft. The rent is EUR 4,800. Could you send the plan?',
  ]);
  expect(reworked('formalize', "Hi Marta,\nThanks, we can't come.").paragraphs).toEqual(['Dear Marta,', 'Thank you, we cannot come.']);
  const dates = 'Wir treffen uns am 24. Dezember im 14. Stock. Die Rechnung No. 12 liegt bei.';
  expect(reworked('shorten', dates).paragraphs).toEqual([dates]);
  expect(reworked('shorten', 'The rent is a lot. It is EUR 4.500 a month.').paragraphs).toEqual([
    'The rent is a lot. It is EUR 4.500 a month.',
  ]);
  expect(greetingCard('birthday card for Marta', 'Anna').paragraphs[0]).toBe('Dear Marta,');
  expect(greetingCard('a card for Will', 'Anna').heading).toBe('With Best Wishes');
});

test.each([
  ['a letter to Marta thanking her for lunch', '', 'Dear Marta,'],
  ['a letter to ann lee, tell her that the lift is ready', '', 'Dear Ann Lee,'],
  // The address above is whom it goes to now; the greeting may be an older one.
  ['We accept', 'Felix Brandt\nVienna\n\nDear Marta Keller,\n\nWe accept.', 'Dear Felix Brandt,'],
  ['We accept', 'Marta Keller\n\nDear Ms Keller,', 'Dear Ms Keller,'],
  ['We accept', 'Otto von der Heide\nVienna', 'Dear Otto von der Heide,'],
  ['We accept', 'Termination of contract\nWe', 'Dear Sir or Madam,'],
])('%s, below %j, begins with a greeting', (prompt, context, greeting) => {
  expect(draftOf(prompt, 'Anna Berg', context).paragraphs[0]).toBe(greeting);
});

test('a search is answered with what to open, never with a letter', () => {
  const prompt = 'Help me find authorised records related to: lease. Suggest the most useful next action without inventing records.';
  const rows = JSON.stringify([
    { type: 'Mail', title: 'Tower lease', detail: 'x' },
    { type: 'Contact', title: 'Marta' },
    { type: 'Mail', title: 'Cut' },
  ]);
  const answer = (context: string) => drafted({ action: 'search', prompt, context, format: '' }, 'Anna')!.paragraphs;
  expect(answer(rows.slice(0, -5))).toEqual(['Open “Tower lease” (Mail) first. 1 more record fits too.']);
  expect(answer('[]')).toEqual(['No record of yours was found for “lease”. Try a name, or fewer words.']);
});
