// Whether somebody's whole sentence orders just one thing. Whatever writes over words, signs, shares, sends or deletes waits for that:
// who asks, forbids, quotes, tells of a plan or takes something back has ordered nothing. What isn't known here costs a yes.

export const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}\p{M}]+|\p{Extended_Pictographic}/gu) ?? [];

/** Somebody thinks better of what they have just said. Heard words have no commas. */
const TAKEN_BACK = new RegExp(
  `(?:^| )(?:${[
    'actually|i (?:mean|meant)|never ?mind|scratch (?:that|it)|forget (?:that|it|about it)|on second thoughts?|hold on|no wait|wait (?:no|not|don t|do not|i|a)|oh no|ah no|(?:don t|do not) (?:send|tell|ask|write|say|do|bother|sign|share|add|change|make)|(?:cancel|ignore|stop) (?:that|this|it)|(?:better|rather|maybe|perhaps) not|not after all|or (?:rather|no|not|maybe|perhaps)|my mistake|(?:just|only) (?:kidding|joking)|a joke|let me think|that (?:was|is|s) for|no (?:not|no|say|tell|ask|i|it|make|at|on|that|rather|better)|i take (?:it|that) back|i changed my mind',
    'doch (?:nicht|lieber)|(?:ach|oh|ah|halt|moment|warte) nein|nein (?:warte|halt|doch|stopp|moment)|ich mein(?:e|te)|vergiss (?:es|das)|lass (?:es|das)|(?:lieber|besser) nicht|moment mal|quatsch',
    'en fait|je (?:veux|voulais) dire|laisse tomber|oublie (?:ça|cela)|non attends|attends non|finalement',
    'anzi|(?:voglio|volevo) dire|lascia (?:stare|perdere)|no aspetta|aspetta no|come non detto',
    'quiero decir|quise decir|mejor no|no espera|espera no|olvídalo|déjalo|en realidad',
    'quero dizer|quis dizer|melhor não|não espera|espera não|esquece|deixa (?:estar|para lá)|na verdade',
  ].join('|')})(?= |$)`,
);
/** "I quit, oh wait, …", but not "wait at the door" and "I can't wait to see you". */
const WAIT = /(?<=[^ ] )(?<!(?: |^)(?:to|will|ll|can|t|must|should|could|would|please|we|you|i|they|he|she|and|not|long) )wait(?= |$)/;
/** A pause, and a no. */
const BREAKS_OFF =
  /[,.;:!–—-]\s*(?:oh|ah|no|nah|nope|hm+|nein|non|não|ach)(?![\p{L}\p{N}])(?! (?:problem|need|rush|worr|hurry|matter|doubt|one|longer))/iu;
/** "I quit, sorry, Marta", but not "I'm sorry" and "sorry about that". */
const SORRY =
  /(?<=[^ ] )(?<!(?: m|am|are|re|is|was|be|so|very|really|feel|say|truly|deeply) )sorry (?!about |for |to |that |i m |i am |we )/;

/** How a sentence ends that was cut off, taken back, or is about somebody else's words. */
const NO_END = new RegExp(
  `(?:^| )(?:${[
    'the|an?|and|or|but|if|that|to|of|at|with|for|from|about|because|when|my|our|your|i|m|is|are|was|will|no|not|don t|yet|wait|stop|means?|said|says?|wrote|here',
    'der|die|das|ein|eine|einen|und|oder|aber|wenn|ob|dass|weil|mit|für|von|zu|ich|wir|mein|meine|ist|nein|nicht|warte|halt|stopp|egal|bedeutet|heißt|sagt|sagte|schrieb',
    'il|lo|la|gli|le|un|una|e|o|ma|se|che|di|con|per|perché|è|aspetta|vuol dire|significa|dice|detto|scritto',
    'les?|des?|une|et|ou|mais|si|que|avec|pour|parce|je|est|non|pas|attends|oublie|veut dire|signifie|dit|écrit',
    'el|los|las|y|pero|con|para|porque|es|espera|quiere decir|dijo|escribió',
    'os?|as|um|uma|mas|com|porque|é|não|quer dizer|disse|escreveu',
  ].join('|')})$`,
);

