// Short sentences that he understands by themselves: a yes or no to a place that he offered, and that he may rest.

const SLEEP_COMMAND_RE =
  /^(?:go to sleep|good ?night|go rest|go get some rest|you can (?:rest|sleep)(?: now)?|that'?s (?:all|it) for now|stop listening(?: now)?|sleep now|take a break)[.!]?$/i;

export const isSleepCommand = (text: string): boolean => SLEEP_COMMAND_RE.test(text.trim());

/** "Could you make it shorter?" is a wish. */
export const isQuestion = (text: string): boolean => /[?؟？]\s*$/.test(text) && !/^(?:can|could|would|will) you\b/i.test(text.trim());

const YES = 'yes|yes please|sure|ok|okay|ja|ja bitte|si|sì|oui|sí|sim|نعم|حسنا|حسنًا|是|はい'.split('|');
const GO = 'open it|go there|take me there|افتحه|افتحها'.split('|');
const NO = 'no|no thanks|not now|cancel|nein|non|no grazie|nein danke|لا|ليس الآن|ليس الان|إلغاء|الغاء'.split('|');

/** The answer to an offer, when the message is nothing else. "Open it" means a place, and no message that waits to be sent. */
export function answerToOffer(message: string, isPlace = true): 'yes' | 'no' | undefined {
  const text = message
    .toLowerCase()
    .replaceAll(', ', ' ')
    .replace(/(?<![.!?])[.!?]+$/, '')
    .trim()
    .replace(/؟$/, '');
  return YES.includes(text) || (isPlace && GO.includes(text)) ? 'yes' : NO.includes(text) ? 'no' : undefined;
}

const YES_SEND_IT =
  /^(?:(?:yes|sure|ok|okay)(?: please)? (?:send|do) (?:it|that)(?: now| please)*|ja(?: bitte)? schicke? es(?: jetzt| bitte| ab)*)[.!]?$/i;
/** A yes to "Shall I send it?" that names it. Alone "send it" is none: it may be all that he heard of "don't send it". */
export const isYesSendIt = (message: string): boolean => YES_SEND_IT.test(message.replace(/[,.!](?= )/g, ''));
