import { newId } from '#page/rules/new-id.ts';

/** A new key under which a letter is filed, such as "LTR-261222-9C41F0". */
export function newLetterFilingKey(now = new Date(), random = newId()): string {
  const day = now.toISOString().slice(2, 10).replaceAll('-', '');
  return `LTR-${day}-${random.slice(0, 6).toUpperCase()}`;
}
