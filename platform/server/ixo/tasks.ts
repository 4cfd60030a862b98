// Help with what somebody is doing on the page, by plain rules: a message to pass on, an article of the press, a text being written.
import { isOrderTo, orderIn, reworkingIn, writingIn } from '#ixo/rules/orders.ts';
import type { IxoCommandReply, IxoMessengerAction, IxoTurn } from '#ixo/rules/records.ts';
import { askedForName } from '#ixo/rules/relay.ts';
import { wordsOf } from '#ixo/rules/taken-back.ts';
import { isAddress } from '../base/words/sentences.ts';
import { formalized, shortened } from '../letters/drafting.ts';
import { aboutReceivedMail } from './guide.ts';

interface Member {
  name: string;
  address: string;
}
interface Article {
  slug: string;
  headline: string;
}

export interface Task {
  message: string;
  history: readonly IxoTurn[];
  members: readonly Member[];
  articles: readonly Article[];
}

/** Also what is only asked, "should I tell Marta …?": his client asks back before it sends that. */
const MESSAGE =
  /^(?:(?:and|also|then) )*(?:(?:(?:hey|hi|hello|ok|okay) )?ixo[, ]+)?((?:should|shall|can|could|would|will) (?:i|we|you) )?(?:please )?(?:(?:tell|ask|message|text|write to) (?!me\b|us\b)(.+)|let (?!me\b|us\b)(.+? know .+))$/is;

/** "Tell Marta that I'm late" holds whom and what; an answer to his question about the name, the rest. */
function messageFor({ message, history, members }: Task): IxoMessengerAction | undefined {
  const [, isAsked, told, known] = MESSAGE.exec(message.trim()) ?? [];
  const rest = (told ?? known)?.replace(isAsked ? /\?$/ : '', '');
  if (!rest) {
    const asked = askedForName(history);
    const first = asked && messageFor({ message: asked.request, history: [], members, articles: [] });
    const answer = message.toLowerCase();
    const offered = members.filter(({ address }) => asked?.question.includes(`(${address})`));
    const byAddress = offered.find(({ address }) => answer.includes(address.toLowerCase()));
    const named = (offered.length > 0 ? offered : members).filter(({ name }) => answer.includes(name.toLowerCase()));
    if (!first || (!byAddress && named.length === 0)) return;
    if (byAddress) return { ...first, recipientAddress: byAddress.address };
    return { ...first, recipientName: named[0]!.name, ...(named.length === 1 && { recipientAddress: named[0]!.address }) };
  }
  const lower = rest.toLowerCase();
  const whole = members.find(({ name }) => lower.startsWith(name.toLowerCase()) && !/^\p{L}/u.test(rest.slice(name.length)));
  const called = whole ? rest.slice(0, whole.name.length) : rest.split(/[\s,:]/)[0]!;
  const words = rest
    .slice(called.length)
    .replace(/^[\s,:]*(?:(?:that|know|to)\s+)*/, '')
    .trim();
  return words ? { recipientName: whole?.name ?? called, message: words[0]!.toUpperCase() + words.slice(1) } : undefined;
}

const NAMES_NONE = new Set('the a an article about called headline it this that one please of in on and to'.split(' '));

/** The one article whose headline holds all these words: "it" is none of them. */
function articleMeant(articles: readonly Article[], subject: string): Article | undefined {
  const words = wordsOf(subject).filter((word) => !NAMES_NONE.has(word));
  const fitting = articles.filter(({ headline }) => {
    const known = wordsOf(headline);
    return words.every((word) => known.includes(word));
  });
  return words.length > 0 && fitting.length === 1 ? fitting[0] : undefined;
}

export function taskAnswer(task: Task): IxoCommandReply {
  const messengerAction = messageFor(task);
  if (messengerAction) return { reply: `A message for ${messengerAction.recipientName}: “${messengerAction.message}”`, messengerAction };
  const [, action, subject = ''] = /^(publish|unpublish|delete) (.+)$/is.exec(orderIn(task.message) ?? '') ?? [];
  const article = action && articleMeant(task.articles, subject);
  if (article)
    return {
      reply: `I found the article “${article.headline}”. Please confirm.`,
      pendingAction: { action: action!.toLowerCase() as 'publish' | 'unpublish' | 'delete', ...article },
    };
  return (
    aboutReceivedMail(task.message) ?? {
      reply:
        'I can pass on a message to your team: “tell Marta that I am on my way”. Open a message that you are writing, and I help with its words.',
    }
  );
}

