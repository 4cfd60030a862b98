// What the assistant may do to a letter at somebody's words, and how he asks where they haven't ordered it.
import { isOrderTo, isPlainYes, orderIn } from '#ixo/rules/orders.ts';
import { isOnlyNamed } from '#ixo/rules/relay.ts';
import type { LetterAction } from './action-texts.ts';

/** The person's own last words, and his question before them. */
export interface OwnWords {
  said: string;
  question: string;
}

const IT = 'it|this|the letter|this letter|too|also|as well|next';
const SIGNERS = [
  new RegExp(
    `^(?:ask|have|get|let) (?!me |us |everybody |nobody )([^,.!?]{1,80}?) (?:to )?(?:also )?(?:counter)?sign(?: (?:${IT}))*$`,
    'i',
  ),
  /^(?:(?:get|collect|request|ask for) )?(?:a |the )?(?:countersignature|second signature) (?:from|by|of) ([^,.!?]{1,80})$/i,
];
/** "Ask Jonas whether to sign it", "Jonas or Marta". */
const NOT_ONE_NAME =
  /(?<!\p{L})(?:whether|if|when|why|how|what|who|not|no|or|and|i|you|he|she|him|her|them|they|we|some(?:one|body)|any(?:one|body)|first|about)(?!\p{L})/iu;
export const isOneName = (name: string): boolean => !NOT_ONE_NAME.test(name);

/** Whom a sentence orders to be asked for the second signature: "Marta must sign the lease" orders nothing. */
export function signerIn(said: string): string | undefined {
  const order = orderIn(said);
  const name = order && SIGNERS.map((known) => known.exec(order)?.[1]).find(Boolean);
  return name && isOneName(name) ? name : undefined;
}

const BY = '(?:(?:it )?(?:by|via|with|through|over|on|as|per|to) )?(?:an? )?(?:e-?mail|signal|whats ?app)';
const SENDING = [
  new RegExp(`^(?:(?:send|share)(?: (?:it|this|the letter|this letter))?(?: off| out)? )?${BY}$`, 'i'),
  /^e?-?mail(?: (?:it|this|the letter|this letter))?$/i,
];
/** It goes out by one of three ways, each of which shows it once more. */
export function isSendingOrdered(said: string): boolean {
  const order = orderIn(said);
  return isOrderTo('send', said) || (!!order && SENDING.some((known) => known.test(order)));
}

/** What a letter is to do follows its recipient: "to Marta thanking her", "to Marta to ask her". */
const ERRAND = '(?:thank|ask|say|tell|invit|inform|remind|confirm|congratulat|apologi[sz]|offer|wish|explain|announc|request)';
const NAME = `(\\p{L}[\\p{L}'’ .-]{0,80}?)(?= instead| ${ERRAND}ing\\b| (?:to|and) ${ERRAND}e?\\b| (?:that|about|because|with|for|in which)\\b|[,.!]|$)`;
const TO_SOMEBODY = [
  new RegExp(
    `^(?:(?:i (?:need|want|would like) )?(?:(?:to )?(?:write|address|make)(?: me| it)? (?:an? (?:\\w+ )?(?:letter|note|card) )?|(?:an?|the|this) (?:\\w+ )?(?:letter|note|card) )|it(?:['’]s| is) |this is )?(?:to|for) (?!(?:be|do|me|us|you|now)\\b)${NAME}`,
    'iu',
  ),
  new RegExp(`^(?:find|search(?: for)?|use|take|(?:change|set) the recipient to) ${NAME}`, 'iu'),
];
/** Whom a sentence makes the letter's recipient: "I'll give it to Marta" makes her none. */
export const recipientIn = (said: string): string | undefined => {
  const order = orderIn(said);
  return order && TO_SOMEBODY.map((known) => known.exec(order)?.[1]).find(Boolean);
};

const WAYS: Record<string, string> = { email: 'email', signal: 'Signal', whatsapp: 'WhatsApp' };

