import { expect, test } from 'vitest';
import { ixoArabicText } from './arabic.ts';
import { ixoRequestedLanguage, ixoSpeechLocale } from './languages.ts';
import { ixoLocalizedCommand } from './localized-command.ts';
import { ixoLanguage, spokenLanguage } from './message-language.ts';
import { ixoLanguageChange, ixoLocalizedReply } from './replies.ts';

test.each([
  ['Deutsch', 'de'],
  ['please speak German', 'de'],
  ['Hey IXO, antworte bitte auf Deutsch!', 'de'],
  ['réponds en anglais', 'en'],
  ['responde em português', 'pt'],
  ['بالعربية', 'ar'],
  ['تحدث معي من فضلك باللغة العربية', 'ar'],
  ['speak  German', ''],
  ['speak in German', ''],
  ['can you speak German?', ''],
  ['Deutsch ist schwer', ''],
  ['parle français s’il vous plaît', ''],
])('%j asks for the language %j', (message, code) => expect(ixoRequestedLanguage(message)).toBe(code));

test.each([
  ['German', undefined, 'de-DE'],
  ['de-at', undefined, 'de-AT'],
  ['PT-br', undefined, 'pt-BR'],
  ['ar', 'ar-EG', 'ar-EG'],
  ['Arabic', 'ar-MA', 'ar-MA'],
  ['ar', undefined, 'ar-SA'],
  ['ja', 'ja-JP', 'ja-JP'],
  ['es-419', 'fr-FR', 'fr-FR'],
  ['', undefined, 'en-GB'],
])('%j is spoken in a page of %s as %s', (language, fallback, locale) => expect(ixoSpeechLocale(language, fallback)).toBe(locale));

test.each([
  ['Öffne die Bank!', 'de', 'open bank'],
  ['Öffne bitte die Börse', 'de', 'open exchange'],
  ['Öffne die Börse und erkläre mir wie das funktioniert', 'de', 'open exchange'],
  ['Kannst du mir ein neues Konto eröffnen?', 'de', 'open an account'],
  ['öffne Turm 007', 'de', 'open tower 7'],
  ['öffne Turm 1000', 'de', 'open turm 1000'],
  ['Öffne Presseartikel über Solar', 'de', 'open press article über solar'],
  ['Hey IXO, portami alla borsa, per favore', 'it', 'open borsa,'],
  ['Potresti aprire il mio conto?', 'it', 'open my bank account'],
  ["ouvre l'application", 'fr', 'open application'],
  ['Je voudrais ouvrir un compte bancaire', 'fr', 'open an account'],
  ['¿Dónde encuentro el banco?', undefined, undefined],
  ['abre o banco', 'es', 'open bank'],
  ['ir para o banco', 'es', 'open para o banco'],
  ['mostre-me as notícias', 'pt', 'open press'],
  ['أريد فتح حساب', 'ar', 'open an account'],
  ['يا اكسو، اين اجد البنك؟', 'ar', 'open bank'],
  ['افتح برج ٠١١', 'ar', 'open tower 11'],
  ['افتح برج 1000', undefined, undefined],
  ['افتح المقال الصحفي عن الطاقة', 'ar', 'open press article الطاقة'],
  ['افتح البنك، واشرح لي كيف يعمل', 'ar', 'open bank'],
  // Not what they sound like: a no, a second wish, money, a quotation, an address, somebody else's firm.
  ['öffne die Bank nicht', undefined, undefined],
  ['Bitte öffne die Börse', undefined, undefined],
  ['öffne die Bank und überweise Geld', undefined, undefined],
  ['öffne „die Bank“', undefined, undefined],
  ['öffne https://zunt.example', undefined, undefined],
  ['ouvre Nium', undefined, undefined],
  ['لا تفتح البنك', undefined, undefined],
  ['افتح البنك ثم الحساب', undefined, undefined],
  ['افتح ايروالكس', undefined, undefined],
  ['Open the bank', undefined, undefined],
  [`öffne ${'x'.repeat(240)}`, undefined, undefined],
])('%j is the command %s: %s', (message, language, command) =>
  expect(ixoLocalizedCommand(message)).toEqual(command && { language, command }),
);

test.each([
  ['no', undefined, 'es'],
  ['me', 'en-GB', 'en'],
  ['Über', undefined, 'de'],
  ['', 'de-AT', 'de'],
  ['', undefined, ''],
  ['Can you tell me where my letters are?', 'de-DE', 'en'],
  ['Wo sind meine Briefe?', 'en-GB', 'de'],
  ['Come posso vedere la mia posta?', undefined, 'it'],
  ['Pourquoi est-ce que ma banque est fermée ?', undefined, 'fr'],
  ['¿Dónde encuentro el banco?', undefined, 'es'],
  ['Não estou a ver os meus contactos', undefined, 'pt'],
  ['كم الساعة', undefined, 'ar'],
  ['ありがとう', 'ja-JP', 'ja'],
])('%j in a page of %s is written in %j', (message, fallback, code) => expect(ixoLanguage(message, fallback)).toBe(code));

test.each([
  ['call Mia now', ''],
  ['Tell Mia Lei that we accept', 'en'],
  ['Come sta Mia?', 'it'],
  ['please speak German', 'de'],
  ['Zeig mir bitte Konto 7', 'de'],
])('a name tells no language: %j goes on in %j', (message, code) => expect(spokenLanguage(message)).toBe(code));

test('Arabic is compared in one form, without his name', () => {
  expect(ixoArabicText('  أُريدُ  فتح الـبنك ٣؟!')).toBe('اريد فتح البنك 3');
  expect(ixoArabicText('مرحبا IXO')).toBe('');
});

test('a request for another language is answered in it', () => {
  expect(ixoLanguageChange('English please')).toEqual({
    language: 'en-GB',
    reply: 'Of course. We can continue in English. How can I help?',
  });
  expect(ixoLanguageChange('Deutsch')).toEqual({
    language: 'de-DE',
    reply: 'Gerne, wir können auf Deutsch weitersprechen. Wobei kann ich Ihnen helfen?',
  });
  expect(ixoLanguageChange('Deutsch ist schwer')).toBeUndefined();
});

test('a place without a text of its own gets the general one, a language without texts the English one', () => {
  const reply = (language: string) => ixoLocalizedReply('membership', 'Choose.', language);
  expect(reply('de')).toBe('In diesem Bereich finden Sie die verfügbaren Funktionen und können mit Ihrem Anliegen fortfahren.');
  expect(reply('ar')).toContain('خطة العضوية');
  expect([reply('en'), reply('ja'), reply('constructor')]).toEqual(['Choose.', 'Choose.', 'Choose.']);
});
