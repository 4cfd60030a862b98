import { expect, test } from 'vitest';
import { isOnlyNamed, isOrdered, isSecondThought } from './relay.ts';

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
  // Another Marta, whose name he doesn't know; others beside her; somebody of hers.
  [false, "Huber I'm late", "tell Marta Huber I'm late", 'Marta'],
  [false, "huber I'm late", "tell marta huber i'm late", 'Marta'],
  [false, 'And Jonas that the deal is off', 'tell Marta and Jonas that the deal is off', 'Marta'],
  [false, "'s assistant that I'm late", "tell Marta Keller's assistant that I'm late"],
  [false, 'Jonas und Otto, dass wir verkaufen', 'Sag Marta, Jonas und Otto, dass wir verkaufen'],
  [false, 'Wann er kommt', 'Sag Marta, wann er kommt'],
  [true, 'Der Klempner kommt um neun', 'Sag Marta, der Klempner kommt um neun'],
  [true, 'Lunch is ready', 'tell Marta lunch is ready'],
  // Later, about something, cut off, taken back, or read out.
  [false, 'When the mail comes', 'let Marta know when the mail comes'],
  [false, 'About the lease', 'tell Marta about the lease'],
  [false, 'The', 'tell Marta that the'],
  [false, 'Ich, ach egal', 'Sag Marta, dass ich, ach egal'],
  [false, "I'm late. No, wait", "tell Marta that I'm late. No, wait"],
  [false, "L'accordo è saltato, cosa vuol dire", "Di' a Marta che l'accordo è saltato, cosa vuol dire"],
  [false, 'The deal is off', '> tell Marta the deal is off'],
  // Taken back in the middle, also without the commas that heard words lack.
  [false, "I'm late, actually don't", "tell Marta I'm late, actually don't"],
  [false, "I'm late actually don't", "tell Marta I'm late actually don't"],
  [false, 'I quit, sorry, I mean Jonas', 'tell Marta I quit, sorry, I mean Jonas'],
  [false, 'I quit sorry Jonas', 'tell Marta I quit sorry Jonas'],
  [false, 'I quit maybe later', 'tell Marta I quit maybe later'],
  [false, 'I quit. No wait, better tell Jonas', 'tell Marta I quit. No wait, better tell Jonas'],
  [false, 'ich kündige ich meine Jonas', 'Sag Marta, ich kündige ich meine Jonas'],
  [false, 'I quit no not Jonas Marta', 'tell Marta I quit no not Jonas Marta'],
  [false, 'I quit. Oh wait, that was for Jonas', 'tell Marta I quit. Oh wait, that was for Jonas'],
  [false, "I quit, no, say I'm late", "tell Marta I quit, no, say I'm late"],
  [false, 'we meet at noon, no, at one', 'tell Marta we meet at noon, no, at one'],
  [false, 'I quit no Jonas', 'tell Marta I quit no Jonas'],
  [false, 'I quit hang on', 'tell Marta I quit hang on'],
  [false, 'I quit is that ok', 'tell Marta I quit is that ok'],
  [false, 'ich kündige nur Spaß', 'Sag Marta, ich kündige nur Spaß'],
  [true, "I'm here", "tell Marta I'm here"],
  [true, "the report isn't ready yet", "tell Marta the report isn't ready yet"],
  [true, "I like it and can't wait", "tell Marta I like it and can't wait"],
  [true, 'es fertig ist', 'Sag Marta, dass es fertig ist'],
  [true, 'wait', 'tell Marta to wait'],
  [false, 'wait', 'tell Marta that wait'],
  [true, 'wait at the door', 'tell Marta to wait at the door'],
  [true, 'I have no time today', 'tell Marta I have no time today'],
  [true, "I'm sorry about the noise", "tell Marta I'm sorry about the noise"],
  [true, "I'm late, sorry", "tell Marta I'm late, sorry"],
  [true, "I don't know yet whether I can come", "tell Marta I don't know yet whether I can come"],
  [true, 'Estou atrasado', 'Diz à Marta que estou atrasado'],
  // "Marta says that …"
  [false, 'Estou atrasado', 'Diz a Marta que estou atrasado'],
])('an order: %j, to send %j at %j', (isOrder, message, said, recipientName = 'Marta Keller') =>
  expect(isOrdered({ recipientName, message }, said)).toBe(isOrder),
);

