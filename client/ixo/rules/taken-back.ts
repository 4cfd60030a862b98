// Whether somebody meant what they said to its end. Heard words have no commas, so a change of mind shows only by its words, and by what
// stands before them: "I quit wait" takes something back, "I can't wait" does not.

const WORD = /[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu;
export const wordsOf = (text: string): string[] => text.toLowerCase().match(WORD) ?? [];

const anyOf = (words: readonly string[], around: (either: string) => string): RegExp => new RegExp(around(words.join('|')));

/** After these a verb belongs to the sentence. */
const GOVERNING =
  'i|we|he|she|they|who|to|will|ll|d|can|cannot|could|should|must|would|might|may|t|not|please|let s|long|is|are|was|were|m|re|be|have|has|had|ve|always|usually|d better';
/** "Add: wait for me" is a text from its second word on. */
const BEGUN = '(?<!^(?:add|write|say|mention|insert|include) )';
const GOVERNED = `${BEGUN}(?<!(?:^| )(?:${GOVERNING}|and|or) )`;
/** "To sign it and show me first" is somebody else's errand, "we accept and show me first" the assistant's. */
const HIS_ERRAND = `${BEGUN}(?<!(?:^| )(?:${GOVERNING}) )(?<!(?:^| )(?:to|should|must|can|could|will|ll) (?:[^ ]+ ){1,12}(?:and|or) )`;

/** "Monday no Tuesday", "five thousand no six". */
const COUNTED =
  '\\d+|(?:mon|tues|wednes|thurs|fri|satur|sun)day|today|tomorrow|noon|midnight|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|(?:thir|four|fif|six|seven|eigh|nine)teen|(?:twen|thir|for|fif|six|seven|eigh|nine)ty|hundred|thousand|million';
/** Somebody thinks better of what they have just said. */
const RETHINKS = anyOf(
  [
    'actually|wait|hold on|hang on|stop|scratch (?:that|it)|strike that|forget (?:that|it|about it)|(?:cancel|ignore|undo|delete) (?:that|this|it|the message)|(?:change|correct) (?:that|it) to',
    '(?:don t|do not) (?:send|tell|ask|write|say|do|bother|sign|share|add|change|make)',
  ],
  (either) => `(?<=[^ ] )${GOVERNED}(?:${either})(?= |$)`,
);
const TAKEN_BACK = anyOf(
  [
    'i (?:mean|meant)(?! (?:it|that|business)(?: |$))|never ?mind|on second thoughts?|no wait|wait (?:no|not)|oh no|ah no|not after all|(?<!yes )or (?:rather|no|not|maybe|perhaps|should i)|my mistake|(?:just|only) (?:kidding|joking|a joke)|let me (?:rephrase|say it)|that (?:was|is|s) for(?! (?:sure|the best))|i take (?:it|that) back|(?<!if )i changed my mind|(?:can|could|may) i (?:see|read|hear|check) (?:it|that)$|please (?:don t|do not) send (?:it|that|this)',
    `(?<=(?:^| )(?:${COUNTED})(?: [^ ]+)? )no (?!one(?: |$))(?:${COUNTED})(?= |$)`,
    '(?:(?<!d )(?:better|rather)|maybe|perhaps) not|(?<!(?:^| )(?:an?|the|this|that|one|no|my|your|his|her|our) )correction|no (?:not|no|please|say|tell|ask|i|it|make|at|on|that|rather|better)|make that|instead tell|wrong (?:person|chat)',
    'doch (?:nicht|lieber)|(?:ach|oh|ah|halt|moment|warte) (?:nein|nee)|nein (?:warte|halt|doch|stopp|moment)|ich mein(?:e|te)|vergiss (?:es|das)|lass (?:es|das)|(?:lieber|besser) nicht|(?:warte|moment) mal|quatsch|nur spaß|noch nicht jetzt',
    'en fait|je (?:veux|voulais) dire|laisse tomber|oublie (?:ça|cela)|non attends|attends non|finalement',
    'anzi|(?:voglio|volevo) dire|lascia (?:stare|perdere)|no aspetta|aspetta no|come non detto',
    'quiero decir|quise decir|mejor no|no espera|espera no|olvídalo|déjalo|en realidad',
    'quero dizer|quis dizer|melhor não|não espera|espera não|esquece|deixa (?:estar|para lá)|na verdade',
  ],
  (either) => `(?<=[^ ] )(?:${either})(?= |$)`,
);

const LOOK = '(?:see|read|hear|(?:double )?check|review|approve|confirm|look(?: at)?|have a look(?: at)?)';
const WHAT = '(?:it|this|that|the (?:text|message|words|draft))';
const IN_GOOD_TIME = '(?:first|before(?:hand)?)';
const AT_ANOTHER_TIME =
  '(?:later|tomorrow|tonight|next|on|at|in|after|when|once|as soon as|by|this (?:afternoon|evening)|only|not|(?:mon|tues|wednes|thurs|fri|satur|sun)day)';
/** It is to wait, until they have seen it or for another time. */
const PUT_OFF = anyOf(
  [
    `${HIS_ERRAND}(?:(?:show|read|repeat)(?: ${WHAT})?(?: back)?(?: to)? me(?: ${WHAT})? ${IN_GOOD_TIME}|(?:ask|check with|confirm with) me (?:again )?${IN_GOOD_TIME}|run ${WHAT} (?:by|past) me|schedule ${WHAT} for)`,
    `${HIS_ERRAND}(?:(?:read|repeat) ${WHAT} back|show me (?:${WHAT}|what you (?:write|wrote|send)|how it)|(?:save|keep|put) ${WHAT} (?:as|in|into) (?:a |my |the )?drafts?)`,
    `${HIS_ERRAND}let me (?:${LOOK}|think)(?: [^ ]+){0,3} ${IN_GOOD_TIME}`,
    `(?:i (?:want|need|have|would like|d like) to|(?:can|could|may) i) ${LOOK} ${WHAT} ${IN_GOOD_TIME}|first i (?:want|need|have|d like) to ${LOOK} ${WHAT}`,
    `(?:if|once|after|before|until|till|when|unless|as soon as) i (?:say (?:so|go|yes)|tell you)|(?:only|not) (?:once|after|before|until|till|when) i (?:ve|have) (?:read|seen|heard|checked) ${WHAT}`,
    `${HIS_ERRAND}(?:first|before you send(?: ${WHAT})?) (?:(?:show|ask|let) me|read ${WHAT})`,
    `${GOVERNED}(?:send ${WHAT} ${AT_ANOTHER_TIME}|hold ${WHAT} (?:until|till|for now)|(?:do it|do that|remind me) (?:later|tomorrow|tonight))`,
    '(?<!(?:^| )ich )(?:(?:zeige?|frage?)(?: (?:es|sie|das))? mi(?:r|ch)(?: (?:es|das))? (?:erst|zuerst|vorher|bevor)|lies (?:es|sie|das) mir)|lass mich (?:(?:es|das|sie) )?(?:erst|zuerst|vorher)',
    '(?<!(?:^| )(?:ich|und) )(?:schicke?|sende?) (?:es|das|sie) (?:erst|morgen|später|nachher|heute abend)|aber erst (?:morgen|später) (?:ab)?(?:schicken|senden)',
    '(?:montre|demande|lis)(?: le| la)? moi (?:d abord|avant)|laisse moi (?:(?:le|la) )?(?:lire|voir|vérifier)|envoie (?:le|la) (?:demain|plus tard)',
    'fammel[oa] (?:vedere|leggere)|fammi (?:prima )?(?:vedere|leggere)|(?:chiedimi|mostramel[oa]) prima|(?:manda|invia)l[oa] (?:domani|dopo|più tardi)',
    '(?:enséñamelo|muéstramelo|léemelo|pregúntame) (?:primero|antes)|déjame (?:leer|ver|revisar)(?:lo)?|(?:envía|manda|mánda)(?:se)?lo (?:mañana|luego|más tarde)',
    '(?:mostra|mostre|pergunta|pergunte) me (?:primeiro|antes)|deixa me (?:ler|ver)|(?:envia|envie|manda|mande)(?: [oa])? (?:amanhã|depois|mais tarde)',
  ],
  (either) => `(?<=[^ ] )(?:${either})(?= |$)`,
);

/** So much may follow: "show me first, please". */
const MOST_AFTER = 4;
/** What is to be told, without the wish to see it first or to send it later that was said behind it. */
export function withoutPuttingOff(text: string): string {
  const words = wordsOf(text).join(' ');
  const found = PUT_OFF.exec(words);
  const countIn = (part: string): number => part.split(' ').filter(Boolean).length;
  if (!found || countIn(words.slice(found.index + found[0].length)) > MOST_AFTER) return text;
  const from = [...text.matchAll(WORD)][countIn(words.slice(0, found.index))]!.index;
  return text.slice(0, from).replace(/[\s,;–—-]+(?:(?:but|and|then)[\s,]+)?$/i, '');
}

/** "I quit, sorry, Marta", but not "I'm sorry" and "sorry about that". */
const SORRY =
  /(?<=[^ ] )(?<!(?:^| )(?:m|am|are|re|is|was|be|so|very|really|feel|say|truly|deeply) )sorry (?!about |for |to |that |i m |am |we )/;
export const isTakenBack = (words: string): boolean => [RETHINKS, TAKEN_BACK, PUT_OFF, SORRY].some((known) => known.test(words));

/** "The one he asked for", "I don't know where she is". */
const REFERRED = '(?<!(?:^| )(?:what|who|where|when|how|which|one|nothing|something|someone|anything|everything)(?: [^ ]+){1,4} )';
/** How a sentence ends that was cut off, taken back, or is about somebody else's words. */
const NO_END = anyOf(
  [
    `the|an?|and|or|but|if|because|when|my|our|your|i|m|(?<!(?:^| )(?:afraid|hope|why|d rather|d better) )not|don t|${REFERRED}(?:to|of|at|with|for|from|about|is|are|was|will|said|says|wrote|means)`,
    '(?<!(?:^| )(?:with|about|of|for|from|like|love|do|hear|said) )that|(?<!(?:^| )(?:said|say|says|is|s|an?|clear|firm|or|vote|voted|means) )no|(?:says|said|stands|written|means) here',
    `not (?:now|yet|really|send)|(?:maybe|perhaps) later|${GOVERNED}(?:wait|stop|cancel|undo|delete|hold on|hang on|(?:leave|drop|hold) it|(?:read|say|repeat) (?:that|it) again|show (?:me|it to me)|let me (?:think|(?:see|read|hear|(?:double )?check)(?: it| that)?)|hold off(?: (?:on|with) (?:sending|it|that|this))?|(?:just|only) (?:prepare|write|draft) (?:it|this|that)|(?:prepare|write|draft) (?:it|this|that) only|check with me|send (?:it|this|that|the message)(?: (?:now|off|away|right))*)|one (?:moment|second|sec)|hm+|uhm?|umm?|erm?|oops|nah|nope`,
    '(?<!(?:^| )(?:this|that|it) )(?:is|that s) (?:not )?what [^ ]+ (?:would )?(?:say|said|want|wanted|meant)|would be (?:rude|wrong|a (?:bad|terrible) idea)',
    '(?:that s|that was) wrong|what do you think|is that (?:ok|okay|right|fine|good|correct|a good idea)|(?:how|what) does (?:that|it) (?:sound|look)(?: like)?|does (?:that|it) (?:sound|look) (?:ok|okay|right|fine|good)|what did i (?:just )?say|how (?:do|would) (?:you|i) say (?:that|it)(?: in [^ ]+)?',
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
