// Whether somebody meant what they said to its end. Heard words have no commas, so a change of mind shows only by its words, and by what
// stands before them: "I quit wait" takes something back, "I can't wait" does not.

export const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu) ?? [];

const anyOf = (words: readonly string[], around: (either: string) => string): RegExp => new RegExp(around(words.join('|')));

/** After these a verb belongs to the sentence. */
const GOVERNED =
  '(?<!(?:^| )(?:i|we|he|she|they|who|to|will|ll|d|can|cannot|could|should|must|would|might|may|t|not|please|and|or|let s|long|is|are|was|were|m|re|be|have|has|had|ve) )';

/** Somebody thinks better of what they have just said. */
const RETHINKS = anyOf(
  [
    'actually|wait|hold on|hang on|stop|scratch (?:that|it)|strike that|forget (?:that|it|about it)|(?:cancel|ignore|undo|delete) (?:that|this|it)',
    '(?:don t|do not) (?:send|tell|ask|write|say|do|bother|sign|share|add|change|make)',
  ],
  (either) => `(?<=[^ ] )${GOVERNED}(?:${either})(?= |$)`,
);
const TAKEN_BACK = anyOf(
  [
    'i (?:mean|meant)(?! (?:it|that|business)(?: |$))|never ?mind|on second thoughts?|no wait|wait (?:no|not)|oh no|ah no|not after all|or (?:rather|no|not|maybe|perhaps|should i)|my mistake|(?:just|only) (?:kidding|joking|a joke)|let me (?:rephrase|say it)|that (?:was|is|s) for(?! (?:sure|the best))|i take (?:it|that) back|(?<!if )i changed my mind',
    '(?:better|(?<!d )rather|maybe|perhaps) not|no (?:not|no|say|tell|ask|i|it|make|at|on|that|rather|better)|make that|instead tell|wrong (?:person|chat)',
    'doch (?:nicht|lieber)|(?:ach|oh|ah|halt|moment|warte) (?:nein|nee)|nein (?:warte|halt|doch|stopp|moment)|ich mein(?:e|te)|vergiss (?:es|das)|lass (?:es|das)|(?:lieber|besser) nicht|(?:warte|moment) mal|quatsch|nur spaß|noch nicht jetzt',
    'en fait|je (?:veux|voulais) dire|laisse tomber|oublie (?:ça|cela)|non attends|attends non|finalement',
    'anzi|(?:voglio|volevo) dire|lascia (?:stare|perdere)|no aspetta|aspetta no|come non detto',
    'quiero decir|quise decir|mejor no|no espera|espera no|olvídalo|déjalo|en realidad',
    'quero dizer|quis dizer|melhor não|não espera|espera não|esquece|deixa (?:estar|para lá)|na verdade',
  ],
  (either) => `(?<=[^ ] )(?:${either})(?= |$)`,
);
/** "I quit, sorry, Marta", but not "I'm sorry" and "sorry about that". */
const SORRY = /(?<=[^ ] )(?<!(?: m|am|are|re|is|was|be|so|very|really|feel|say|truly|deeply) )sorry (?!about |for |to |that |i m |am |we )/;
export const isTakenBack = (words: string): boolean => RETHINKS.test(words) || TAKEN_BACK.test(words) || SORRY.test(words);

/** "The one he asked for", "I don't know where she is". */
const REFERRED = '(?<!(?:^| )(?:what|who|where|when|how|which|one|nothing|something|someone|anything|everything)(?: [^ ]+){1,4} )';
/** How a sentence ends that was cut off, taken back, or is about somebody else's words. */
const NO_END = anyOf(
  [
    `the|an?|and|or|but|if|because|when|my|our|your|i|m|not|don t|${REFERRED}(?:to|of|at|with|for|from|about|is|are|was|will|said|says|wrote|means)`,
    '(?<!(?:with|about|of|for|from|like|do|hear|said) )that|(?<!(?:said|say|says|is|a) )no|(?:says|said|stands|written|means) here',
    `not (?:now|yet|really|send)|(?:maybe|perhaps) later|${GOVERNED}(?:wait|stop|cancel|undo|delete|hold on|hang on)|one (?:moment|second|sec)|let me (?:think|see)|hm+|uhm?|umm?|erm?|oops|nah|nope`,
    '(?:is|that s) (?:not )?what [^ ]+ (?:would )?(?:say|said|want|wanted|meant)|would be (?:rude|wrong|a (?:bad|terrible) idea)',
    '(?:that s|that was) wrong|what do you think|is that (?:ok|okay|right|fine|good|correct|a good idea)|how does (?:that|it) sound|how (?:do|would) (?:you|i) say (?:that|it)(?: in [^ ]+)?',
    'der|die|das|ein|eine|einen|und|oder|aber|wenn|ob|dass|weil|mit|für|von|zu|ich|wir|mein|meine|(?:es|das|er|sie|hier|was) ist|nein|nee|nicht|warte|halt|stopp|moment|spaß|entschuldigung|egal|bedeutet|heißt|sagt|sagte|schrieb',
    'nicht (?:jetzt|senden|abschicken)|abbrechen|lösch(?:e)? (?:das|es)|was meinst du|das war falsch',
    'il|lo|la|gli|le|un|una|e|o|ma|se|che|di|con|per|perché|è|aspetta|vuol dire|significa|dice|detto|scritto',
    'les?|des?|une|et|ou|mais|si|que|avec|pour|parce|je|est|non|pas|attends|oublie|veut dire|signifie|dit|écrit',
    'el|los|las|y|pero|con|para|porque|es|espera|quiere decir|dijo|escribió',
    'os?|as|um|uma|mas|com|porque|é|não|quer dizer|disse|escreveu',
  ],
  (either) => `(?:^| )(?:${either})$`,
);

/** What is told or written at somebody's word stands whole, and they meant it to the end. */
export const isMeant = (words: string): boolean => !NO_END.test(words) && !isTakenBack(words);

/** A pause, and a no. */
const PAUSES =
  /[,.;:!–—-]\s*(?:oh|ah|no|nah|nope|hm+|nein|non|não|ach)(?![\p{L}\p{N}])(?! (?:problem|need|rush|worr|hurry|matter|doubt|one|longer))/iu;
/** "I quit no Marta", but not "I'm not German" and "there is no Internet". */
const OTHER_NAME =
  /(?<=\p{L} )(?<!(?:\b(?:is|are|am|was|were|be|have|has|had|got|speak|need|with|do|did|bin|ist|sind|war|habe|hat|haben)|['’](?:m|s|re|ve)) )(?:no|not|nein|nicht|nee|erm?|uhm?|umm?|äh|ähm|rather|better|lieber|sorry|[Ee]ntschuldigung) (?:(?:to|for|tell|ask|an|für) )?\p{Lu}\p{L}/u;

/** Said with its pauses and names, before somebody thought better of it. */
export const breaksOff = (said: string): boolean => PAUSES.test(said) || OTHER_NAME.test(said);