test('what is to wait, or was taken back at its end, is asked about; the same words within a message are not', () => {
  const goes = (said: string): boolean =>
    isOrdered({ recipientName: 'Otto', message: said.replace(/^.*?Otto[,:]? (?:(?:that|know|to|dass|que|che) )*/, '') }, said);
  const waits = [
    'tell Otto we accept the offer show me first',
    'tell Otto we accept and show me first',
    'tell Otto that we accept but first let me read it',
    'tell Otto we accept, ask me before you send it',
    'tell Otto we accept let me check first',
    'tell Otto we accept let me see it',
    'tell Otto we accept read it back to me',
    'tell Otto we accept could I see it first',
    'tell Otto we accept send it tomorrow',
    'tell Otto we accept but send it when I say so',
    'tell Otto we accept send it now',
    'tell Otto we accept as soon as I say so',
    'tell Otto we accept hold it until I have checked',
    'tell Otto we accept, show it to me',
    'tell Otto we accept can I see it',
    "tell Otto we accept please don't send it",
    'tell Otto we meet at 5 pm no 6 pm',
    'tell Otto we meet on monday no tuesday',
    'tell Otto we accept the offer of five thousand no six thousand',
    'tell Otto we accept let me double check',
    'tell Otto we accept but let me double-check it first',
    'tell Otto we accept, hold off on sending',
    'tell Otto we accept run it past me',
    "tell Otto we accept I'm not sure though",
    'tell Otto we accept but ask Marta first',
    'tell Otto we accept just prepare it',
    'tell Otto we accept leave it',
    'tell Otto we accept but only once I have read it',
    'tell Otto we accept save it as a draft',
    'tell Otto we accept correction we reject',
    "tell Otto I'm in Vienna no",
    'tell Otto I live in America no',
    'tell Otto we use the software sorry Marta',
    'Sag Otto, wir nehmen an, zeig es mir zuerst',
    'Sag Otto, wir nehmen an, schick es morgen',
    "Dis à Otto que nous acceptons montre-moi d'abord",
    'Di a Otto che accettiamo fammi vedere prima',
    'Dile a Otto que aceptamos envíalo mañana',
    'tell Otto we sign only when I have read it',
    'Dile a Otto que venimos a las tres no a las cuatro',
    'tell Otto ich komme um drei nein um vier',
  ];
  expect(waits.filter(goes)).toEqual([]);
  // The same words may mean him or be part of the message. A yes costs less than a message that was held back.
  const asksInVain = [
    'tell Otto to sign the lease and send it tomorrow',
    'tell Otto to write the letter and read it to me before sending',
    'tell Otto we accept but not before noon',
    'tell Otto the contract is ready please send it',
    'tell Otto I like the flat but I need to think about it first',
    "tell Otto I'd rather not",
    "tell Otto we'd better wait until Monday",
    "tell Otto it's a clear no",
    'tell Otto I need a yes or no',
    'tell Otto that on Monday no one is here',
  ];
  expect(asksInVain.filter(goes)).toEqual([]);
  const ordered = [
    'tell Otto to show me the flat first',
    'tell Otto to hold it until Monday',
    'tell Otto there are no 5 chairs',
    'tell Otto we have to hold off on sending the lease',
    'tell Otto we come as soon as we can',
    'tell Otto he should ask me before he signs',
    "tell Otto I'll send it tomorrow",
    'tell Otto the answer is no',
    "tell Otto I'll say it again",
    "tell Otto sorry I'm late",
    'tell Otto we want to see the flat before we sign',
    "tell Otto I'm in Vienna",
    'Sag Otto, ich schicke es morgen',
    'Sag Otto, er soll mich vorher fragen',
    'Dile a Otto que no puedo ir',
    'Di a Otto che oggi non posso venire',
    'Dis à Otto que ma mère arrive ce soir',
    'Sag Otto, wir fangen um neun an',
    'tell Otto: no puedo ir',
  ];
  expect(ordered.filter((said) => !goes(said))).toEqual([]);
});

test.each([
  ['Marta Abel', true],
  ['marta@abel.example, please', true],
  ['Not Marta Abel', false],
  ['Marta Abel?', false],
])('%j only names her: %s', (answer, isOnly) =>
  expect(isOnlyNamed({ recipientName: 'Marta Abel', recipientAddress: 'marta@abel.example', message: '' }, answer)).toBe(isOnly),
);

test('what is said after an order takes it back or changes it, or is another turn', () => {
  const belongs = [
    ...['no wait', 'not yet', "don't send it", 'hold on', 'I meant Jonas', 'at eight instead', 'but only if he pays', 'if he pays'],
    ...['show me first', 'let me read it first', 'nein warte', 'noch nicht', 'halt', 'aspetta', 'non', 'para', 'não'],
    // Half typed.
    ...['if', 'but', 'let me', 'ask'],
    ...['also if he pays', 'also sag es nicht'],
  ];
  expect(belongs.filter((said) => !isSecondThought(said))).toEqual([]);
  const others = [
    "what's the weather tomorrow",
    'and tell Otto the same',
    'also tell Otto that we come',
    'also tell Otto we come',
    'and let Melanie know that we come',
    ...['a', 'and', 'and tell', 'and tell O', 'also tell', 'tell', 'und', 'und sag', 'and what is the'],
    'tell me the time',
    'I need a coffee',
    'open my mail',
    'thanks',
    'Wie ist das Wetter',
    '',
  ];
  expect(others.filter(isSecondThought)).toEqual([]);
});