const isTakenBack = (words: string): boolean => TAKEN_BACK.test(words) || SORRY.test(words) || WAIT.test(words);

/** Said with its pauses, before somebody thought better of it. */
export const breaksOff = (said: string): boolean => BREAKS_OFF.test(said);

/** What is told or written at somebody's word stands whole, and they meant it to the end. */
export const isMeant = (words: string): boolean => !NO_END.test(words) && !isTakenBack(words);

const OPENING =
  /^(?:(?:(?:(?:hey|hi|hello|hallo|ciao|hola|bonjour|olá|ok|okay) )?ixo|please|bitte|now|then|ok|okay|yes|so|just|and|also|go ahead and)[, :]+){0,4}/i;
const CLOSING =
  /(?:(?<![,.! ])[,.! ]+(?:please|bitte|now|then|for me|thanks|thank you|danke|ixo|jetzt)(?![\p{L}\p{N}])){0,4}(?<![,.! ])[,.! ]*$/iu;

/** The order in a sentence, without what is only polite. Nothing, where it asks, quotes or was taken back. */
export function orderIn(said: string): string | undefined {
  const text = said.trim();
  if (!/^\p{L}/u.test(text) || /[?؟？¿]/.test(text) || /(?:[,;:…–—-]|\.\.)$/.test(text)) return undefined;
  const order = text.replace(OPENING, '').replace(CLOSING, '');
  // "Stop it" takes nothing back.
  return breaksOff(order) || isTakenBack(wordsOf(order).slice(1).join(' ')) ? undefined : order;
}

/** "Could you make it shorter?" is a wish. It does for what can be taken back with a press. */
export const wishIn = (said: string): string => said.trim().replace(/^(?:can|could|would|will) you (?:please )?([^?]+)\?$/i, '$1');

const IT = '(?:it|this|that|(?:the|this|my) (?:text|words|message|mail|e-?mail|letter|draft|answer|reply|paragraph|sentence|subject))';
const IN_THIS_WAY =
  '(?:(?:a (?:bit|little|lot)|much|even|rather|far|slightly) )?(?:(?:more|less|very) [a-z]+|shorter|longer|briefer|formal|short|brief|concise|polite|professional|friendlier|simpler|clearer|warmer|nicer|better|stronger|softer)';
const NOTHING = '(?!(?:no|not|nothing|never|sure)\\b)';
const whole = (order: string): RegExp => new RegExp(`^(?:${order})$`, 'isu');

