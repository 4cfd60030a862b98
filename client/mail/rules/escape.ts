// Text on its way into markup and back.

// Every character that is no control character; tab, line feed and carriage return stay.
const CONTROL_CHARACTERS = /[^\t\n\r\x20-\x7e\x80-\uffff]/g;
const LOOSE_AMPERSANDS = /&(?!(?:amp|apos|gt|lt|nbsp|quot|#\d{1,7}|#x[\da-f]{1,6});)/gi;

export const withoutControls = (text: string): string => text.replace(CONTROL_CHARACTERS, '');

/** Text for between tags. References that it already holds stay references; any other name shows as its own letters. */
export function escapeHtml(text: string): string {
  const sound = text.includes('&') ? text.replace(LOOSE_AMPERSANDS, '&amp;') : text;
  return sound.replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

/** Text for a value in double quotes. */
export function escapeAttribute(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

const character = (code: number): string => String.fromCodePoint(Math.min(code, 0x10ffff));

export function decodeEntities(text: string): string {
  if (!text.includes('&')) return text;
  return text
    .replace(/&#(?:x([\da-f]+)|(\d+));/gi, (_, hexadecimal, decimal) =>
      character(hexadecimal ? Number.parseInt(hexadecimal, 16) : Number(decimal)),
    )
    .replace(/&nbsp;/gi, ' ')
    .replace(/&lt;/gi, '<')
    .replace(/&gt;/gi, '>')
    .replace(/&quot;/gi, '"')
    .replace(/&apos;/gi, "'")
    .replace(/&amp;/gi, '&');
}
