// Whether somebody meant what they said to its end. Heard words have no commas, and people take back, correct and put off what they have just
// said in more ways than rules can tell from ordinary sentences. So where something goes to somebody else, each word that may do it counts as
// doing it, and the assistant asks. What only changes a text that its writer sees is done, unless it was plainly taken back.
const WORD = /[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu;
export const wordsOf = (text: string): string[] => text.toLowerCase().match(WORD) ?? [];

/** One of these phrases, with so many words before it. */
const behind = (count: number, phrases: readonly string[]): RegExp =>
  new RegExp(`(?<=(?:[^ ]+ ){${count}})(?:${phrases.join('|')})(?= |$)`);
const atTheEnd = (phrases: readonly string[]): RegExp => new RegExp(`(?:^| )(?:${phrases.join('|')})$`);

/** These mean it in any sentence. */
const TAKEN_BACK = behind(1, [
  'no wait|wait no|hang on|never ?mind|scratch that|forget (?:it|that)$|i (?:mean|meant)(?! (?:it|that|no|well)(?: |$))|actually (?:no|not|don t)|on second thoughts?|(?:maybe|better) not$',
  'nein warte|warte mal|ach (?:nein|egal)|doch nicht$|lieber nicht$|vergiss es|ich meine|non attends|laisse tomber|je veux dire',
  'no aspetta|anzi no|lascia perdere|volevo dire|no espera|mejor no$|olvídalo|quiero decir|não espera|esquece|quero dizer',
]);
export const isTakenBack = (words: string): boolean => TAKEN_BACK.test(words);

const SUBJECT = 'i|we|you|they|he|she|it|who|ich|wir|er|sie|je|j|il|elle|on|nous';
const NO_ORDER_AFTER = `${SUBJECT}|to|will|ll|d|can|cannot|could|must|should|may|would|t|not|have|has|had|ve|the|a|my|our|his|her|your|zu|eine?|keine|die|la|une`;
const ORDERS_HIM = [
  'wait|stop|hold|hang|cancel|undo|forget|ignore|scratch|strike|scrap|skip|drop|leave|keep|park|pause|delete|remove|replace|change|correct|save|send|schedule|show|read|write|say|type|put|make|take|start|give|let(?! (?:me|us|him|her|them) know(?: |$))|tell|ask|text|remind|check|confirm|review|approve|prepare|preview|drafts?|repeat|rephrase|translate|run|set|do',
  'zeige?|lies|schicke?|sende?|schreibe?|sage?|frage?|lass|warten?|halt|stopp|vergiss|lösche?|streiche?|ändere?|mache?|hör|speichere?|prüfe?',
  '(?:attend|arrêt|annul|oubli|laiss|montr|envoy|envoi|gard|demand|effac|chang|corrig)(?:s|ez?)|lis|fais|écris|dis',
  '(?:aspett[ai]|ferma|annulla|dimentica|lascia|fa|manda|invia|leggi|mostra|chiedi|scrivi|cancella|cambia)(?:m[ie])?(?:l[oa])?|fammi|fammel[oa]',
  '(?:esper[ae]|ens[eé]ña|m(?:ue|ué)stra|lée|envía|m[aá]nda|pregúnta|olv[ií]da|d[eé]ja|cancela|guarda|borra|cambia)(?:[mst]e)?(?:l[oa])?|deixa|mostra|envi[ae]|mande',
];
/** Any of these may be a second thought, or said to him: "I'll send it" and "the show" are not. */
const SECOND_THOUGHT = behind(1, [
  `(?<!(?:^| )(?:${NO_ORDER_AFTER}) )(?:${ORDERS_HIM.join('|')})`,
  'but|actually|instead|correction|mistake|thoughts?|maybe|perhaps|kidding|joking|joke|testing|oops|nope|nah|oh|ah|eh|uhm?|erm|umm|hm+|haha|lol|though|(?<!(?:^| )(?:is|are) )wrong(?! with)|(?<!(?:^| )d )rather|better(?= )|sorry(?= (?!about|for|to|that|i|we))',
  '(?<!(?:^| )(?:that|have|has|had|is|are|s|with|got) )no(?! (?:one|longer|more|puedo|podemos|tengo|tenemos|voy|hay|es|está|estoy|sé|me|se)(?: |$))|(?<!(?:^| )(?:i|we|they|you) )(?:don t|do not)|not (?:yet|now|today|really|sure|what)|(?:in|into) (?:english|german|french|italian|spanish)',
  'aber|nein|nee|ach|äh|ähm|tja|doch (?:nicht|lieber)|lieber|besser(?= )|beziehungsweise|korrektur|quatsch|blödsinn|unsinn|scherz|witz|spaß|egal|entschuldigung|moment|sekunde|vielleicht|entwurf|falsch(?:er)?|stimmt|abbrechen|löschen|noch nicht|nicht (?:ab)?(?:senden|schicken)',
  'mais|(?<!(?:^| )that )non(?! (?:posso|possiamo|ho|abbiamo|c|è|sono|vengo|so|mi|si|ci)(?: |$))|euh|plutôt|pardon|en fait|finalement|peut être|plaisante|blague|brouillon|pas (?:encore|maintenant)|instant|seconde|plus tard',
  'ma|anzi|cioè|scusa|forse|meglio|scherz(?:o|avo)|bozza|attimo|momento|come non detto|più tardi',
  'pero|perdón|digo|mejor|quizás?|tal vez|broma|borrador|segundo|en realidad|(?:todavía|aún) no|más tarde|mas|desculpa|melhor|talvez|rascunho|na verdade|ainda não|mais tarde',
]);
/** What is told is mostly one sentence. With these another one may begin, about what is to come first. */
const ANOTHER_SENTENCE = [
  behind(3, [
    '(?<!(?:^| )(?:and|that|because|whether|sorry|hope|think|know|afraid) )i|(?:are|do|can|should|shall) we|you|this|that(?! (?:i|we|he|she|they)(?: |$))|please(?= )|if|unless|(?:is|does) it|my (?:ok|okay|approval|bad)|a (?:draft|test)|one sec',
    'ich|mir|dir|bitte|oder|erst(?! um)|das (?:ist|war|nehme)|(?:ist|tu|mach) das|(?:denk|mein|finde)st|je|moi|qu en',
  ]),
  behind(2, [
    'voglio|volevo|devo|(?<!(?:^| )non )posso|penso|quando te|che ne|quiero|quise|(?<!(?:^| )no )puedo|pienso|tengo que|cuando|qué te|por favor|per favore|quero|quis|preciso',
  ]),
];

/** So ends what was cut off. */
const CUT_OFF = atTheEnd([
  'the|a|and|or|but|if|because|when|my|our|your|i|m|der|die|eine?n?|und|oder|aber|wenn|ob|dass|weil|ich|wir|meine?',
  'il|lo|la|gli|un|una|e|o|ma|se|che|perché|les?|des?|une|et|ou|mais|si|que|parce|je|el|los|las|y|pero|porque|os?|as|um|uma|mas',
]);
export const isCutOff = (words: string): boolean => CUT_OFF.test(words);
/** And so what may go on, or is about somebody else's words. */
const OPEN = atTheEnd([
  'not|to|of|at|with|for|from|about|is|are|was|will|that|says?|said|wrote|means|für|von|(?:es|das|er|sie|hier|was) ist|bedeutet|heißt|sagte?|schrieb',
  'di|con|per|è|vuol dire|significa|dice|detto|scritto|avec|pour|est|veut dire|signifie|dit|écrit|para|quiere decir|dijo|escribió|com|quer dizer|disse|escreveu',
]);

/** What goes to somebody else at a word stands whole, and its person meant it to the end. */
export const isMeant = (words: string): boolean =>
  ![TAKEN_BACK, SECOND_THOUGHT, ...ANOTHER_SENTENCE, CUT_OFF, OPEN].some((doubtful) => doubtful.test(words));

/** Another name: "I quit not Marta". */
const OTHER_NAME = /(?<=[\p{L},] )(?:not|nicht) (?:(?:to|for|an|für) )?\p{Lu}\p{L}/u;
export const namesAnother = (said: string): boolean => OTHER_NAME.test(said);
