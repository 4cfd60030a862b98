// Pictures that travel inside a message. Its text names them by content id; their data takes the place of the names.

const PICTURE = /^data:image\/(?:png|gif|jpe?g|webp);base64,[a-z\d+/=]+$/i;
/** No line of a mail's head is longer, so no content id is either. */
const LONGEST_ID = 998;

function contentId(reference: string): string {
  let id = reference.trim().replace(/^cid:/i, '');
  try {
    id = decodeURIComponent(id);
  } catch {
    // A stray percent sign stays one.
  }
  return id.replace(/^</, '').replace(/>$/, '').trim().toLowerCase();
}

/** Where a reference can begin: a quoted value, an address in a style, or a content id that stands elsewhere. */
const START = /\b(?:(?:src|background)\s*=\s*["']|url\(\s*(?:["']|&quot;|&#39;)?|cid:)/gi;
const IN_STYLE = /[^"'()\s&]*(?:&(?!quot;|#39;)[^"'()\s&]*)*/y;
const BARE = /[^"'\s)>]*/y;

/**
 * References without a picture stay as they are. The text is read once from its beginning to its end, whatever it holds; the
 * quotes stay, since others could end the attribute that a style stands in.
 */
export function resolveInlineImageReferences(content: string, inlineImages: Readonly<Record<string, string>> = {}): string {
  const pictures = new Map<string, string>();
  for (const [key, data] of Object.entries(inlineImages)) if (PICTURE.test(data)) pictures.set(contentId(key), data);
  if (pictures.size === 0) return content;

  const written: string[] = [];
  let done = 0;
  START.lastIndex = 0;
  for (let start = START.exec(content); start; start = START.exec(content)) {
    const sign = start[0].at(-1)!;
    const from = sign === ':' ? start.index : START.lastIndex;
    const end = /^[sb]/i.test(start[0]) ? valueEnd(content, from, sign) : partEnd(sign === ':' ? BARE : IN_STYLE, content, from);
    const picture = end - from > LONGEST_ID ? undefined : pictures.get(contentId(content.slice(from, end)));
    if (picture) {
      written.push(content.slice(done, from), picture);
      done = end;
    }
    START.lastIndex = end;
  }
  written.push(content.slice(done));
  return written.join('');
}

/** Where a value in quotes ends; where it began when it is too long to name a picture. */
function valueEnd(content: string, from: number, quote: string): number {
  return from + Math.max(0, content.slice(from, from + LONGEST_ID + 1).indexOf(quote));
}

function partEnd(part: RegExp, content: string, from: number): number {
  part.lastIndex = from;
  part.test(content);
  return part.lastIndex;
}
