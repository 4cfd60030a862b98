import { expect, test } from 'vitest';
import { detectLangHint, pickVoiceFor } from './voice.ts';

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
