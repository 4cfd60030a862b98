import { expect, test } from 'vitest';
import { forbidsSending, isOrderTo, isPlainYes, reworkingIn } from './orders.ts';

test.each<[deed: Parameters<typeof isOrderTo>[0], ordered: string[], not: string[]]>([
  [
    'change',
    [
      'make it more formal',
      'Please make the letter a bit shorter, thanks!',
      'shorter',
      'Could you make it shorter?',
      'could you make it shorter',
      "Hey IXO, add that the lease isn't ready",
      'subject: Tower lease',
      'translate it into German',
      "add that the lift isn't ready yet",
      'add that I need to check it first',
      'add that we had to cancel, and that I need an answer before Friday',
      'ask him to confirm it by Friday',
      'make the second paragraph shorter',
    ],
    [
      'is this too short?',
      "don't make it shorter",
      '"make it shorter"',
      '> make it shorter',
      'I will make it shorter',
      'make it shorter no wait',
      "make it shorter, actually don't",
      'make no changes',
      'keep it as it is',
      'the subject is wrong',
      'where are my contacts',
      'undo',
      'help',
      'add that the',
      'mach es kürzer',
      // Praise, and what is said to him.
      'much better',
      'say that again',
      'make it stop',
      'change your voice',
      'make it shorter hang on',
    ],
  ],
  [
    'sign',
    ['sign it', 'Sign, stamp and certify it, please', 'yes, sign it'],
    ['Shall I sign it?', 'I will sign it', 'I should sign it', "don't sign it", 'sign it after lunch', 'Marta has to sign the lease'],
  ],
  [
    'send',
    ['send', 'IXO, send it now', 'send the message', 'sende es ab'],
    [
      'send nothing yet',
      'sende das noch nicht',
      'send Marta my regards',
      'her email is wrong',
      'send it never mind',
      'did you send it',
      'send it tomorrow',
      // The name of another way out.
      'WhatsApp',
      'email it',
    ],
  ],
  [
    'stop',
    ['stop', 'stop it', 'Stop listening, please.', 'hör auf'],
    ['stop by the office at nine', "don't stop", 'stop the payment to Felix'],
  ],
  ['save', ['save', 'Save it, please'], ["don't save it", 'save the date']],
])('an order to %s is the whole sentence', (deed, ordered, not) => {
  expect(ordered.filter((said) => !isOrderTo(deed, said))).toEqual([]);
  expect(not.filter((said) => isOrderTo(deed, said))).toEqual([]);
});

test('a yes has nothing after it', () => {
  const yes = ['yes', 'Yes, please.', 'ok', "I'm happy with it", 'Yes, looks good!', "that's fine", 'great, thank you', 'ja'];
  expect(yes.filter((said) => !isPlainYes(said))).toEqual([]);
  const no = [
    'yes, but the date is wrong',
    'ok, let me read it first',
    'yes?',
    'good grief',
    "I'm not happy with it",
    'fine print',
    'no',
    '',
  ];
  expect(no.filter(isPlainYes)).toEqual([]);
});

test.each([
  ['make it a bit shorter', 'shorten'],
  ['Could you make the letter more formal?', 'formalize'],
  ['correct the spelling', 'improve'],
  ['less formal', undefined],
  ['shorten the second paragraph', undefined],
  ['correct the date to 5 May', undefined],
])('%j, of all the text: %s', (said, reworking) => expect(reworkingIn(said)).toBe(reworking));

test('an order not to send is known as one', () => {
  const forbidden = [
    "don't send it yet",
    "wait, don't send it",
    'not yet',
    'send nothing yet',
    'sende das noch nicht',
    'bitte nicht senden',
    "don't stop listening",
    ...['cancel that', 'forget it', 'wait a second', 'actually no', "don't", 'lass das', 'vergiss es', 'attends'],
  ];
  expect(forbidden.filter((said) => !forbidsSending(said))).toEqual([]);
  expect(
    ["don't send the contract before Friday", 'send it', 'we do not stop', 'forget the umbrella', 'stop'].filter(forbidsSending),
  ).toEqual([]);
});
