// Writes and reworks letters by plain rules, where a language model would stand: what it gives is marked as an example.

import { reworkingIn } from '#ixo/rules/orders.ts';
import { wordsOf } from '#ixo/rules/taken-back.ts';
import type { GreetingCardReply } from '#letter/rules/cards.ts';
import { changeWanted } from '#letter/rules/letter-orders.ts';
import type { ZuntDraftReply, ZuntDraftRequest } from '#page/rules/zunt-draft.ts';
import { besideAddresses, isAddress, sentencesOf } from '../base/words/sentences.ts';

const NOTE = 'An example text: no language model wrote it.';

const capital = (words: string): string => words.charAt(0).toUpperCase() + words.slice(1);
/** A text's first letter, unless an address begins with it. */
const begun = (words: string): string => (isAddress(words.split(/\s/, 1)[0]!) ? words : capital(words));
const sentence = (words: string): string =>
  besideAddresses(begun(words.trim()), (part, isLast) => (!isLast || /[.!?:]$/.test(part) ? part : `${part}.`));

const OPENERS =
  /^(?:I|We|You|He|She|They|It|The|An?|This|That|These|Those|Our|My|Your|His|Her|Their|Please|Thank|Thanks|Ask|Tell|If|When|Because|As|And|But|Or|Also|So|Could|Can|Would|Will|May|There|Here|Dear|Write|Say)$/;
/** Where the talk turns to somebody else by name: what follows about "him" is theirs. */
function otherAt(words: string): number {
  for (const { index, 1: before, 2: name } of words.matchAll(
    /(?<!\p{L})(?:(in|at|on|from|to|near|of|since|until) )?(\p{Lu}\p{Ll}+)(?! (?:him|her|them|that|whether|for)(?!\p{L}))/gu,
  ))
    if (!before && !OPENERS.test(name!)) return index;
  return words.length;
}
/** What is told about somebody becomes what is said to them. */
function toReader(words: string): string {
  const other = otherAt(words);
  return spokenTo(words.slice(0, other)) + fromUs(words.slice(other));
}
/** "Her new office", but not "thank her for". */
const HER_OWN =
  /\bher(?= (?!(?:for|that|to|whether|if|about|on|with|at|in|by|and|or|but|of|from|when|again|soon|an?|the|our|my|your|this|these|how|why|what|as|so|too|\w+ing)\b)\w)/gi;
const spokenTo = (words: string): string =>
  fromUs(
    words
      .replace(HER_OWN, 'your')
      .replace(/\b(?:him|her|them)\b(?! \w+ing\b)/gi, 'you')
      .replace(/\b(?:his|their)\b/gi, 'your')
      .replace(/\b(?:he|she|they) (?:is|are)\b/gi, 'you are')
      .replace(/\b(?:he|she|they)\b/gi, 'you'),
  );
