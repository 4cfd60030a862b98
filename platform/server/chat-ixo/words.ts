// What the assistant makes of a chat's words, by plain rules. A language model would stand behind the same records, so each answer says
// that it is an example.
import type {
  ChatIxoAssist,
  CommandAnswer,
  InterpretAnswer,
  LanguagesAnswer,
  Rewriting,
  RewritingAnswer,
  Samples,
} from '#chat-ixo/rules/records.ts';
import { forbidsSending, isOrderTo } from '#ixo/rules/orders.ts';
import { besideAddresses } from '../base/words/sentences.ts';

/** Small words that a few lines in a language hardly do without. */
const MARKS: readonly [name: string, words: RegExp][] = [
  ['English', /\b(?:the|and|is|you|for|have|that|with|thank|will|are|can|see|good)\b/gi],
  ['German', /\b(?:der|die|das|und|ist|ich|sie|nicht|mit|für|ein|wir|auf|guten|danke|bitte|uhr)\b/gi],
  ['French', /\b(?:le|les|et|est|vous|je|pas|pour|avec|une|nous|merci|bonjour|des)\b/gi],
  ['Spanish', /\b(?:el|los|y|es|que|por|para|con|una|gracias|hola|usted|buenos)\b/gi],
  ['Italian', /\b(?:il|gli|e|è|che|per|con|una|grazie|ciao|sono|buongiorno|non)\b/gi],
];

function languageOf(text: string): string | undefined {
  const [best] = MARKS.map(([name, words]) => ({ name, found: text.match(words)?.length ?? 0 })).sort((a, b) => b.found - a.found);
  return best!.found > 0 ? best!.name : undefined;
}

export const languagesOf = ({ style, heard }: Samples): LanguagesAnswer => ({
  mine: languageOf(style.join(' ')),
  other: languageOf(heard.join(' ')),
});

const LABEL = / \(example (?:improvement|rewriting|translation into [^)]*)\)$/;

/** One blank between words, capital letters where sentences begin, a stop at the end. */
const tidied = (text: string): string =>
  besideAddresses(text, (words, isLast) => {
    const spaced = words
      .replace(/[ \t]+/g, ' ')
      .replace(/ +([,.;!?])/g, '$1')
      .replace(/,(?=\p{L})/gu, ', ')
      .replace(/\bi\b(?=['’ ])/g, 'I');
    const begun = spaced.replace(/(^|[.!?]\s+|\n)(\p{Ll})/gu, (_, before: string, letter: string) => before + letter.toUpperCase());
    return isLast && /[\p{L}\p{N}]$/u.test(begun) ? `${begun}.` : begun;
  });

const FULL: readonly [short: RegExp, full: string][] = [
  [/\bcan['’]t\b/gi, 'cannot'],
  [/\b(could|do|did|does|is|are|was|were|would|should|have|has)n['’]t\b/gi, '$1 not'],
  [/\b(I|you|we|they)['’]ll\b/gi, '$1 will'],
  [/\b(you|we|they)['’]re\b/gi, '$1 are'],
  [/\bI['’]m\b/gi, 'I am'],
  [/\bthanks\b/g, 'thank you'],
  [/\bThanks\b/g, 'Thank you'],
];

export function rewritten({ task, text, language }: Extract<ChatIxoAssist, { task: Rewriting }>): RewritingAnswer {
  const words = tidied(text.replace(LABEL, ''));
  const own = languageOf(words);
  if (task === 'improve') return { text: `${words} (example improvement)`, language: own };
  if (task === 'translate') {
    const into = language || (own === 'English' ? 'German' : 'English');
    return { text: `${words} (example translation into ${into})`, language: into };
  }
  return { text: `${FULL.reduce((all, [short, full]) => all.replace(short, full), words)} (example rewriting)`, language: own };
}

type Spoken = Extract<ChatIxoAssist, { task: 'interpret' | 'command' }>;

/** Into the language of whoever did not speak. */
export function interpreted({ text, mine, other }: Pick<Spoken, 'text' | 'mine' | 'other'>): InterpretAnswer {
  const from = languageOf(text) ?? mine;
  const into = from === other ? mine : other || (from === 'English' ? 'German' : 'English');
  return { text: `${tidied(text)} (example translation into ${into})`, from, into };
}

const LANGUAGE_NAMES = 'English|German|French|Spanish|Italian|Portuguese|Dutch|Polish|Turkish|Arabic|Chinese|Japanese';
const named = (text: string): string[] =>
  [...text.matchAll(new RegExp(`\\b(?:${LANGUAGE_NAMES})\\b`, 'gi'))].map(([name]) => name[0]!.toUpperCase() + name.slice(1).toLowerCase());

const INTERPRET = /^(?:please )?(?:interpret|dolmetsche)/i;

export function ordered(text: string): CommandAnswer {
  const query = /^(?:please )?(?:search|find|look up|suche)(?: (?:for|the (?:web|internet) for|nach))? (.+)$/i.exec(text.trim())?.[1];
  if (query) return { action: 'search', query };
  for (const action of ['send', 'stop', 'improve'] as const) if (isOrderTo(action, text)) return { action };
  // An order to leave it is no text either.
  if (forbidsSending(text)) return { text: '' };
  const action = isOrderTo('translate', text) ? 'translate' : INTERPRET.test(text.trim()) ? 'interpret' : undefined;
  const [language, other] = named(text);
  return action ? { action, language, other } : { text: tidied(text.replace(/^(?:please )?write(?: that)? /i, '')) };
}
