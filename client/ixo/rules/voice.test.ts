import { expect, test } from 'vitest';
import { detectLangHint, pickVoiceFor, spokenParts } from './voice.ts';

const voices = [
  { name: 'Anna Compact', lang: 'de-DE' },
  { name: 'Petra Natural', lang: 'de-AT' },
  { name: 'Otto', lang: 'de-DE', localService: false },
  { name: 'Hans Premium', lang: 'de-DE' },
  { name: 'Daniel', lang: 'en-GB' },
];

test.each([
  ['Guten Tag, wie geht es dir?', 0, 'Hans Premium'],
  ['Guten Tag, wie geht es dir?', 1, 'Petra Natural'],
  ['Guten Tag, wie geht es dir?', 3, 'Petra Natural'],
  ['Hello and thanks, how are you?', 2, 'Daniel'],
  ['Bonjour, comment ouvrir mon compte ?', 0, undefined],
  ['漢字とかな', 0, undefined],
])('%j is spoken by a voice of its language: profile %i takes %s', (text, profile, name) =>
  expect(pickVoiceFor(text, voices, { locale: 'en-GB', profile })?.name).toBe(name),
);

test.each([
  ['漢字とかな', 'ja'],
  ['汉字', 'zh'],
  ['Привет', 'ru'],
  ['42', 'de'],
])('the letters of %j tell %s', (text, code) => expect(detectLangHint(text, 'de-DE')).toBe(code));

const SENTENCE = 'The lease of the fourteenth floor runs for ten years, and its rent of EUR 4.500 is reviewed after three.';
test.each([
  ['a short line', 'Hello. How are you?', ['Hello. How are you?']],
  ['sentences', `${SENTENCE} ${SENTENCE}`, [SENTENCE, SENTENCE]],
  [
    'a long sentence',
    `${'and so on '.repeat(12)}at last, ${'and so on '.repeat(12)}`,
    [`${'and so on '.repeat(12)}at last,`, 'and so on '.repeat(12).trim()],
  ],
  ['signs without blanks', `${'漢'.repeat(40)}。${'字'.repeat(60)}`, [`${'漢'.repeat(40)}。`, '字'.repeat(50), '字'.repeat(10)]],
])('he speaks %s in parts that no browser breaks off', (_name, text, parts) => expect(spokenParts(text)).toEqual(parts));
