import { expect, test } from 'vitest';
import { isOrdered } from './relay.ts';

test.each<[isOrder: boolean, message: string, said: string, recipientName?: string]>([
  [true, "I'm late.", "please tell marta that I'm late"],
  [true, 'Ich komme später 🎉', 'Sag Marta: „ich komme später 🎉“'],
  [true, "I'm late", "Hey IXO, let Marta Keller know I'm late"],
  [true, "I'm in Vienna", "tell Marta I'm in Vienna", 'Marta'],
  [false, 'Wait', 'let Marta wait'],
  // Asked, quoted, or somebody else's words.
  [false, 'The deal is off', 'Should I tell Marta the deal is off?'],
  [false, 'The deal is off', 'Tell Marta the deal is off?'],
  [false, 'The deal is off', "Don't tell Marta the deal is off"],
  [false, 'The deal is off', 'What does this mail mean? "… tell Marta the deal is off"'],
  [false, 'The deal is off', '"Tell Marta the deal is off"'],
  [false, 'The bank code is 4711', 'tell Marta the code'],
  [false, 'late', 'Tell Marta I come later'],
  [false, 'Hello', 'say hello to Jonas'],
  [false, '…', 'tell Marta …'],
  // Another Marta, whose name he doesn't know.
  [false, "Huber I'm late", "tell Marta Huber I'm late", 'Marta'],
])('an order: %j, to send %j at %j', (isOrder, message, said, recipientName = 'Marta Keller') =>
  expect(isOrdered({ recipientName, message }, said)).toBe(isOrder),
);
