// Whether somebody meant what they said to its end. People correct, put off and take back what they have just said in more ways than rules can
// tell from ordinary sentences, and heard words have no commas. So before something goes to somebody else, each word of these lists counts as
// a doubt, and the assistant asks: that costs a yes. What only changes a text that its writer sees is done, unless it was plainly taken back.

const WORD = /[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu;
export const wordsOf = (text: string): string[] => text.toLowerCase().match(WORD) ?? [];

interface Words {
  /** With these people take back whatever they have said. */
  takenBack: string;
  /** With these they correct it, doubt it or put it off ($: said last), */
  rethink: string;
  /** with these they turn to the assistant, */
  order: string;
  /** and with these another sentence may begin. */
  begin: string;
  /** But after these the next word belongs to the sentence: "I can't wait", "the wrong cable". */
  lead: string;
}

/** Each language has its own words: the "no" of one is the "not" of another. */
const LANGUAGES: Readonly<Record<string, Words>> = {
  en: {
    takenBack: 'no wait|wait no|hang on|never mind|scratch that|actually no|actually don t|on second thought|on second thoughts',
    rethink:
      'but|or|no|not|don|only|actually|instead|rather|better|maybe|perhaps|though|unless|mean|meant|wrong|mistake|correction|pardon|joking|kidding|oh|ah|oops|uh|hm|hmm|as soon as i say',
    order:
      'wait|stop|hold|cancel|delete|scratch|ignore|forget|change|make|leave it|keep|put|do|send|save|draft|prepare|show|read|say|tell|ask|let|check|run|give|remind',
    begin: 'i|you|what|how|please|sorry|excuse|is it|is that|that s|that was|can i|can you|could i|could you|should i|should we',
    lead: 'i|we|you|he|she|it|they|who|to|the|a|my|our|your|his|her|their|is|are|was|were|am|m|re|s|be|have|has|had|ve|can|could|will|would|ll|d|should|t|do|does|did|not|said|says|think|hope|know|sorry|because|as|whether',
  },
  de: {
    takenBack: 'nein warte|warte mal|ach nein|vergiss es',
    rethink:
      'aber|oder|nein|nee|doch|halt|eigentlich|lieber|besser|vielleicht|beziehungsweise|sagen wir|erst wenn|meinte|falsch|falscher|korrektur|entschuldigung|verzeihung|sorry|scherz|spaß|witz|quatsch|egal|ach|äh|ähm|hm|moment|sekunde|nicht schicken|nicht abschicken|nicht senden|noch nicht$|nicht jetzt$',
    order:
      'warte|stopp|abbrechen|lass|vergiss|streich|lösch|änder|mach|heb|schick|schicke|sende|speicher|zeig|zeige|lies|sag|frag|prüf|gib|erinner',
    begin: 'ich|mir|du|was|das war|das muss|ist das|kann man|klingt',
    lead: 'ich|wir|er|sie|es|der|die|das|kein|keine|im|zu|dass|weil|wenn|ob|was|wie|und|habe|bin|kann|muss|will|werde',
  },
  it: {
    takenBack: 'no aspetta|anzi no|lascia perdere|lascia stare|come non detto',
    rethink:
      'ma|o|no|però|anzi|cioè|meglio|forse|facciamo|solo quando|volevo dire|voglio dire|sbagliato|correggo|scusa|scherzo|scherzavo|scherzando|ehm|mmh|un attimo|un momento|più tardi|non inviare|non mandare|non$|non ancora$|non adesso$|non ora$',
    order:
      'aspetta|fermati|metti|annulla|lascia|lasciamo|dimentica|cancella|cambia|manda|mandalo|mandarlo|invia|salvalo|fammi|fammelo|mostrami|leggi|dillo|chiedi|controlla|dammi|ricordamelo',
    begin: 'voglio|devo|credo|tu|cosa|che ne|era per|suona',
    lead: 'il|la|un|di|non',
  },
  fr: {
    takenBack: 'non attends|laisse tomber|oublie ça|en fait non',
    rethink:
      'mais|ou|non|plutôt|peut être|enfin|en fait|finalement|disons|seulement quand|je veux dire|trompé|erreur|correction|pardon|excuse|plaisante|rigole|blague|euh|hum|un instant|une seconde|plus tard|d abord|ne pas envoyer|pas encore$|pas maintenant$',
    order: 'attends|arrête|stop|mets|annule|laisse|oublie|efface|change|envoie|garde|montre|lis|dis|demande|vérifie|donne|rappelle',
    begin: 'je|tu|ça|c était|qu en',
    lead: 'je|il|elle|on|la|que|et|parce|si',
  },
  es: {
    takenBack: 'no espera|mejor no|olvídalo|déjalo',
    rethink:
      'pero|o|no a|no el|no la|mejor|quizás|tal vez|en realidad|digamos|solo cuando|digo|quiero decir|equivocado|equivoqué|corrección|perdón|disculpa|broma|bromeando|eh|mmm|un momento|un segundo|todavía no|más tarde|primero|no enviar|no$|para$',
    order:
      'espera|pon|cancela|olvida|déjame|borra|cambia|manda|mándalo|mandes|envía|envíalo|envíes|guárdalo|enséñamelo|dilo|pregunta|comprueba|dame|recuérdamelo',
    begin: 'creo|tengo que|qué|era para|suena',
    lead: 'el|la|le|de',
  },
  pt: {
    takenBack: 'não espera|melhor não|esquece|deixa estar',
    rethink:
      'mas|ou|não a|não o|não às|melhor|talvez|na verdade|aliás|digamos|só quando|digo|quero dizer|enganei|errado|correção|perdão|desculpa|brincadeira|a brincar|hum|hmm|um momento|um segundo|ainda não|mais tarde|primeiro|não enviar|não$',
    order: 'espera|pára|põe|cancela|deixa|apaga|muda|manda|mandes|envia|envies|guarda|mostra|pergunta|verifica|dá me|lembra me',
    begin: 'acho|tenho de|o que|era para|soa',
    lead: 'o|a|de|que',
  },
  ar: {
    takenBack: 'لا انتظر|انس الأمر',
    rethink: 'لا|لكن|ولكن|بل|أو|ربما|أقصد|قصدي|آسف|عفوا|خطأ|لحظة|أمزح',
    order: 'انتظر|توقف|ألغ|احذف|غير|أرسل|أرسلها|اقرأ|اسأل',
    begin: 'أنا|أريد|هل|ما رأيك',
    lead: 'أن',
  },
};

const TAKEN_BACK = new RegExp(
  ` (?:${Object.values(LANGUAGES)
    .map(({ takenBack }) => takenBack)
    .join('|')})(?= |$)`,
);
export const isTakenBack = (words: string): boolean => TAKEN_BACK.test(words);

/** No sentence ends with these. */
const CUT_OFF =
  / (?:the|a|and|or|but|if|because|when|my|our|your|i|of|der|eine|einen|und|oder|aber|wenn|dass|weil|ich|wir|il|gli|una|e|o|ma|se|che|perché|les?|des|une|et|ou|mais|que|parce|el|los|las|y|pero|porque|os|uma|mas)$/;
export const isCutOff = (words: string): boolean => CUT_OFF.test(words);

/** Does it correct, doubt, put off or take back something? Short words may be of any language. */
export function isDoubted(words: string, language: string): boolean {
  if (!language) return Object.keys(LANGUAGES).some((known) => isDoubted(words, known));
  const { rethink, order, begin, lead } = LANGUAGES[language]!;
  const belongs = `(?<!(?:^| )(?:${lead}))`;
  const turnsBack = new RegExp(`${belongs} (?:${rethink}|${order})(?= |$)`).test(words);
  const goesOn = new RegExp(`(?<= [^ ]+ [^ ]+)${belongs} (?:${begin}) `).test(words);
  return turnsBack || goesOn || isTakenBack(words);
}

/** Did somebody who told him this, for somebody else, mean it to its end? */
export const isMeant = (words: string, language: string): boolean => !isDoubted(words, language) && !isCutOff(words);

/** Another name: "I quit not Marta". */
const OTHER_NAME = /(?<=[\p{L},] )(?:not|nicht) (?:(?:to|for|an|für) )?\p{Lu}\p{L}/u;
export const namesAnother = (said: string): boolean => OTHER_NAME.test(said);
