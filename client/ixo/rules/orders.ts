// Whether somebody's whole sentence orders just one thing. Whatever writes over words, signs, shares, sends or deletes waits for that:
// who asks, forbids, quotes, tells of a plan or takes something back has ordered nothing. What isn't known here costs a yes.
import { isCutOff, isTakenBack, wordsOf } from './taken-back.ts';

const OPENING =
  /^(?:(?:(?:(?:hey|hi|hello|hallo|ciao|hola|bonjour|olá|ok|okay) )?ixo|please|bitte|now|then|ok|okay|yes|great|perfect|good|fine|so|just|and|also|go ahead and)[, :]+){0,4}/i;
const closing = (words: string): RegExp => new RegExp(`(?:(?<![,.! ])[,.! ]+(?:${words})(?![\\p{L}\\p{N}])){0,4}(?<![,.! ])[,.! ]*$`, 'iu');
const THANKS = 'please|bitte|thanks|thank you|danke|ixo';
const CLOSING = closing(`${THANKS}|now|then|for me|jetzt`);

/** The order in a sentence, without what is only polite. Nothing, where it asks, quotes or was taken back. */
export function orderIn(said: string, end = CLOSING): string | undefined {
  const text = said.trim();
  if (!/^\p{L}/u.test(text) || /[?؟？¿]/.test(text) || /(?:[,;:…–—-]|\.\.)$/.test(text)) return undefined;
  const order = text.replace(OPENING, '').replace(end, '');
  return isTakenBack(wordsOf(order).join(' ')) ? undefined : order;
}

/** "Could you make it shorter?" is a wish. It does for what can be taken back with a press. */
export const wishIn = (said: string): string => said.trim().replace(/^(?:can|could|would|will) you (?:please )?([^?]+?)\??$/i, '$1');

/** An order to write something, with all of its words: "add that we need it now". */
export const writingIn = (said: string): string | undefined => orderIn(wishIn(said), closing(THANKS));

const ALL = '(?:(?:whole|entire) )?(?:text|words|message|mail|e-?mail|letter|draft|answer|reply)';
const IT = `(?:it|this|that|(?:the|this|my) ${ALL})`;
const PART =
  '(?:the|this|that|my|her|his) (?:(?:first|second|third|last|next|other) )?(?:paragraph|sentence|line|word|part|greeting|beginning|ending|title|heading|date|address|name|amount|price|list|rest)s?';
const IN_THIS_WAY =
  '(?:(?:a (?:bit|little|lot)|much|even|rather|far|slightly|very) )?(?:(?:more|less) [a-z]+|shorter|longer|briefer|formal|short|brief|concise|polite|professional|friendly|friendlier|simple|simpler|clear|clearer|warmer|nicer|better|stronger|softer)';
/** Alone these words praise nothing and want nothing else: "much better", "more coffee". */
const WISHED =
  '(?:(?:a (?:bit|little|lot)|much|even|slightly) )?(?:(?:more|less) (?:formal|polite|professional|concise|friendly|personal|casual|direct|detailed|precise|serious|cheerful)|shorter|longer|briefer|friendlier|simpler)';
const NOTHING = '(?!(?:no|not|nothing|never|sure|nobody)\\b)';
/** "Say it again", "write back". */
const NO_TEXT =
  '(?!(?:it|this|that|them)(?: (?:again|back|away|down|up|later|myself|yourself|all))*$|(?:again|back|what|something|more|hello)$)';
const LATER = '(?!.*\\b(?:later|tomorrow|tonight|myself)$)';
const whole = (order: string): RegExp => new RegExp(`^(?:${order})$`, 'isu');