interface Change {
  said: string;
  change(text: string): string;
  /** Only to lines in one piece: whole sentences go. */
  needsLines?: boolean;
}

/** What he does to a text, and how he says it; nothing when no change was ordered that he knows. */
function changeIn(message: string): Change | undefined {
  const reworking = reworkingIn(message);
  if (reworking === 'formalize') return { said: 'more formal', change: formalized };
  if (reworking === 'shorten') return { said: 'shorter', needsLines: true, change: (text) => text.replace(/\S(?:.*\S)?/s, shortened) };
}

/** "Write to him that we accept": to whom is no part of it. */
const TO_WHOM = /^([Ww]rite|[Ss]ay)(?: to)? (?:him|her|them|\p{Lu}[\p{L}'’-]+(?: \p{Lu}[\p{L}'’-]+)?) (?=that )/u;
/** Who receives a mail is none of its words. */
const TO_RECIPIENTS =
  /^add (?!that ).+ (?:(?:to|in|into|on|as) (?:an? |the |my )?(?:list of )?(?:recipients?|copy|b?cc)(?: (?:list|line|field))?)[.!]?$/is;

function added(message: string): string | undefined {
  const order = isOrderTo('change', message) ? writingIn(message)! : '';
  const words = TO_RECIPIENTS.test(order) ? undefined : /^(?:add|write|say)(?: that)?:? (.+)$/is.exec(order.replace(TO_WHOM, '$1 '))?.[1];
  if (!words) return undefined;
  const begun = isAddress(words.split(/\s/, 1)[0]!) ? words : words[0]!.toUpperCase() + words.slice(1);
  return begun + (/[.!?]$/.test(words) || isAddress(words.split(/\s/).at(-1)!) ? '' : '.');
}

const nothingTo = ({ said }: Change): string => `I found nothing to make ${said}, so your text is as it was.`;

const HELP = 'I can make your text shorter or more formal, or add a sentence: “add that the lease begins in May”.';

/** Lines of a mail that no other markup parts. */
const LINES = /(^|<\/?(?:p|div|li|h\d|td|blockquote|br)\b[^<>]*>)([^<]+)(?=$|<\/?(?:p|div|li|h\d|td|blockquote|br|ul|ol|table)\b)/gi;

/** Changes the words of a mail and leaves its markup alone. */
export function composeAnswer(message: string, { subject, bodyHtml }: { subject: string; bodyHtml: string }): IxoCommandReply {
  const title = /^(?:(?:set|change|make) (?:the )?subject(?: to|:)|(?:the )?subject:) *(.+)$/i.exec(writingIn(message) ?? '')?.[1];
  if (title) return { reply: `The subject is now “${title}”.`, pageAction: { tool: 'apply_compose_content', bodyHtml, subject: title } };
  const edit = changeIn(message);
  if (edit) {
    const changed = bodyHtml.replace(
      edit.needsLines ? LINES : /(^|>)([^<]+)/g,
      (_, before: string, text: string) => before + edit.change(text),
    );
    if (changed === bodyHtml) return { reply: nothingTo(edit) };
    return { reply: `Example answer: I made your draft ${edit.said}.`, pageAction: { tool: 'apply_compose_content', bodyHtml: changed } };
  }
  const sentence = added(message);
  if (!sentence) return { reply: subject ? HELP : `${HELP} Or a subject: “subject: Tower lease”.` };
  const paragraph = `<p>${sentence.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</p>`;
  return { reply: 'I added it to your draft.', pageAction: { tool: 'apply_compose_content', bodyHtml: bodyHtml + paragraph } };
}

export function chatAnswer(message: string, { body }: { body: string }): IxoCommandReply {
  const edit = changeIn(message);
  const sentence = added(message);
  const changed = edit && body ? edit.change(body) : sentence && `${body} ${sentence}`.trim();
  if (!changed) return { reply: HELP };
  if (changed === body) return { reply: nothingTo(edit!) };
  return {
    reply: edit ? `Example answer: I made your message ${edit.said}.` : 'I put it into your message.',
    pageAction: { tool: 'apply_team_message_content', body: changed },
  };
}