/** Asks for a yes to just this. Whoever said "tomorrow" hears that it would be now. */
export function questionFor(action: LetterAction): string {
  switch (action.tool) {
    case 'finalize':
      return 'Shall I sign, stamp and certify the letter now?';
    case 'distribute':
      return `Shall I prepare the letter for ${WAYS[action.channel ?? ''] ?? 'sending'} now?`;
    case 'request_countersignature':
      return `Shall I ask ${action.recipientName}${action.recipientAddress ? ` (${action.recipientAddress})` : ''} to countersign the letter now?`;
    case 'select_recipient':
      return 'Whom is the letter for now? Say it as “to Marta Keller”, and I put the new address on it.';
    case 'draft_content':
      return `Shall I change the letter as you said: “${action.instructions}”?`;
    default:
      return '';
  }
}

/** What such a question asked about. */
export function actionAsked(question: string): LetterAction | undefined {
  const instructions = /^Shall I change the letter as you said: “(.+)”\?$/s.exec(question)?.[1];
  if (instructions) return { tool: 'draft_content', instructions };
  const [, recipientName, recipientAddress] =
    /^Shall I ask (.+?)(?: \(([^()\s]+@[^()\s]+)\))? to countersign the letter now\?$/.exec(question) ?? [];
  if (recipientName) return { tool: 'request_countersignature', recipientName, ...(recipientAddress && { recipientAddress }) };
  const others: LetterAction[] = [{ tool: 'finalize' }, ...Object.keys(WAYS).map((channel) => ({ tool: 'distribute', channel }) as const)];
  return others.find((action) => questionFor(action) === question);
}

const ASKS_WHETHER_IT_IS_READY = /Happy with it|happy again|happy with it, then/;
export const WHO_SIGNS = 'Who should countersign the letter?';
/** His questions about a name, with that of several people. */
export const ASKS_WHO_SIGNS =
  /^(?:Who should countersign|I couldn't find "[^"]*" among your team|More than one person on your team is named "([^"]*)")/;

const ASKS_WHICH_ONE = /Which one would you like to use\?$/;

const sameName = (one = '', other = ''): boolean => one.toLowerCase() === other.toLowerCase();

/** May he do this at these words? On an empty page whatever somebody answers is what the letter should say. */
export function isLetterActionOrdered(action: LetterAction, { said, question }: OwnWords, isWritten: boolean): boolean {
  const agreed = isPlainYes(said);
  if (agreed && question === questionFor(action)) return true;
  switch (action.tool) {
    case 'finalize':
      return isOrderTo('sign', said) || (agreed && ASKS_WHETHER_IT_IS_READY.test(question));
    case 'distribute':
      return isSendingOrdered(said);
    case 'request_countersignature': {
      const { recipientName = '', recipientAddress } = action;
      const named = { recipientName, recipientAddress, message: '' };
      return sameName(signerIn(said), recipientName) || (ASKS_WHO_SIGNS.test(question) && isOnlyNamed(named, said));
    }
    case 'select_recipient':
      return !isWritten || !!recipientIn(said) || ASKS_WHICH_ONE.test(question);
    case 'draft_content':
      return !isWritten || isOrderTo('change', said);
    default:
      return true;
  }
}

const ONLY = 'Change only this in the letter, and nothing else: ';
/** An order about the letter that is there, for the drafting service. */
export const changeOnly = (instructions: string): string => ONLY + instructions;
export const changeWanted = (prompt: string): string | undefined => (prompt.startsWith(ONLY) ? prompt.slice(ONLY.length) : undefined);

/** "Write a letter to …" begins anew. */
export const wantsNewLetter = (instructions: string): boolean =>
  /^(?:please )?(?:re)?(?:write|draft)(?: me)? (?:an?|the) (?:\w{1,40} ){0,2}(?:letter|note|text)\b/i.test(instructions);
