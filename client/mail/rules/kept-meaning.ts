// Markup of other programs says things in elements and styles that a cleaned text doesn't have, and their words would then mean something
// else: a struck-out price would be a valid one, and a hidden line could be read. Before it is cleaned they are said in what stays.
import { countNames, htmlTokens, parseAttributes } from './html-tokens.ts';
import { raised } from './raised.ts';

const BLOCKS =
  'address article aside caption center dd details dialog dl dt fieldset figcaption figure footer form h4 h5 h6 header hgroup legend main nav pre search section summary';
const SAID_AS = new Map([
  ...BLOCKS.split(' ').map((name): [string, string] => [name, 'div']),
  ['th', 'td'],
  ['del', 's'],
  ['strike', 's'],
  ['q', 'span'],
]);

/** They end a paragraph that was left open. */
const ENDS_PARAGRAPH = new Set(`${BLOCKS} blockquote div h1 h2 h3 hr ol p table ul`.split(' '));
const EMPTY = new Set('area base br col embed hr img input link meta param source track wbr'.split(' '));
const NEVER_SHOWN = new Set(['template', 'title']);
/** Between the parts of a table no words stand, nor line ends. */
const TABLE_PARTS = new Set(['table', 'thead', 'tbody', 'tfoot', 'tr']);

const FONT_SIZE = /\bfont-size\s*:[^;"']*;?/i;

/** A text whose lines stand as they were typed, and its blanks too unless only the lines do. */
const asTyped = (text: string, onlyLines: boolean): string =>
  onlyLines
    ? text.replace(/[ \t]+/g, ' ').replace(/ ?\r?\n ?/g, '<br>')
    : text
        .replace(/\t/g, '    ')
        .replace(/^ +| {2,}/gm, (blanks) => '\u00a0'.repeat(blanks.length))
        .replace(/\r?\n/g, '<br>');

/** An open element, with what it and those around it make of their words. */
interface Part {
  name: string;
  isRaised: boolean;
  /** How its lines hold, in the words of `white-space`. */
  lines: string;
  /** Where its words begin that nobody was to see. */
  hiddenFrom?: number;
}

const AROUND: Part = { name: '', isRaised: false, lines: '' };

/** The declarations of a style by their properties, the last of each. */
function styleIn(attributes: string): Map<string, string> {
  const style = /style/i.test(attributes) ? (parseAttributes(attributes).get('style') ?? '') : '';
  return new Map(
    style.split(';').map((declaration) => {
      const [property = '', value = ''] = declaration.toLowerCase().replace('!important', '').split(':', 2);
      return [property.trim(), value.trim()];
    }),
  );
}

const isHidden = (style: Map<string, string>): boolean => style.get('display') === 'none';

export function withKeptMeaning(html: string): string {
  const written: string[] = [];
  const open: Part[] = [];
  const openNames = countNames();
  let isFirst = false;
  const leave = (): Part => {
    const part = open.pop()!;
    openNames.remove(part.name);
    if (part.name === 'q') written.push('”');
    return part;
  };
  const enter = (name: string, attributes: string): void => {
    const { isRaised, lines } = open.at(-1) ?? AROUND;
    const style = styleIn(attributes);
    open.push({
      name,
      // In a table's cell it says where the whole of it stands.
      isRaised: isRaised || name === 'sup' || (style.get('vertical-align') === 'super' && name !== 'td' && name !== 'th'),
      lines: style.get('white-space') ?? style.get('white-space-collapse') ?? (name === 'pre' ? name : lines),
      ...((NEVER_SHOWN.has(name) || isHidden(style)) && { hiddenFrom: written.length }),
    });
    openNames.add(name);
  };

  for (const token of htmlTokens(html)) {
    if (typeof token === 'string') {
      const { name, isRaised, lines } = open.at(-1) ?? AROUND;
      const text = isRaised ? raised(token) : token;
      // These digits are small by themselves. In the size of a footnote nobody could read them.
      if (text !== token) written.push(written.pop()!.replace(FONT_SIZE, ''));
      const isTyped = /^(?:pre|break)/.test(lines) && !(TABLE_PARTS.has(name) && !token.trim());
      // The line end behind the opening tag is none of the text.
      written.push(isTyped ? asTyped(isFirst ? text.replace(/^\r?\n/, '') : text, /^pre(?:-line|serve-breaks)/.test(lines)) : text);
      isFirst = false;
      continue;
    }
    const { name, closing, selfClosing, attributes } = token;
    isFirst = name === 'pre' && !closing;
    if (closing && openNames.has(name)) {
      // Those within it have no end of their own.
      while (open.at(-1)!.name !== name) leave();
      const { hiddenFrom } = leave();
      if (hiddenFrom !== undefined) {
        written.length = hiddenFrom;
        continue;
      }
    } else if (!closing) {
      if (ENDS_PARAGRAPH.has(name) && openNames.has('p')) while (leave().name !== 'p');
      // A second logo for dark screens, say.
      if (EMPTY.has(name) && isHidden(styleIn(attributes))) continue;
      if (!selfClosing && !EMPTY.has(name)) enter(name, attributes);
    }
    written.push(`<${closing ? '/' : ''}${SAID_AS.get(name) ?? name}${attributes}${selfClosing ? '/' : ''}>`);
    if (name === 'q' && !closing) written.push('“');
  }
  while (open.length > 0) leave();
  return written.join('');
}
