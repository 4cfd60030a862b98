// What the assistant may do to a letter at somebody's words, and how he asks where they haven't ordered it.
import { isOrderTo, isPlainYes, orderIn, wishIn } from '#ixo/rules/orders.ts';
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
/** Whom a sentence orders to be asked for the second signature: "Marta must sign the lease" orders nothing. */
export function signerIn(said: string): string | undefined {
  const order = orderIn(said);
  return order && SIGNERS.map((known) => known.exec(order)?.[1]).find(Boolean);
}

const WAYS: Record<string, string> = { email: 'email', signal: 'Signal', whatsapp: 'WhatsApp' };

/** Asks for a yes to just this. */
export function questionFor(action: LetterAction): string {
  switch (action.tool) {
    case 'finalize':
      return 'Shall I sign, stamp and certify the letter?';
    case 'distribute':
      return `Shall I prepare the letter for ${WAYS[action.channel ?? ''] ?? 'sending'}?`;
    case 'request_countersignature':
      return `Shall I ask ${action.recipientName}${action.recipientAddress ? ` (${action.recipientAddress})` : ''} to countersign the letter?`;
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
    /^Shall I ask (.+?)(?: \(([^()\s]+@[^()\s]+)\))? to countersign the letter\?$/.exec(question) ?? [];
  if (recipientName) return { tool: 'request_countersignature', recipientName, ...(recipientAddress && { recipientAddress }) };
  const others: LetterAction[] = [{ tool: 'finalize' }, ...Object.keys(WAYS).map((channel) => ({ tool: 'distribute', channel }) as const)];
  return others.find((action) => questionFor(action) === question);
}

const ASKS_WHETHER_IT_IS_READY = /Happy with it|happy again|happy with it, then/;
const ASKS_WHO_SIGNS = /^(?:I couldn't find "[^"]*" among your team|More than one person on your team is named)/;

const sameName = (one = '', other = ''): boolean => one.toLowerCase() === other.toLowerCase();

/** May he do this at these words? On an empty page whatever somebody answers is what the letter should say. */
export function isLetterActionOrdered(action: LetterAction, { said, question }: OwnWords, isWritten: boolean): boolean {
  const agreed = isPlainYes(said);
  if (agreed && question === questionFor(action)) return true;
  switch (action.tool) {
    case 'finalize':
      return isOrderTo('sign', said) || (agreed && ASKS_WHETHER_IT_IS_READY.test(question));
    case 'distribute':
      return isOrderTo('send', said);
    case 'request_countersignature': {
      const { recipientName = '', recipientAddress } = action;
      const named = { recipientName, recipientAddress, message: '' };
      return sameName(signerIn(said), recipientName) || (ASKS_WHO_SIGNS.test(question) && isOnlyNamed(named, said));
    }
    case 'draft_content':
      return !isWritten || isOrderTo('change', said);
    default:
      return true;
  }
}

const REWORKINGS = [
  ['shorten', /\b(?:shorten|shorter|short|briefer|brief|(?:more )?concise)\b/i],
  ['formalize', /\b(?:formali[sz]e|formal|(?:more )?(?:polite|professional))\b/i],
  ['improve', /^(?:improve|polish|correct)\b|\bbetter\b/i],
] as const;
const ABOUT_THE_LETTER =
  /^(?:(?:make|write|keep) (?:it|this|the (?:letter|text)) |(?:shorten|formali[sz]e|improve|polish|correct)\b|(?:a (?:bit|little) |much )?(?:more |less )?\w+$)/i;

/** "Make it shorter" wants something done to all of the letter that is there. */
export function reworkingIn(said: string): 'shorten' | 'formalize' | 'improve' | undefined {
  const order = isOrderTo('change', said) ? orderIn(wishIn(said)) : undefined;
  return order && ABOUT_THE_LETTER.test(order) ? REWORKINGS.find(([, known]) => known.test(order))?.[0] : undefined;
}

const ONLY = 'Change only this in the letter, and nothing else: ';
/** An order about the letter that is there, for the drafting service. */
export const changeOnly = (instructions: string): string => ONLY + instructions;
export const changeWanted = (prompt: string): string | undefined => (prompt.startsWith(ONLY) ? prompt.slice(ONLY.length) : undefined);

/** "Write a letter to …" begins anew. */
export const wantsNewLetter = (instructions: string): boolean =>
  /^(?:please )?(?:re)?(?:write|draft)(?: me)? (?:an?|the) (?:\w{1,40} ){0,2}(?:letter|note|text)\b/i.test(instructions);
