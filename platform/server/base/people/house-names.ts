// The house's own names. Whoever bears one of them seems to speak for the bank or the platform.
import { refuse } from '../refusal.ts';

const OWN = ['holvant', 'zunt', 'ixo'];
/** Words that a house puts beside its name, also without a blank: "holvantbank", "zuntsupport". */
const BESIDE =
  `account accounts admin administration administrator ag app assistant bank banking billing card cards care center centre chat city client
  clients cloud crypto customer customers desk euro exchange finance gmbh group help helpdesk helpline hotline house identity info invest it kunden land legal
  mail management market member members money news noreply notice office official online pay payment payments portal press register safe secure security
  service services shop shops staff support team terminal the trade trading trust und verification wallet web`.split(/\s+/);

/** Letters that look like a Latin one, each group after it. A small Greek letter and its capital can look like different ones. */
const ALIKE = `aАаΑαɑᴀ bВвЬьΒβʙ cСсϹϲᴄ dԁᴅđ eЕеЁёΕεєЄᴇ gɡɢ hНнΗһʜհ iІіΙιıɪӀӏłĿŀʟ kКкΚκᴋ mМмΜᴍ nΝηпПɴոո oОоΟοσøØᴏօՕ pРрΡρᴘ
  sЅѕꜱ tТтΤτᴛŧ uՍսυᴜцЦ vνѴѵᴠʋ xХхΧχ yУуΥγүҮ zΖζᴢƶ`;
const LATIN = new Map(ALIKE.split(/\s+/).flatMap(([letter, ...others]) => others.map((other): [string, string] => [other, letter!])));
const DIGITS: Record<string, string> = { 0: 'o', 1: 'i', 2: 'z', 3: 'e', 4: 'a', 5: 's', 7: 't', 8: 'b' };

/** As it looks: a small L and a capital I are one. */
const seen = (text: string): string =>
  [...text.normalize('NFKD').replace(/[\p{M}\p{Cf}]/gu, '')]
    .map((letter) => LATIN.get(letter) ?? letter)
    .join('')
    .toLowerCase()
    .replaceAll('l', 'i');

const own = OWN.map(seen).join('|');
const any = `(?:${own}|${BESIDE.map(seen).join('|')})*`;
const SPEAKS = new RegExp(`^${any}(?:${own})${any}$`);

/** With its digits as the letters that they look like. */
export const asSeen = (text: string): string => seen(text).replace(/\d/g, (digit) => DIGITS[digit] ?? ' ');

/** The words of a name, read with its digits as letters and as what parts words. */
const readings = (name: string): string[][] =>
  [asSeen(name), seen(name).replace(/\d/g, ' ')].map((text) => text.split(/[^a-z]+/).filter(Boolean));

/** Whether a name holds one of the house's, as a word or run together with words like "bank"; "Dixon" holds none. */
export const holdsHouseName = (name: string): boolean =>
  readings(name).some((words) => [...words, words.join('')].some((word) => SPEAKS.test(word)));

/** Whether it holds nothing else: "HOLVANT Bank", and not "ZUNT launch". */
export const isHouseName = (name: string): boolean => readings(name).some((words) => SPEAKS.test(words.join('')));

/** Refuses a new name by which somebody would speak for the house. What was given before stays with its bearer. */
export function requireFreeName(name: string, field?: string): void {
  if (holdsHouseName(name)) refuse(400, HOUSE_NAME_RULE, { field });
}
export const HOUSE_NAME_RULE = 'HOLVANT, ZUNT and IXO are names of the house. Choose another name.';