const fromUs = (words: string): string =>
  words
    .replace(/\bmy\b/g, 'our')
    .replace(/\bI am\b|\bI'm\b/g, 'we are')
    .replace(/\bI\b/g, 'we');

/** How an errand reads in a letter. */
const ERRANDS: readonly [errand: RegExp, written: string][] = [
  [/^thank(?:ing)?(?: .*?)? for (.+)$/i, 'Thank you very much for $1.'],
  [/^ask(?:ing)?(?: (?:him|her|them|you))? (?:whether|if) (.+)$/i, 'Could you please let us know whether $1?'],
  [/^ask(?:ing)?(?: (?:him|her|them|you))? to (.+)$/i, 'We would be grateful if you could $1.'],
  [/^ask(?:ing)?(?: (?:him|her|them|you))?(?: for)? (.+)$/i, 'We would like to ask you for $1.'],
  [/^(?:tell|inform|let)(?:ing)?(?: (?:him|her|them|you))?(?: know)?(?: that)? (.+)$/i, 'We would like to let you know that $1.'],
  [/^(?:say|write|mention|add)(?:ing)? that (.+)$/i, 'Please note that $1.'],
  [/^confirm(?:ing)?(?: that)? (.+)$/i, 'We are pleased to confirm $1.'],
  [/^invit(?:e|ing)(?: (?:him|her|them|you))?(?: to)? (.+)$/i, 'We would be delighted to welcome you to $1.'],
  [/^(?:apologi[sz]e|apologi[sz]ing|say sorry) that (.+)$/i, 'We are sorry that $1.'],
  [/^congratulat(?:e|ing)(?: (?:him|her|them|you))?(?: on)? (.+)$/i, 'Congratulations on $1.'],
  [/^wish(?:ing)?(?: (?:him|her|them|you))? (.+)$/i, 'We wish you $1.'],
  [/^(?:apologi[sz]e|apologi[sz]ing|say sorry)(?: for)? (.+)$/i, 'Please accept our apologies for $1.'],
  [/^remind(?:ing)?(?: (?:him|her|them|you))?(?: of| about| that)? (.+)$/i, 'May we remind you of $1.'],
  [/^offer(?:ing)?(?: (?:him|her|them|you))? (.+)$/i, 'We are glad to offer you $1.'],
];

function written(errand: string): string {
  for (const [pattern, letter] of ERRANDS) {
    const what = pattern.exec(errand.trim())?.[1];
    if (what) return letter.replace('$1', () => toReader(what).replace(/(?<![.!?])[.!?]+$/, ''));
  }
  return sentence(toReader(errand));
}

/** Each errand of an instruction by itself. */
const errandsOf = (prompt: string): string[] =>
  prompt
    .split(/[;\n]+\s*/)
    .flatMap(sentencesOf)
    .flatMap((part) =>
      part.split(
        /, ?(?:and )?(?=(?:thank|ask|tell|inform|let|say|write|mention|confirm|invit|apolog|remind|offer)\w*\b)| and (?=(?:thank|ask|tell|inform|say|write|mention|confirm|invit|apolog|remind|offer)\w*\b)/i,
      ),
    )
    .map((errand) => errand.trim().replace(/(?<!\.)\.+$/, ''))
    .filter(Boolean);

const KIND = /^(?:please )?(?:write|draft)? ?(?:an?|the)? ?(?:\w{1,40} )?(?:letter|note|mail|email|message)\b/i;
/** A name's words begin with a capital; words that were heard end at a comma. */
const RECIPIENT = [
  /^ (?:to|for) (\p{Lu}[\p{L}'’.-]*(?: (?:(?:von|van|de|der|den|di|da|del|la) ){0,2}\p{Lu}[\p{L}'’-]*)*)/u,
  /^ (?:to|for) (?!(?:the|my|our|an?) )([\p{L}'’-]+(?: [\p{L}'’-]+){0,2})(?=,)/u,
];
const LEADING = /^[,:]? ?(?:that says|saying|telling (?:him|her|them)|to|in which we|which)? ?(?:that )?/i;

