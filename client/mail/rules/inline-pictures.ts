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

/** References without a picture stay as they are. */
export function resolveInlineImageReferences(content: string, inlineImages: Readonly<Record<string, string>> = {}): string {
  const pictures = new Map<string, string>();
  for (const [key, data] of Object.entries(inlineImages)) if (PICTURE.test(data)) pictures.set(contentId(key), data);
  if (pictures.size === 0) return content;
  const pictureFor = (reference: string): string | undefined =>
    reference.length > LONGEST_ID ? undefined : pictures.get(contentId(reference));

  return (
    content
      .replace(/\b((?:src|background)\s*=\s*)("[^"]*"|'[^']*')/gi, (whole, name: string, value: string) => {
        const data = pictureFor(value.slice(1, -1));
        return data ? name + value[0] + data + value[0] : whole;
      })
      // The quotes stay as they were: others could end the attribute that the style stands in.
      .replace(/\burl\(\s*(["']|&quot;|&#39;)?([^"'()\s]*?)\1\s*\)/gi, (whole, quote: string | undefined, reference: string) => {
        const data = pictureFor(reference);
        return data ? `url(${quote ?? ''}${data}${quote ?? ''})` : whole;
      })
      .replace(/\bcid:[^"'\s)>]+/gi, (reference) => pictureFor(reference) ?? reference)
  );
}
