import { expect, test } from 'vitest';
import { attachmentType, refusedFile } from './attached-file.ts';
import { quickIxoNavigation } from './quick-navigation.ts';
import { ixoPreviewDestination } from './routes.ts';
import { answerToOffer, isSleepCommand, isYesSendIt } from './short-answers.ts';

test.each([
  ['bank', '/app/bank'],
  ['tower:north-hall', '/marketplace/hall/north-hall'],
  ['shop-page:fine-tea:about', '/marketplace/shop/fine-tea/page/about'],
  ['authorised:mail', '/ixo/open/mail'],
  [`article:${'a'.repeat(120)}`, `/press/article/${'a'.repeat(120)}`],
  [`article:${'a'.repeat(121)}`, undefined],
  ['shop:cart', undefined],
  ['shop-page:cart:x', undefined],
  ['shop-page:fine-tea', undefined],
  ['tower:a:b', undefined],
  ['tower:a:', undefined],
  ['tower:-x', undefined],
  ['tower:North-Hall', undefined],
  ['tower:../../admin', undefined],
  ['Bank', undefined],
  ['constructor', undefined],
  ['https://zunt.example/', undefined],
  [{ path: '/admin' }, undefined],
])('the id %j leads to %s', (id, path) => expect(ixoPreviewDestination(id)?.path).toBe(path));

test.each([
  ['Hey ixo, please take me to the press, and explain how it works.', 'press'],
  ['Open the bank', 'bank'],
  ['yes, open the bank', 'bank'],
  ['login', 'login'],
  ['Where is the marketplace?', 'marketplace'],
  ['create a new bank account for me', 'bank-account'],
  ['How do I register?', 'register'],
  ['open a zunt.land account', 'register'],
  ['I want to start a company', 'company'],
  ['convert my existing business into a plc', 'company-reform'],
  ['open the converter', 'converter'],
  ['öffne trading', 'trading'],
  ['wie eröffne ich ein Konto', 'bank-account'],
  ['cómo abrir una cuenta', 'bank-account'],
  // What is somebody's own already, a question, a no, and what only sounds alike is for the server.
  ['bank', undefined],
  ['open my bank account', undefined],
  ['show me my wallet', undefined],
  ['quiero abrir mi cuenta', undefined],
  ['what is the converter', undefined],
  ['company formation', undefined],
  ['no, open the bank', undefined],
  ['open the bank but without logging in', undefined],
  ['Öffne die Bank nicht.', undefined],
  ['Öffne mein Passwort', undefined],
  ['open “bank”', undefined],
  ['open Airwallex', undefined],
  ['open constructor', undefined],
  ['open the bank and transfer 500', undefined],
])('%j opens %s at once', (message, preview) => expect(quickIxoNavigation(message)?.preview).toBe(preview));

test('the answer stands in the language of the request', () => {
  expect(quickIxoNavigation('Open the bank')?.reply).toBe('Sign in to view your DEZEZir services.');
  expect(quickIxoNavigation('Öffne die Bank')?.reply).toMatch(/^Nach der Anmeldung/);
  expect(quickIxoNavigation('öffne children')?.reply).toMatch(/^In diesem Bereich/);
  expect(quickIxoNavigation('open the converter')?.previewInfo?.title).toBe('ZUNT Exchange · Converter');
  expect(quickIxoNavigation('launch the converter')?.previewInfo).toBeUndefined();
});

test('only a plain yes or no answers an offer', () => {
  const answers = (said: string[], isPlace?: boolean) => said.map((one) => answerToOffer(one, isPlace));
  expect(answers(['Yes.', 'Yes, please.', 'OK!', 'Sì', 'نعم؟', 'open it'])).toEqual(Array(6).fill('yes'));
  expect(answers(['No thanks', 'ليس الآن'])).toEqual(['no', 'no']);
  expect(answers(['yes, open the bank', 'not yes', 'yes,', ''])).toEqual([undefined, undefined, undefined, undefined]);
  expect(answers(['Yes.', 'open it'], false)).toEqual(['yes', undefined]);
});

test('a yes that names the sending is one, and nothing less or more', () => {
  const yes = ['Yes please, send it.', 'yes, please send it now', 'Yes. Send it!', 'ok do it', 'ja, schick es', 'Ja bitte, schicke es ab.'];
  expect(yes.filter((said) => !isYesSendIt(said))).toEqual([]);
  const none = [
    // What he hears of "don't send it" once he has ended.
    'send it',
    'please do it',
    "yes but don't send it",
    'yes, send it tomorrow',
    'yes, send it to Jonas',
    'yes, send it,',
    'yes, send it?',
    'yes, send the mail',
    'no, send it as mail',
    'ja, schick es nicht',
  ];
  expect(none.filter(isYesSendIt)).toEqual([]);
});

test('only a plain good night sends him to sleep', () => {
  expect([' Good night! ', 'GO TO SLEEP.', "that's all for now"].every(isSleepCommand)).toBe(true);
  expect(['good night everyone', 'go to sleep!!', 'That’s all for now'].some(isSleepCommand)).toBe(false);
});

test.each([
  ['scan.TIFF', '', 10_485_760, 'image/tiff', ''],
  ['scan.tif', '', 1, 'image/tif', ''],
  ['photo.JPG', '', 1, 'image/jpeg', ''],
  ['big.pdf', 'application/pdf', 10_485_761, 'application/pdf', 'That file is too large for me to read - 10 MB max.'],
  ['notes.txt', '', 1, '', 'I can only read a PDF, Word (.docx), or image file here.'],
  ['notes.pdf', 'text/plain', 1, 'text/plain', 'I can only read a PDF, Word (.docx), or image file here.'],
])('%s of type %j with %i bytes', (name, type, size, known, refusal) =>
  expect([attachmentType({ name, type }), refusedFile({ name, type, size })]).toEqual([known, refusal]),
);
