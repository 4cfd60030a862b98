// Help with a letter, by plain rules: whom it goes to, what it says, its signature and its way out. He acts on the person's own words alone.

import { isOrderTo, isPlainYes, wishIn } from '#ixo/rules/orders.ts';
import type { IxoCommandReply, IxoTurn } from '#ixo/rules/records.ts';
import type { LetterAction } from '#letter/rules/action-texts.ts';
import {
  ASKS_WHO_SIGNS,
  actionAsked,
  isLetterActionOrdered,
  isOneName,
  isSendingOrdered,
  type OwnWords,
  questionFor,
  recipientIn,
  signerIn,
  WHO_SIGNS,
} from '#letter/rules/letter-orders.ts';
import { guideAnswer } from './guide.ts';
import { listedContacts, meantAmong } from './listed.ts';

const HELP =
  'Tell me who the letter is for, such as “a letter to Marta Keller”, and then what it should say. I also sign, certify and send it.';
const ASKS_SIGNER = 'I ask for the second signature.';
const FOUND = 'Here\'s what I found for "';

/** What the page reports after an action: he says it in the same words. */
const REPORT =
  /^(?:I couldn't |Done - |The draft is on the page|There's nothing written|I don't have a signature|Signature's on\.|Stamped, signed|I stamped and signed|This letter hasn't been|I've prepared the certified PDF|More than one person on your team|[^"]+ is selected, but their address)/;

const does = (reply: string, letterAction: LetterAction): IxoCommandReply => ({ reply, letterAction });

interface Listed {
  id: string;
  /** With the organisation, which tells two of one name apart. */
  label: string;
}
const listed = (words: string): Listed[] =>
  listedContacts(words.slice(words.indexOf('": ') + 1)).map(({ id, name }) => ({
    id,
    label: name.replace(/ <.*$/, ''),
  }));
const whichOf = (found: readonly Listed[]): string =>
  `I found ${found.map(({ label }) => label).join('; ')}. Which one would you like to use?`;
const choose = ({ id, label }: Listed): IxoCommandReply => does(`I take ${label}.`, { tool: 'select_recipient', contactId: id });

/** What leaves the house or is signed is never done at such words. */
const FORBIDS = /^\W*["“„«‘']|\b(?:don['’]?t|do not|not|never|no|without)\b/i;
const WHICH_WAY = 'Shall it go by email, Signal or WhatsApp?';
const IS_CERTIFIED = /^Stamped, signed and QR-certified/;
/** Words about a signature that order none: he asks. */
const SIGNS = /\b(?:sign|stamp|seal|certify|finali[sz]e)\b/i;
/** It may be meant for the letter: "No, the rent is 900". */
const SAYS_SOMETHING = /\S+ \S+ \S+ \S/;
const NEXT = 'I leave the letter as it is. Say “sign it” when you are happy with it, or what to add, such as “add that the rent is 900”.';
const SIGNERS = [
  /\b(?:ask|have|get|let) (?!me |us )([^,.!?]{1,80}?) (?:to )?(?:also )?(?:counter)?sign (?:it|this|the letter|this letter)\b/i,
  /^(?!i |we |you |it |please )([^,.!?]{1,80}?) (?:should|has to|must) (?:also )?(?:counter)?sign (?:it|this|the letter|this letter)\b/i,
];

/** He had asked to complete an address, and to be told again. */
const INCOMPLETE = /^([^"]+) is selected, but their address/;
const ONLY_NAME = /^(\p{Lu}[\p{L}'’-]+(?: \p{Lu}[\p{L}'’-]+){1,3})[.!]?$/u;

const SENDS: readonly [said: RegExp, channel: string, way: string][] = [
  [/\be-?mail\b|\bmail it\b/i, 'email', 'email'],
  [/\bsignal\b/i, 'signal', 'Signal'],
  [/\bwhats ?app\b/i, 'whatsapp', 'WhatsApp'],
];

/** A question about the letter that wishes nothing, thanks, and a plain no. */
const WISHES_NOTHING = [
  /^(?:(?:many )?thank(?:s| you)|thx|cheers|danke|merci|grazie|gracias)(?: (?:so|very) much| a lot| for (?:that|this|your help))?(?:,? ixo)?[.! ]*$/i,
  /^(?:no|nope|nein|non)\b(?:[,. ]*(?:thanks|thank you|not now|i am|i'm|it's|it is|that's|that is|leave|keep|nothing|all)\b.*)?[.! ]*$/i,
  /^(?:leave|keep) (?:it|the letter|everything)\b|^(?:never ?mind|nothing|not now|that's all|that is all|stop|wait)\b/i,
  /^(?:hi|hello|hey|good (?:day|morning|evening))\b[^,]{0,10}$/i,
  /\?$/,
];

const LEAVES = /^(?:please )?(?:don['’]?t|do not|never)\b/i;
const TAKES_BACK = /^(?:please )?(?:undo|revert|take (?:it|that|this) back|go back|bring (?:it|that|my (?:letter|text|words)) back)\b/i;
const ASKS = /^(?:where|how|who|whose|what|which|when|why|is|are|do|does|did)\b/i;
const READS = /^(?:please )?(?:help|help me)[.! ]*$/i;

/** Does it, where it was ordered; else he asks for a yes to just this. */
function doOrAsk(action: LetterAction, doing: string, own: OwnWords): IxoCommandReply {
  // Whether something is written, the page sees.
  return isLetterActionOrdered(action, own, false) ? does(doing, action) : { reply: questionFor(action) };
}

export function letterAnswer(message: string, history: readonly IxoTurn[]): IxoCommandReply {
  const words = message.trim();
  if (words.startsWith(FOUND)) {
    const found = listed(words);
    if (found.length === 1) return choose(found[0]!);
    return { reply: whichOf(found) };
  }
  if (REPORT.test(words)) return { reply: words };

  const question = history.findLast(({ role }) => role === 'assistant')?.content ?? '';
  const own = { said: words, question };
  const confirmed = isPlainYes(words) ? actionAsked(question) : undefined;
  if (confirmed) return does('I do it.', confirmed);

  const isAsked = question.startsWith('I found ') || question === HELP;
  const offered = isAsked ? listed(history.findLast(({ content }) => content.startsWith(FOUND))?.content ?? '') : [];
  const [one, ...others] = meantAmong(offered, words, ({ label }) => label);
  if (one) return others.length > 0 ? { reply: whichOf([one, ...others]) } : choose(one);

  const asked = ASKS_WHO_SIGNS.exec(question);
  const isForbidden = FORBIDS.test(words);
  const signer = signerIn(words);
  const wishesNothing = WISHES_NOTHING.some((said) => said.test(wishIn(words)));
  if (asked && !signer && !wishesNothing && !isForbidden) {
    const recipientAddress = /(?<![^\s(])[^\s(]+@[^\s)]+/.exec(words)?.[0];
    const recipientName = (recipientAddress && asked[1]) || words.replace(/(?<![.!])[.!]+$/, '');
    return doOrAsk({ tool: 'request_countersignature', recipientName, recipientAddress }, ASKS_SIGNER, own);
  }
  if (LEAVES.test(words)) return { reply: 'Fine. The letter stays as it is.' };
  if (TAKES_BACK.test(words)) return { reply: 'Press “Undo” above the letter: it takes back one step after the other.' };
  if (READS.test(words)) return { reply: HELP };
  if (wishesNothing || ASKS.test(words)) {
    if (!/\?$/.test(words) && !ASKS.test(words)) return { reply: 'Fine. The letter stays as it is.' };
    const { preview, reply } = guideAnswer({ message: words, area: '' });
    return { reply: preview ? reply : HELP };
  }
  if (/What should it say\?$/.test(question)) return does('I write it.', { tool: 'draft_content', instructions: words });

  if (signer) return does(ASKS_SIGNER, { tool: 'request_countersignature', recipientName: signer });
  const way = SENDS.find(([said]) => said.test(words));
  if (way && !isForbidden && (isSendingOrdered(words) || /\b(?:send|e?-?mail|share|prepare)\b/i.test(words)))
    return doOrAsk({ tool: 'distribute', channel: way[1] }, `I prepare it for ${way[2]}.`, own);
  if (isSendingOrdered(words) || /^(?:please )?(?:send|share) (?:it|this|the letter) to /i.test(words)) return { reply: WHICH_WAY };

  if (IS_CERTIFIED.test(question) && !isForbidden) {
    if (/\bsignature\b/i.test(words)) return { reply: WHO_SIGNS };
    if (isPlainYes(words) || /^(?:both|(?:message|by message)(?: it)?)[.!]?$/i.test(words)) return { reply: WHICH_WAY };
  }
  // "Ask Jonas to sign it tomorrow": a signature isn't asked for without a yes.
  const recipientName = isForbidden ? undefined : SIGNERS.map((said) => said.exec(wishIn(words))?.[1]).find(Boolean);
  if (recipientName)
    return { reply: isOneName(recipientName) ? questionFor({ tool: 'request_countersignature', recipientName }) : WHO_SIGNS };
  if (/^(?:please )?(?:ask|have|get|let) [^,]{1,80}\b(?:counter)?sign (?:it|this|the letter)\b/i.test(words)) return { reply: WHO_SIGNS };
  const finalize: LetterAction = { tool: 'finalize' };
  if (isLetterActionOrdered(finalize, own, false)) return does('I sign, stamp and certify it.', finalize);
  const askedAgain = /^(?:please )?(?:use|take) (?:them|her|him)\b/i.test(words)
    ? history.map(({ content }) => INCOMPLETE.exec(content)?.[1]).findLast(Boolean)
    : undefined;
  const recipient = askedAgain ?? (isForbidden ? undefined : recipientIn(words));
  if (recipient) return does(`I look for ${recipient}.`, { tool: 'search_recipients', query: recipient });
  if (isOrderTo('change', words)) return does('I write it.', { tool: 'draft_content', instructions: wishIn(words) });
  const isAbout = /\b(?:(?:counter)?sign|stamp|certify|send|e-?mail)\b/i.test(words);
  if (isForbidden && isAbout) return { reply: 'Fine. The letter stays as it is.' };
  if (SIGNS.test(words) && !isForbidden) return { reply: questionFor(finalize) };

  const isBeginning = question === '' || question === HELP;
  const name = isBeginning
    ? (/\b(?:to|for) (\p{Lu}[\p{L}'’-]+(?: \p{Lu}[\p{L}'’-]+){0,3})/u.exec(words) ?? ONLY_NAME.exec(words))?.[1]
    : undefined;
  if (name && !isForbidden) return does(`I look for ${name}.`, { tool: 'search_recipients', query: name });
  const instructions: LetterAction = { tool: 'draft_content', instructions: words };
  // "What type of letter do you need today?" was asked before the first words.
  if (question === '') return does('I write it.', instructions);
  if (!history.some(({ content }) => /Happy with it|The letter stays as it is/.test(content))) return { reply: HELP };
  return { reply: SAYS_SOMETHING.test(words) ? questionFor(instructions) : NEXT };
}
