// What a mailbox keeps of its signature, and how records that were written under earlier sizes are read.

/** Lengths are in the pixels of the preview. A mail shows them smaller by `SIGNATURE_SCALE`. */
export interface SignatureDraft {
  /** Which sizes `imageSize` and `fontSize` are meant in. */
  scaleVersion: number;
  template: string;
  label: string;
  name: string;
  /** The position lines as plain text. */
  occupation: string;
  phone: string;
  email: string;
  /** The position lines as restricted markup. */
  textHtml: string;
  /** The artwork as a data address; empty for the standard one. */
  image: string;
  /** The artwork's height over its width. */
  imageAspect: number;
  imageSize: number;
  fontSize: number;
  color: string;
  /** An empty entry keeps its row. */
  websiteLines: string[];
}

/** Somebody who has no signature yet begins with one that can be read. */
export const FIRST_SIGNATURE: Partial<SignatureDraft> = { scaleVersion: 6, imageSize: 150, fontSize: 21.9 };

/** Who signs. */
export interface SignatureAccount {
  name?: string;
  email?: string;
}

/** Settings: the template of new signatures, and the operator's own web addresses. */
const DEFAULT_SIGNATURE_TEMPLATE = 'standard';
const DEFAULT_WEBSITE_LINES = ['www.zunt.example', 'www.zuvedizuz.example'];

export const STANDARD_ASPECT = 521 / 563;
export const SMALLEST_ARTWORK = 74;
export const LARGEST_ARTWORK = 190;
export const SMALLEST_TEXT = 8.4;
export const LARGEST_TEXT = 22;
const SCALE_VERSION = 6;
const DEFAULT_COLOUR = '#211a54';

const KNOWN_PICTURE = /^data:image\/(?:png|gif|jpe?g|webp);base64,/i;
const isSignaturePicture = (image: string): boolean => KNOWN_PICTURE.test(image);

export const LONGEST = { label: 80, name: 100, occupation: 500, phone: 50, email: 254, website: 120 } as const;

const within = (least: number, value: number, most: number): number => Math.max(least, Math.min(most, value));
const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

/** The plain position lines, each as an element of its own. */
export function occupationHtml(occupation: string): string {
  const lines = occupation.split(/\r?\n/).filter(Boolean);
  return lines.map((line) => `<div>${escaped(line)}</div>`).join('') || '<div><br></div>';
}

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };
export const escaped = (value: unknown): string => textOf(value).replace(/[&<>"']/g, (sign) => SIGNS[sign]!);

/** At most two website lines. Without any kept there are the default ones; an empty list shows none. */
function websiteLinesOf(value: unknown): string[] {
  if (!Array.isArray(value)) return [...DEFAULT_WEBSITE_LINES];
  return value.slice(0, 2).map((line) =>
    textOf(line)
      // biome-ignore lint/suspicious/noControlCharactersInRegex: These are what must not stand in a line.
      .replace(/[\u0000-\u001f]/g, ' ')
      .trim()
      .slice(0, LONGEST.website),
  );
}

/** Earlier releases had other sizes; what was their usual text size became the smallest one. */
function wasUsualText(version: number, artwork: number, given: number, size: number): boolean {
  return (
    (version < 2 && artwork === 104 && given === 8) ||
    (version < 3 && given === 5.5) ||
    (version < 4 && size < 12) ||
    (version < 5 && size === 15) ||
    (version < 6 && size === 12)
  );
}

/** A whole record, whatever was kept. `restricted` lets through what position lines may hold. */
export function normalizedDraft(
  signature: Partial<Record<keyof SignatureDraft, unknown>>,
  account: SignatureAccount,
  restricted: (markup: string) => string,
): SignatureDraft {
  const occupation = textOf(signature.occupation).slice(0, LONGEST.occupation);
  const version = Number(signature.scaleVersion) || 0;
  const [artwork, given] = [Number(signature.imageSize), Number(signature.fontSize)];
  const text = Number.isFinite(given) ? given : SMALLEST_TEXT;
  const aspect = Number(signature.imageAspect);
  const color = textOf(signature.color);
  const image = textOf(signature.image);
  return {
    scaleVersion: SCALE_VERSION,
    template: textOf(signature.template) || DEFAULT_SIGNATURE_TEMPLATE,
    label: (textOf(signature.label) || 'Standard signature').slice(0, LONGEST.label),
    name: (textOf(signature.name) || textOf(account.name)).slice(0, LONGEST.name),
    occupation,
    phone: textOf(signature.phone).slice(0, LONGEST.phone),
    email: (textOf(account.email) || textOf(signature.email)).slice(0, LONGEST.email),
    textHtml: restricted(textOf(signature.textHtml) || occupationHtml(occupation)),
    image: isSignaturePicture(image) ? image : '',
    imageAspect: Number.isFinite(aspect) && aspect > 0 ? within(0.1, aspect, 10) : STANDARD_ASPECT,
    imageSize: version < 2 && artwork === 104 && given === 8 ? SMALLEST_ARTWORK : within(SMALLEST_ARTWORK, artwork || 0, LARGEST_ARTWORK),
    fontSize: wasUsualText(version, artwork, given, text) ? SMALLEST_TEXT : within(SMALLEST_TEXT, text, LARGEST_TEXT),
    color: /^#[\da-f]{6}$/i.test(color) ? color : DEFAULT_COLOUR,
    websiteLines: websiteLinesOf(signature.websiteLines),
  };
}

/** What the signature says, line by line. An empty field in its middle leaves an empty line. */
export const signaturePlain = ({ name, occupation, phone, email, websiteLines }: SignatureDraft): string =>
  [name, occupation, phone, email, ...websiteLines.filter(Boolean)].join('\n').trim();