/** "A letter to Ann Lee, saying …": whom it is for, and what it should say. */
function introduced(prompt: string): { name?: string; rest: string } {
  const kind = KIND.exec(prompt)?.[0];
  if (kind === undefined) return { rest: prompt };
  const after = prompt.slice(kind.length);
  const found = RECIPIENT.map((known) => known.exec(after)).find(Boolean);
  const said = found?.[1];
  const name = said === said?.toLowerCase() ? said?.replace(/(?<![\p{L}'’-])\p{Ll}/gu, (first) => first.toUpperCase()) : said;
  return {
    name,
    rest: after
      .slice(found?.[0].length ?? 0)
      .replace(LEADING, '')
      .trimStart(),
  };
}

/** Whom the letter addresses so far: its own words, else the name at the top of the address. */
function salutation(context: string): string | undefined {
  const lines = context.split('\n').map((line) => line.trim());
  const [first = ''] = lines;
  const isName = /^\p{Lu}[\p{L}.'’-]+(?: (?:(?:von|van|zu|de|der|den|di|da|dos|del|la|le|el|al|bin) ){0,2}\p{Lu}[\p{L}.'’-]*){1,3}$/u.test(
    first,
  );
  const greeting = lines.find((line) => /^Dear .+,$/.test(line));
  // The letter may have been to somebody else before.
  const isTheirs = !isName || wordsOf(first).some((word) => wordsOf(greeting ?? '').includes(word));
  return greeting && isTheirs ? greeting : isName ? `Dear ${first},` : undefined;
}

export function draftOf(asked: string, writer: string, context = ''): ZuntDraftReply {
  const prompt = asked.replace(/[^\S\n]+/g, ' ').trim();
  const { name, rest } = introduced(prompt);
  const errands = errandsOf(rest);
  const body = errands.map(written);
  const paragraphs = [
    name ? `Dear ${name},` : (salutation(context) ?? 'Dear Sir or Madam,'),
    ...(body.length > 0 ? body : ['We are writing to you about the matter named above.']),
    'Please do not hesitate to contact us if you have any questions.',
    'Kind regards,',
    writer,
  ];
  const subject = capital(errands[0] ?? 'Letter').slice(0, 80);
  return { subject, paragraphs, notes: [NOTE] };
}

const FORMAL: readonly [casual: RegExp, formal: string][] = [
  [/^(?:Hi|Hello|Hey)\b/gm, 'Dear'],
  [/\b([Tt])hanks\b/g, '$1hank you'],
  [/\b([Cc])an't\b/g, '$1annot'],
  [/\b([Ww])on't\b/g, '$1ill not'],
  [/\b(\w+)n't\b/g, '$1 not'],
  [/\b([Ii]|[Ww]e|[Yy]ou|[Tt]hey)'(?:ll)\b/g, '$1 will'],
  [/\b([Ww]e|[Yy]ou|[Tt]hey)'re\b/g, '$1 are'],
  [/\b([Ww]e|[Yy]ou|[Tt]hey|I)'ve\b/g, '$1 have'],
  [/\bI'm\b/g, 'I am'],
  [/\b(?:ASAP|asap)\b/g, 'as soon as possible'],
  // "Best" may be a word of its own in a mail's markup.
  [/^(?:(?:Cheers|Bye),?|Best,)$/gm, 'Kind regards,'],
];

/** Facts and requests stay: figures, dates and questions are never left out. */
export const shortened = (line: string): string =>
  sentencesOf(line)
    .filter((one, place) => place === 0 || /\d|\?|\bplease\b/i.test(one))
    .join('')
    .replace(/\b(?:very(?! much)|really|quite|just|in order|kindly) (?=\w)/gi, '')
    .trim();

export const formalized = (line: string): string => FORMAL.reduce((changed, [casual, formal]) => changed.replace(casual, formal), line);

const REWORKED: Record<string, (line: string) => string> = {
  formalize: formalized,
  shorten: shortened,
  improve: (line) =>
    begun(
      besideAddresses(line.trim(), (words) =>
        words
          .replace(/\s+/g, ' ')
          .replace(/ ([,.;!?])/g, '$1')
          .replace(/\bi\b/g, 'I'),
      ),
    ),
};

/** Each paragraph by itself; `between` is what parts them. A letter's paragraphs have lines of their own. */
export function reworked(action: string, context: string, between: string | RegExp = '\n'): ZuntDraftReply {
  const change = REWORKED[action] ?? REWORKED.improve!;
  const paragraphs = context
    .split(between)
    .map((paragraph) => paragraph.trim())
    .filter(Boolean);
  return { paragraphs: paragraphs.map((paragraph) => paragraph.split('\n').map(change).join('\n')), notes: [NOTE] };
}

const GREETING =
  /^(?:dear|hi|hello|hey|good (?:morning|day|afternoon|evening)|to whom|ladies|sehr geehrte[rn]?|liebe[rsn]?|hallo|guten (?:tag|morgen|abend)|ch[eè]re?s?|bonjour|gentile|car[oaie]|buongiorno|estimad[oa]s?|querid[oa]s?|hola|prezad[oa]s?|olá)(?![\p{L}\p{N}])[^\n]{0,200}$/imu;

/** The letter reworked, from its greeting on, when that is what a request means. */
export function reworkedAsAsked(prompt: string, context: string): ZuntDraftReply | undefined {
  const action = reworkingIn(prompt);
  const start = context.search(GREETING);
  return action && start >= 0 ? reworked(action, context.slice(start)) : undefined;
}

const CLOSING =
  /^(?:please do not hesitate|(?:with )?(?:(?:kind|best|warm|many) )?(?:regards|wishes|greetings|thanks)\b|yours|sincerely|mit |viele |liebe |beste )/i;
const ADDS = /^(?:please )?(?:add|mention|include|append|insert|write|say|put)(?: that)?[: ] *(.+)$/is;

/** The letter with one sentence more; nothing where something else is wanted. */
function changedAsAsked(wanted: string, context: string): ZuntDraftReply | undefined {
  const added = ADDS.exec(wanted)?.[1];
  const words = added ? sentence(added) : ERRANDS.some(([errand]) => errand.test(wanted)) ? written(wanted) : undefined;
  if (!words) return undefined;
  const paragraphs = context.split(/\n{2,}/);
  const closing = paragraphs.findIndex((paragraph, place) => place > 0 && CLOSING.test(paragraph));
  return { paragraphs: paragraphs.toSpliced(closing < 0 ? paragraphs.length : closing, 0, words), notes: [NOTE] };
}

const around = (count: number, draw: (angle: number) => string): string =>
  Array.from({ length: count }, (_, at) => draw((at * 360) / count)).join('');
const bloom = (x: number, y: number, colour: string): string =>
  `<path d="M${x} ${y}V430" stroke="#5d8a76" stroke-width="7"/><g transform="translate(${x} ${y})">${around(8, (angle) => `<ellipse rx="17" ry="40" cy="-42" transform="rotate(${angle})" fill="${colour}"/>`)}<circle r="20" fill="#e9b44c"/></g>`;
const balloon = (x: number, y: number, colour: string): string =>
  `<path d="M${x} ${y + 72}Q${x + 18} ${y + 150} 400 450" stroke="#5d565a" stroke-width="2" fill="none"/><ellipse cx="${x}" cy="${y}" rx="56" ry="70" fill="${colour}"/><ellipse cx="${x - 18}" cy="${y - 26}" rx="10" ry="18" fill="#fff" opacity="0.5"/>`;
/** On a field of 800 × 500. */
const MOTIFS = {
  flower: bloom(290, 240, '#d4667c') + bloom(510, 250, '#a94a72') + bloom(400, 180, '#7f172a'),
  balloon: balloon(290, 200, '#d4667c') + balloon(510, 190, '#8fb8a8') + balloon(400, 140, '#7f172a'),
  tree: '<path d="M380 400h40v50h-40z" fill="#8a5a3b"/><path d="m400 70 90 130h-40l80 100h-40l90 110H220l90-110h-40l80-100h-40Z" fill="#3f7a62"/><circle cx="400" cy="70" r="16" fill="#e9b44c"/>',
  star: around(
    12,
    (angle) =>
      `<path d="M400 250V${angle % 60 ? 130 : 80}" transform="rotate(${angle} 400 250)" stroke="#7f172a" stroke-width="9" stroke-linecap="round"/>`,
  ),
};

const OCCASIONS: readonly [said: RegExp, heading: string, wish: string, motif: keyof typeof MOTIFS][] = [
  [/\bbirthday/i, 'Happy Birthday', 'May the new year of your life be full of good days, good people and good cake.', 'balloon'],
  [/\b(?:wedding|married|marriage)\b/i, 'Congratulations', 'May every day together be as bright as this one.', 'flower'],
  [
    /\b(?:christmas|xmas|holidays?|seasons?)\b/i,
    "Season's Greetings",
    'We wish you quiet days, warm evenings and a happy start into the new year.',
    'tree',
  ],
  [/\bnew year\b/i, 'Happy New Year', 'May it bring health, luck and time for what matters.', 'star'],
  [/\b(?:baby|birth)\b/i, 'Welcome, Little One', 'We are happy with you and wish the whole family a wonderful time.', 'flower'],
  [/\b(?:get well|well soon|ill|sick|recover\w*)\b/i, 'Get Well Soon', 'Take all the time you need. We are thinking of you.', 'flower'],
  [/\bthank/i, 'Thank You', 'It meant a great deal to us.', 'flower'],
];

export function greetingCard(prompt: string, writer: string): GreetingCardReply {
  const wished = prompt.replace(/\bnot\b[^,.;]*/gi, '');
  const [, heading, wish, motif] = OCCASIONS.find(([said]) => said.test(wished)) ?? [
    /./,
    'With Best Wishes',
    'We are thinking of you.',
    'flower',
  ];
  const name = /\b(?:for|to|dear) ([A-Z][\w'-]*(?: [A-Z][\w'-]*)?)/.exec(prompt)?.[1];
  const paragraphs = [`Dear ${name ?? 'friend'},`, wish, `Yours, ${writer}`];
  if (/(?:without|no) (?:a )?picture/i.test(prompt)) return { heading, paragraphs };
  return { heading, paragraphs, image: painting(motif) };
}

/** A small painting in the site's colours. */
function painting(motif: keyof typeof MOTIFS): string {
  const dots = Array.from({ length: 26 }, (_, at) => {
    const [x, y] = [((at * 137) % 760) + 20, ((at * 89) % 460) + 20];
    return `<circle cx="${x}" cy="${y}" r="${4 + (at % 4) * 3}" fill="${['#d4667c', '#e9b44c', '#7f172a', '#8fb8a8'][at % 4]}" opacity="0.55"/>`;
  });
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="500" viewBox="0 0 800 500">
    <defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop stop-color="#fff6ee"/><stop offset="1" stop-color="#f6d9de"/></linearGradient></defs>
    <rect width="800" height="500" rx="28" fill="url(#g)"/>${dots.join('')}${MOTIFS[motif]}</svg>`;
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`;
}

interface FoundRecord {
  type?: string;
  title?: string;
}

/** The rows that a search found. The last one may have been cut off. */
function recordsIn(context: string): FoundRecord[] {
  for (const json of [context, `${context.slice(0, context.lastIndexOf('},') + 1)}]`])
    try {
      const rows: unknown = JSON.parse(json);
      if (Array.isArray(rows)) return rows.filter((row): row is FoundRecord => !!row && typeof row === 'object' && !!row.title);
    } catch {
      // The next form may be whole.
    }
  return [];
}

/** What to open of what a search found. */
function suggestionFor(prompt: string, context: string): ZuntDraftReply {
  const wanted = /related to: ([^\n]{1,200}?)\. Suggest/.exec(prompt)?.[1] ?? 'this';
  const [first, ...others] = recordsIn(context);
  if (!first) return { paragraphs: [`No record of yours was found for “${wanted}”. Try a name, or fewer words.`], notes: [NOTE] };
  const more = others.length > 0 ? ` ${others.length} more ${others.length > 1 ? 'records fit' : 'record fits'} too.` : '';
  return { paragraphs: [`Open “${first.title}”${first.type ? ` (${first.type})` : ''} first.${more}`], notes: [NOTE] };
}

type Asked = Pick<ZuntDraftRequest, 'action' | 'prompt' | 'context' | 'format'>;

/** What the service answers; nothing where it can't do what was asked of the letter that is there. */
export function drafted({ action, prompt, context, format }: Asked, writer: string): ZuntDraftReply | undefined {
  if (action === 'search') return suggestionFor(prompt, context);
  const wanted = changeWanted(prompt);
  if (wanted !== undefined) return changedAsAsked(wanted, context);
  if (action in REWORKED && context.trim()) return reworked(action, context, format === 'business-letter' ? /\n{2,}/ : undefined);
  return reworkedAsAsked(prompt.trim(), context) ?? draftOf(prompt, writer, context);
}
