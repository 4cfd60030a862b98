import { expect, test } from 'vitest';
import { languagesOf, ordered, rewritten } from './words.ts';

const SAMPLES = { style: ['Thank you, that is good'], heard: ['Der Vertrag ist da', 'Danke und bis Montag'] };

test('tells the languages of both sides', () => {
  expect(languagesOf(SAMPLES)).toEqual({ mine: 'English', other: 'German' });
  expect(languagesOf({ style: [], heard: ['4711'] })).toEqual({ mine: undefined, other: undefined });
});

test('says that what it wrote is an example, once however often it is asked', () => {
  const ask = (task: 'improve' | 'rewrite' | 'translate', text: string) => rewritten({ task, text, language: 'German', ...SAMPLES }).text;
  const improved = ask('improve', 'see you  tomorrow ,i hope. bring the plans');
  expect(improved).toBe('See you tomorrow, I hope. Bring the plans. (example improvement)');
  expect(ask('translate', improved)).toBe('See you tomorrow, I hope. Bring the plans. (example translation into German)');
  expect(ask('rewrite', "I can't come, thanks")).toBe('I cannot come, thank you. (example rewriting)');
});

test.each([
  ['send it, please', { action: 'send' }],
  ['send nothing yet', { text: '' }],
  ['sende das noch nicht', { text: '' }],
  ['stop listening', { action: 'stop' }],
  ['stop by the office at nine', { text: 'Stop by the office at nine.' }],
  ['translate it into Italian', { action: 'translate', language: 'Italian' }],
  ['translate nothing yet', { text: 'Translate nothing yet.' }],
  ['übersetze das noch nicht', { text: 'Übersetze das noch nicht.' }],
  ['improve the lift', { text: 'Improve the lift.' }],
  ['see https://zunt.example/a,b', { text: 'See https://zunt.example/a,b' }],
])('what he makes of an order: %s', (said, answer) => expect(ordered(said)).toEqual(answer));
