// A logo for a business from a few words about it: an example in place of the platform's own service. It takes the sign whose meaning
// comes nearest to the words, on a ground of the business's own colour.
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import sharp from 'sharp';

const GROUNDS = ['#7f172a', '#1f4a6b', '#1f6b4a', '#5a3a7e', '#8a4b12', '#2b3a42'];
const ANY = 'store';

const find = createRequire(import.meta.url).resolve;
let meanings: [icon: string, tags: ReadonlySet<string>][] | undefined;

function signFor(words: readonly string[]): string {
  meanings ??= Object.entries(JSON.parse(readFileSync(find('lucide-static/tags.json'), 'utf8')) as Record<string, string[]>).map(
    ([icon, tags]) => [icon, new Set([...icon.split('-'), ...tags])],
  );
  let best = { icon: ANY, score: 0 };
  for (const [icon, tags] of meanings) {
    // What comes first in a description says most.
    const score = words.reduce((sum, word, at) => (tags.has(word) ? sum + 1 / (at + 4) : sum), 0) / (icon.split('-').length + 1);
    if (score > best.score) best = { icon, score };
  }
  return best.icon;
}

export async function drawLogo(description: string): Promise<string> {
  const words = description.toLowerCase().match(/[\p{L}]{3,}/gu) ?? [];
  const sign = readFileSync(find(`lucide-static/icons/${signFor(words)}.svg`), 'utf8').replace(/^[\s\S]*?<svg[^>]*>|<\/svg>\s*$/g, '');
  let colour = 0;
  for (const character of description) colour = (colour * 31 + character.charCodeAt(0)) % 9973;
  const ground = GROUNDS[colour % GROUNDS.length]!;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="320" viewBox="0 0 48 48"><rect width="48" height="48" rx="11" fill="${ground}"/>
    <g transform="translate(11 11) scale(1.0833)" fill="none" stroke="#fff" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round">${sign}</g></svg>`;
  return `data:image/webp;base64,${(await sharp(Buffer.from(picture)).webp().toBuffer()).toString('base64')}`;
}
