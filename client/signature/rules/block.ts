// The signature as it stands below a mail: plain tables with their styles within, which every mail program draws alike. Each length is
// worked out as a number, since many programs know no scaling.
import { wholePhone } from '#contacts/rules/phone-numbers.ts';
import { escaped, type SignatureDraft, STANDARD_ASPECT } from './draft.ts';

/** How much smaller a mail shows what the preview shows. */
const SIGNATURE_SCALE = 0.6;
export const SIGNATURE_FONT = "'Neo Sans','Neo-Sans',Arial,sans-serif";
const LABEL_COLOUR = '#327a78';
export const STANDARD_ARTWORK = '/assets/QUORLEN_Signature.png?rev=1';
/** A mail brings the standard artwork beside its text; the sending server puts it there. */
export const ARTWORK_CONTENT_ID = 'quorlen-signature-artwork';

const hundredths = (value: number): number => Math.round(value * 100) / 100;
const px = (value: number): number => Math.round(value * SIGNATURE_SCALE * 100) / 100;

const WIDTH = px(520);
const GAP = px(12);
const PADDING = px(8);
const LINE_GAP = px(3);

const ADDRESS = /^(?:https?:\/\/)?(?:[a-z\d-]+\.)+[a-z]{2,}(?:\/\S*)?$/i;

/** One line: its parts stand between "|", and web addresses among them are links. */
export function websiteLineHtml(line: string, color: string): string {
  const parts = line.split('|').map((part) => part.trim());
  return parts
    .filter(Boolean)
    .map((part) => {
      if (!ADDRESS.test(part)) return escaped(part);
      const address = /^https?:\/\//i.test(part) ? part : `https://${part}`;
      return `<a href="${escaped(address)}" style="color:${color};text-decoration:none">${escaped(part)}</a>`;
    })
    .join(' | ');
}

/** A nought in brackets is only dialled at home. Without a calling code nobody knows whose country a number is of. */
const dialled = (phone: string): string => (/^\s*(?:\+|00)/.test(phone) ? wholePhone(phone, '', 'en') : phone).replace(/[^+\d]/g, '');

function contactTable({ phone, email, color }: SignatureDraft): string {
  const row = (label: string, address: string, shown: string): string =>
    `<tr><td style="padding:0.6px 4px 0 0;color:${LABEL_COLOUR};white-space:nowrap;vertical-align:baseline">${label}</td>` +
    `<td style="padding:0.6px 0 0;white-space:nowrap;vertical-align:baseline"><a href="${address}" style="color:${color};text-decoration:none">${escaped(shown)}</a></td></tr>`;
  const numbers = phone.split('\n').filter(Boolean);
  const rows = numbers.map((number, index) => row(index ? '' : 'M / WA', `tel:${dialled(number)}`, number));
  if (email) rows.push(row('Email', `mailto:${escaped(email)}`, email));
  if (rows.length === 0) return '';
  return `<table role="presentation" cellpadding="0" cellspacing="0" border="0" style="margin-top:${LINE_GAP}px;border-collapse:collapse"><tbody>${rows.join('')}</tbody></table>`;
}

/** The block of a whole record; `embedded` for a mail, which brings the standard artwork itself. */
export function signatureHtml(draft: SignatureDraft, embedded = false): string {
  const { color, name, textHtml, websiteLines } = draft;
  const aspect = Number.isFinite(draft.imageAspect) && draft.imageAspect > 0 ? draft.imageAspect : STANDARD_ASPECT;
  const size = px(draft.imageSize);
  const height = Math.round(size * aspect);
  const text = px(draft.fontSize);
  const artwork = hundredths(size + GAP);
  const copy = hundredths(WIDTH - artwork);
  // In the text's own size too: a program that enlarges texts enlarges the whole block.
  const both = (property: 'width' | 'height', length: number): string => `${property}:${length}px;${property}:${length / text}em`;
  const cell = (width: number): string =>
    `<td width="${width}" valign="bottom" align="left" style="${both('width', width)};padding:${PADDING}px 0;vertical-align:bottom;text-align:left">`;
  const source = draft.image || (embedded ? `cid:${ARTWORK_CONTENT_ID}` : STANDARD_ARTWORK);
  const websites = websiteLines.filter(Boolean).map((line) => websiteLineHtml(line, color));
  return [
    `<div data-zunt-signature="4" style="-webkit-text-size-adjust:100%;text-size-adjust:100%;font-family:${SIGNATURE_FONT};color:${color};text-align:left;margin-right:auto">`,
    `<table role="presentation" cellpadding="0" cellspacing="0" border="0" width="${WIDTH}" style="${both('width', WIDTH)};max-width:100%;table-layout:fixed;font-size:${text}px;border-collapse:collapse;border:0;background:transparent;color:${color};font-family:${SIGNATURE_FONT};margin-right:auto"><tbody><tr>`,
    cell(artwork),
    `<img src="${escaped(source)}" alt="QUORLEN" width="${size}" height="${height}" style="display:block;${both('width', size)};max-width:100%;${both('height', height)};margin-right:auto;border:0"></td>`,
    cell(copy),
    `<div style="font-family:${SIGNATURE_FONT};font-size:${text}px;line-height:1.3;color:${color}">`,
    `<strong style="display:block;font-size:1.28em;line-height:1.3;white-space:nowrap">${escaped(name).replaceAll('\n', '<br>')}</strong>`,
    `<div style="margin-top:${LINE_GAP}px;color:${color};white-space:nowrap">${textHtml}</div>`,
    contactTable(draft),
    websites.length > 0 ? `<div style="margin-top:${LINE_GAP}px;white-space:nowrap">${websites.join('<br>')}</div>` : '',
    '</div></td></tr></tbody></table></div>',
  ].join('');
}
