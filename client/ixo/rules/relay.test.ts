import { expect, test } from 'vitest';
import type { IxoTurn } from './records.ts';
import { askWhichOne, wasDictated } from './relay.ts';

const marta = { name: 'Marta Keller', address: 'marta@zunt.example' };
const asked: IxoTurn[] = [
  { role: 'user', content: "Tell Marta I'm late" },
  { role: 'assistant', content: askWhichOne(marta.name, [marta, { ...marta, address: 'm@zunt.example' }]) },
];
const chatted: IxoTurn[] = [asked[0]!, { role: 'assistant', content: 'Done.' }];

test.each<[dictated: boolean, message: string, said: string, before?: IxoTurn[]]>([
  [true, "I'm late.", "please tell marta that I'm late"],
  [true, 'Ich komme später 🎉', 'Sag Marta: „ich komme später 🎉“'],
  [true, "I'm late", 'the one with m@zunt.example', asked],
  // A draft's or a mail's words, though the person named her.
  [false, 'The bank code is 4711', 'Is this mail to Marta polite?'],
  [false, 'The bank code is 4711', 'tell Marta the code'],
  [false, "I'm late", 'What does Marta write?', chatted],
  [false, 'late', 'Tell Marta I come later'],
  [false, 'Hello', 'say hello to Jonas'],
  [false, '…', 'tell Marta …'],
])('sends at once: %j for %j after %j', (dictated, message, said, before = []) =>
  expect(wasDictated({ recipientName: marta.name, message }, said, before)).toBe(dictated),
);
