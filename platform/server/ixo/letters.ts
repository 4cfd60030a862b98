// Help with a letter, by plain rules: whom it goes to, what it says, its signature and its way out. He acts on the person's own words alone.

import type { IxoCommandReply, IxoTurn } from '#ixo/rules/records.ts';
import type { LetterAction } from '#letter/rules/action-texts.ts';
import { listedContacts } from './listed.ts';

const HELP =
  'Tell me who the letter is for, such as “a letter to Marta Keller”, and then what it should say. I also sign, certify and send it.';
const FOUND = 'Here\'s what I found for "';

/** What the page reports after an action: he says it in the same words. */
const REPORT =
  /^(?:I couldn't |Done - |The draft is on the page|There's nothing written|I don't have a signature|Signature's on\.|Stamped, signed|I stamped and signed|This letter hasn't been|I've prepared the certified PDF|More than one person on your team|[^"]+ is selected, but their address)/;

const does = (reply: string, letterAction: LetterAction): IxoCommandReply => ({ reply, letterAction });

interface Listed {
  id: string;
  name: string;
  /** With the organisation, which tells two of one name apart. */
  label: string;
}
const listed = (words: string): Listed[] =>
  listedContacts(words.slice(words.indexOf('": ') + 1)).map(({ id, name }) => ({
    id,
    name: name.replace(/ [(<].*$/, ''),
    label: name.replace(/ <.*$/, ''),
  }));
const choose = ({ id, label }: Listed): IxoCommandReply => does(`I take ${label}.`, { tool: 'select_recipient', contactId: id });

const ORDINALS = ['first', 'second', 'third', 'fourth', 'fifth', 'sixth', 'seventh', 'eighth'];

function meant(offered: readonly Listed[], said: string): Listed | undefined {
  const words = said.toLowerCase().replace(/(?<![.!?])[.!?]+$/, '');
  const at = ORDINALS.findIndex((ordinal) => words.includes(ordinal));
  const named = offered.filter(({ name, label }) => words.includes(name.toLowerCase()) || label.toLowerCase().includes(words));
  return offered[at] ?? (named.length > 0 ? named[0] : undefined);
}

/** Who else is to sign this letter: "Marta must sign the lease" are words for it. */
const SIGNERS = [
  /\b(?:countersign\w*|second signature) (?:from|by|of) ([^,.!?]+)/i,
  ...[
    '\\b(?:ask|have|get|let) (?!me |us )([^,.!?]{1,80}?) (?:to )?',
    '^(?!i |we |you |it |please )([^,.!?]{1,80}?) (?:should|has to|must) ',
  ].map(
    (who) =>
      new RegExp(`${who}(?:also )?(?:counter)?sign(?: (?:it|this|the letter|this letter|too|also|as well|please|now|next))*[.! ]*$`, 'i'),
  ),
];
/** The letter gets its signature at these words alone, not at "… has to sign the lease". */
const FINISHES =
  /^(?:(?:please|now|then|ok|okay|yes|just|i|we|should|must|want to|let me|let['’]s|go ahead and)[, ]+)*(?:sign|stamp|certify|finali[sz]e|finish)(?:[, ]+(?:and|sign|stamp|seal|certify|finali[sz]e|finish|it|this|the|letter|now|then|please|for me|too))*[.! ]*$/i;
/** What leaves the house or is signed is never done at such words. */
const FORBIDS = /^\W*["“„«‘']|\b(?:don['’]?t|do not|not|never|no|without)\b/i;
const WHICH_SIGNER = /^(?:I couldn't find "[^"]*" among your team|More than one person on your team is named "([^"]*)")/;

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

export function letterAnswer(message: string, history: readonly IxoTurn[]): IxoCommandReply {
  // "Could you make it shorter?" is a wish.
  const words = message.trim().replace(/^(?:can|could|would|will) you (?:please )?([^?]+)\?$/i, '$1');
  if (words.startsWith(FOUND)) {
    const found = listed(words);
    if (found.length === 1) return choose(found[0]!);
    return { reply: `I found ${found.map(({ label }) => label).join('; ')}. Which one would you like to use?` };
  }
  if (REPORT.test(words)) return { reply: words };

  const before = history.findLast(({ role }) => role === 'assistant')?.content ?? '';
  const isAsked = before.startsWith('I found ') || before === HELP;
  const offered = isAsked ? listed(history.findLast(({ content }) => content.startsWith(FOUND))?.content ?? '') : [];
  const one = meant(offered, words);
  if (one) return choose(one);
  const asked = WHICH_SIGNER.exec(before);
  const isForbidden = FORBIDS.test(words);
  const signer = isForbidden ? undefined : SIGNERS.map((said) => said.exec(words)?.[1]).find(Boolean);
  if (asked && !signer && !WISHES_NOTHING.some((said) => said.test(words))) {
    const recipientAddress = /(?<![^\s(])[^\s(]+@[^\s)]+/.exec(words)?.[0];
    const recipientName = (recipientAddress && asked[1]) || words.replace(/(?<![.!])[.!]+$/, '');
    return does('I ask for the second signature.', { tool: 'request_countersignature', recipientName, recipientAddress });
  }
  if (WISHES_NOTHING.some((said) => said.test(words))) return { reply: /\?$/.test(words) ? HELP : 'Fine. The letter stays as it is.' };
  if (/What should it say\?$/.test(before)) return does('I write it.', { tool: 'draft_content', instructions: words });

  if (signer) return does('I ask for the second signature.', { tool: 'request_countersignature', recipientName: signer });
  const send = isForbidden ? undefined : SENDS.find(([said]) => said.test(words));
  if (send) return does(`I prepare it for ${send[2]}.`, { tool: 'distribute', channel: send[1] });
  const isErrand =
    /^(?:please )?(?:say|thank|ask|tell|invite|confirm|remind|write(?! (?:an? |the )?(?:\w+ )?(?:letter )?(?:to|for)\b))\b/i.test(words);
  if (isErrand) return does('I write it.', { tool: 'draft_content', instructions: words });
  if (isForbidden && /\b(?:(?:counter)?sign|stamp|certify|send|e-?mail)\b/i.test(words))
    return { reply: 'Fine. The letter stays as it is.' };
  const name =
    /(?:letter|write|it'?s|this is)? ?\b(?:to|for) (\p{L}[\p{L}'’ .-]{0,80}?)(?:[,.!?]|$)/iu.exec(words)?.[1] ??
    /^(?:find|search(?: for)?|use) (.+?)[.!?]?$/i.exec(words)?.[1];
  const isAgreed = /^(?:yes|yep|ok(?:ay)?|fine|good|great|perfect|i'?m happy|happy|looks good)\b/i.test(words);
  if (FINISHES.test(words) || (isAgreed && /Happy with it|happy again/i.test(before)))
    return does('I sign, stamp and certify it.', { tool: 'finalize' });
  if (name) return does(`I look for ${name.trim()}.`, { tool: 'search_recipients', query: name.trim() });
  // "What type of letter do you need today?" was asked before the first words.
  if (before === '' || /Happy with it/.test(before)) return does('I write it.', { tool: 'draft_content', instructions: words });
  const changes =
    /^(?:please )?(?:make|change|add|remove|leave out|shorten|lengthen|rewrite|reword|replace|mention|translate|put|begin|end) /i;
  if (changes.test(words)) return does('I change it.', { tool: 'draft_content', instructions: words });
  return { reply: HELP };
}