const SIGNING = 'sign|stamp|seal|certify|finali[sz]e|finish';
const SENDING = 'send|e-?mail|mail';
const BY = '(?:(?:it )?(?:by|via|with|through|over|on|as|per|to) )?(?:an? )?';
const ORDERS = {
  /** What is being written. */
  change: [
    whole(`${IN_THIS_WAY}(?: and ${IN_THIS_WAY})?`),
    whole(`(?:make|write) ${IT} ${NOTHING}.+|keep ${IT} ${IN_THIS_WAY}`),
    whole(`(?:shorten|lengthen|formali[sz]e|improve|polish|correct|simplify|rewrite|reword|rephrase|translate|fix|expand)(?: .+)?`),
    whole(
      `(?:add|mention|say|write|put|insert|include|append|change|replace|remove|delete|cut|leave out|take out|begin|start|end|turn|set|thank|ask|tell|invite|confirm|remind|apologi[sz]e|inform)(?::| ) *${NOTHING}.+`,
    ),
    whole('(?:the )?subject(?:: *| to ).+'),
  ],
  sign: [
    whole(`(?:${SIGNING})(?:[, ]+(?:and|${SIGNING}|it|this|the|letter|too))*`),
    whole('(?:unterschreib|signier)e?(?: (?:es|ihn|den brief))?'),
  ],
  /** The letter, by mail or another way. */
  send: [
    whole(
      `(?:${SENDING})(?: (?:it|this|that|the letter|this letter|the message|the mail))?(?: off| out| away)?(?: ${BY}(?:e-?mail|signal|whats ?app))?`,
    ),
    whole(`${BY}(?:e-?mail|signal|whats ?app)`),
    whole('(?:sende?|schicke?)(?: (?:es|das|sie|ihn|die nachricht))?(?: ab| los)?|(?:ab)?(?:senden|schicken)'),
  ],
  /** Listening and speaking. */
  stop: [whole('(?:stop|end|quit)(?: (?:it|this|that|listening|talking|interpreting))?|be quiet|quiet|stopp?|hör auf(?: zuzuhören)?')],
  save: [whole('save(?: (?:it|this|that|him|her|them|(?:the|this) (?:card|contact)|(?:the )?changes))?|speichern?(?: (?:es|das))?')],
} as const satisfies Record<string, readonly RegExp[]>;

type Deed = keyof typeof ORDERS;

/** Does the whole sentence order just this? */
export function isOrderTo(deed: Deed, said: string): boolean {
  const order = orderIn(deed === 'change' ? wishIn(said) : said);
  if (!order || !ORDERS[deed].some((known) => known.test(order))) return false;
  return deed !== 'change' || isMeant(wordsOf(order).join(' '));
}

const NEGATED = [
  /^(?:please |bitte )?(?:don t|do not|never)(?: ever)? (?:send|mail|stop)(?: (?:it|this|that|them|the message|my message|anything|listening|yet|now|please))*$/,
  /^(?:please )?(?:(?:send|stop) nothing|stop sending)(?: yet| now| please)*$/,
  /^(?:bitte )?(?:sende?|schicke?|stoppe?|hör)(?: (?:es|das|sie|die nachricht|bitte|jetzt|noch))* nicht(?:s)?(?: ab| los| auf)?$/,
  /^(?:bitte )?(?:noch )?nicht (?:ab)?(?:senden|schicken|stoppen|aufhören)$/,
];
/** An order to leave the sending, or the listening, as it is. */
export const forbidsSending = (said: string): boolean => {
  const words = wordsOf(said).join(' ');
  return NEGATED.some((known) => known.test(words));
};

const AGREED = whole(
  [
    '(?:(?:yes|yep|yeah|yup|ok|okay|sure|fine|good|great|perfect|excellent|lovely|agreed|exactly|absolutely|of course|do it|do that|go ahead|i agree)(?:[,.! ]+|$))+',
    "(?:(?:yes|ok|okay|great|perfect)[,.! ]+)?(?:i['’]?m |i am |all )?(?:very |quite |really )?(?:happy|good|fine)(?: (?:with|about) (?:it|this|that|the letter))?(?: now| again)*",
    "(?:(?:yes|ok|okay|great|perfect)[,.! ]+)?(?:(?:it|this|that|all|everything) )?(?:looks?|is|['’]s|(?:that|it)['’]s) (?:very )?(?:good|great|fine|perfect|right|ok|okay)(?: to me)?",
    "(?:that|it)['’]s (?:very )?(?:good|great|fine|perfect|right|ok|okay)(?: to me)?",
    'ja(?: bitte| gern[e]?)?|jawohl|gern[e]?|passt|einverstanden|sì|si|sí|oui|sim|نعم|حسنا|حسنًا',
  ].join('|'),
);
/** A yes and nothing else: "yes, but the date is wrong" is none. */
export function isPlainYes(said: string): boolean {
  const text = said.trim();
  return !/[?؟？]/.test(text) && AGREED.test(text.replace(CLOSING, ''));
}