const SIGNING = 'sign|stamp|seal|certify|finali[sz]e|finish';
const ORDERS = {
  /** What is being written. */
  change: [
    whole(`${WISHED}(?: and ${WISHED})?`),
    whole(`(?:make|write|keep) (?:${IT}|${PART}) (?:sound |look |read )?${IN_THIS_WAY}(?: and ${IN_THIS_WAY})?`),
    whole(`(?:write|put|turn|make) ${IT} (?:again )?(?:in|into|as) .+`),
    whole(`${LATER}(?:shorten|lengthen|formali[sz]e|improve|polish|correct|simplify|rewrite|reword|rephrase|translate|fix|expand)(?: .+)?`),
    whole(`(?:add|mention|say|write|put|insert|include|append)(?::| ) *${NOTHING}${NO_TEXT}.+`),
    whole(
      `(?:thank|ask|tell|invite|remind|inform|wish|congratulate) ${NOTHING}(?!me\\b|us\\b)[^ ]+ .+|(?:confirm|apologi[sz]e) ${NOTHING}.+`,
    ),
    whole(`(?:change|replace|set|turn) ${NOTHING}.+ (?:to|into|with|by) .+|(?:begin|start|end|close)(?: ${IT})? with .+`),
    whole(`(?:change|replace|remove|delete|cut|drop|leave out|take out) (?:${PART}|["“„'].+["”“']|\\d+)(?: .+)?`),
    whole('(?:the )?subject(?:: *| to ).+'),
  ],
  sign: [
    whole(`(?:${SIGNING})(?:[, ]+(?:and|${SIGNING}|it|this|the|letter|too))*`),
    whole('(?:unterschreib|signier)e?(?: (?:es|ihn|den brief))?'),
  ],
  translate: [
    whole(`translate(?: ${IT})?(?: (?:in)?to [\\p{L} ]{1,40})?`),
    whole('übersetzen?(?: (?:es|das|den text|die nachricht))?(?: (?:ins?|auf) \\p{L}{1,40})?'),
  ],
  improve: [whole(`improve(?: ${IT})?`), whole('verbesser[en](?: (?:es|das|den text|die nachricht))?')],
  /** What is written, the way that is open. */
  send: [
    whole('send(?: (?:it|this|that|(?:(?:the|this|my) )?(?:letter|message|mail)))?(?: off| out| away)?'),
    whole('(?:sende?|schicke?)(?: (?:es|das|sie|ihn|die nachricht))?(?: ab| los)?|(?:ab)?(?:senden|schicken)'),
  ],
  /** Listening and speaking. */
  stop: [
    whole('(?:stop|end|quit)(?: (?:it|this|that|listening|talking|interpreting))?|be quiet|quiet|stopp?|aufhören|hör auf(?: zuzuhören)?'),
  ],
  save: [whole('save(?: (?:it|this|that|him|her|them|(?:the|this) (?:card|contact)|(?:the )?changes))?|speichern?(?: (?:es|das))?')],
} as const satisfies Record<string, readonly RegExp[]>;

type Deed = keyof typeof ORDERS;

/** Does the whole sentence order just this? */
export function isOrderTo(deed: Deed, said: string): boolean {
  const order = orderIn(deed === 'change' ? wishIn(said) : said);
  if (!order || !ORDERS[deed].some((known) => known.test(order))) return false;
  return deed !== 'change' || !isCutOff(wordsOf(order).join(' '));
}

const REWORKINGS = [
  ['shorten', /^shorten|\b(?:shorter|short|briefer|brief|concise)\b/i],
  ['formalize', /^formali[sz]e|\b(?:formal|polite|professional)\b/i],
  ['improve', /^(?:improve|polish|correct)\b|\bbetter\b/i],
] as const;
const ABOUT_ALL = whole(
  `${WISHED}|(?:make|write|keep) ${IT} (?:sound |look |read )?${IN_THIS_WAY}|(?:shorten|formali[sz]e|improve|polish|correct)(?: (?:${IT}|the (?:wording|spelling|grammar)))?`,
);

/** "Make it shorter" wants something done to all of the text that is there; "shorten the second paragraph" does not. */
export function reworkingIn(said: string): (typeof REWORKINGS)[number][0] | undefined {
  const order = isOrderTo('change', said) ? orderIn(wishIn(said)) : undefined;
  return order && ABOUT_ALL.test(order) && !/\bless\b/i.test(order) ? REWORKINGS.find(([, known]) => known.test(order))?.[0] : undefined;
}

const NEGATED = [
  /^(?:no|nope|nah|actually no|better not|wait|hold on|hang on|never mind|not yet|not now|don t|do not|cancel|forget|scratch|undo)(?: (?:it|that|this|(?:a|one) (?:second|moment|minute)|please))*$/,
  /^(?:noch nicht|lieber nicht|doch nicht|nein|nee|nö|halt|warte|moment|abbrechen|vergiss|lass)(?: (?:es|das|mal|bitte|kurz|nicht))*$/,
  /^(?:non|attends|arrête|annule|aspetta|fermati|annulla|espera|cancela|não)$/,
  /^(?:please |bitte )?(?:don t|do not|never)(?: ever)? (?:send|mail|stop)(?: (?:it|this|that|them|the message|my message|anything|listening|yet|now|please))*$/,
  /^(?:please )?(?:(?:send|stop) nothing|stop sending)(?: yet| now| please)*$/,
  /^(?:bitte )?(?:sende?|schicke?|stoppe?|hör)(?: (?:es|das|sie|die nachricht|bitte|jetzt|noch))* nicht(?:s)?(?: ab| los| auf)?$/,
  /^(?:bitte )?(?:noch )?nicht (?:ab)?(?:senden|schicken|stoppen|aufhören)$/,
];
/** An order to leave the sending, or the listening, as it is. */
export const forbidsSending = (said: string): boolean => {
  const words = wordsOf(said).join(' ');
  const order = words.replace(/^(?:no|wait|hold on|nein|warte|halt) /, '');
  return NEGATED.some((known) => known.test(words) || known.test(order));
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
