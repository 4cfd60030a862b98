// The people whom a page listed for the assistant, as "…: Ann Lee (Lee & Co) <ann@x.example> [contactId: 5], Jo Li [contactId: 6]".
import { wordsOf } from '#ixo/rules/taken-back.ts';

export interface ListedContact {
  id: string;
  name: string;
}

export function listedContacts(words: string): ListedContact[] {
  const [first = '', ...others] = words.split(' [contactId: ');
  let before = first;
  return others.flatMap((part) => {
    const end = part.indexOf(']');
    const name = before.slice(before.search(/: |, /) + 2);
    before = part.slice(end + 1);
    return end > 0 && name ? [{ id: part.slice(0, end), name }] : [];
  });
}

const ORDINALS = ['first', 'second', 'third', 'fourth', 'fifth', 'sixth', 'seventh', 'eighth'];
const AROUND = new Set('please the one from at of with in use take open choose i mean it s is that mr mrs ms dr bitte'.split(' '));

/** Whom an answer means: whole words of their names, or "the second" and nothing else. A "no" means nobody. */
export function meantAmong<Offered>(offered: readonly Offered[], said: string, labelOf: (one: Offered) => string): Offered[] {
  const ordinal = /^(?:the )?([a-z]+)(?: one)?(?: please)?$/.exec(wordsOf(said).join(' '))?.[1];
  const place = ordinal === 'last' ? offered.length - 1 : ORDINALS.indexOf(ordinal ?? '');
  if (offered[place]) return [offered[place]];
  const words = wordsOf(said).filter((word) => !AROUND.has(word));
  if (words.length === 0 || /[?؟？]/.test(said)) return [];
  return offered.filter((one) => {
    const known = wordsOf(labelOf(one));
    return words.every((word) => known.includes(word));
  });
}
