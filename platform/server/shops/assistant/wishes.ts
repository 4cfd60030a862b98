// What an instruction asks for, read by plain rules: an example of the assistant, who understands whole sentences.

export const MOTIFS = ['leaves', 'snow', 'stars', 'waves'] as const;
export type Motif = (typeof MOTIFS)[number];

interface Wishes {
  /** What stood in quotation marks: the heading, then the line under it. */
  words: string[];
  ground?: string;
  /** How many stand side by side. */
  across?: number;
  motif?: Motif;
  /** A decoration was asked for, but none that can be painted. */
  isUnpaintable: boolean;
  /** Something of a written instruction was understood. */
  isUnderstood: boolean;
}

const GROUNDS: readonly (readonly [RegExp, string])[] = [
  [/\b(?:dark|black|night|evening|elegant)\b/i, '#211c1d'],
  [/\b(?:white|clean|plain|minimal|simple|calm|quiet)\b/i, '#ffffff'],
  [/\b(?:winter|cool|cold|blue|sea)\b/i, '#eef2f5'],
  [/\b(?:spring|fresh|green|garden)\b/i, '#eff3ea'],
  [/\b(?:rose|pink|soft|burgundy|red)\b/i, '#f8eeec'],
  [/\b(?:warm|autumn|summer|sand|cosy|yellow|gold)\b/i, '#f8f1e7'],
];
const NUMBERS = ['one', 'two', 'three', 'four'];
const ACROSS = /\b(one|two|three|four|[1-4])\s+(?:\w+\s+)?(?:in a row|across|side by side|columns?|beside each other)/i;
const MOTIF_WORDS: readonly (readonly [RegExp, Motif])[] = [
  [/\b(?:lea(?:f|ves)|flowers?|branch(?:es)?|eucalyptus|plants?)\b/i, 'leaves'],
  [/\bsnow(?:flakes?)?\b/i, 'snow'],
  [/\bstars?\b/i, 'stars'],
  [/\bwaves?\b/i, 'waves'],
];
const DECORATION = /\b(?:decorat\w*|ornaments?|paint(?:ed|ing)?)\b/i;

export function readWishes(instruction: string): Wishes {
  const words = Array.from(instruction.matchAll(/["“„«]([^"“”„«»]+)["”“»]/g), ([, text]) => text!.trim()).filter(Boolean);
  // What is to be written on the page says nothing of how it looks.
  const rest = instruction
    .replace(/["“„«][^"“”„«»]+["”“»]/g, ' ')
    // "Not dark, but warm"
    .replace(/(?:\b(?:not|no|nothing|without|never|less|instead of|rather than)|n['’]t)\b(?:(?!\bbut\b)[^,.;!?\n])*/gi, ' ');
  const ground = GROUNDS.find(([word]) => word.test(rest))?.[1];
  const number = ACROSS.exec(rest)?.[1]?.toLowerCase();
  const across = number ? NUMBERS.indexOf(number) + 1 || Number(number) : undefined;
  const motif = MOTIF_WORDS.find(([word]) => word.test(rest))?.[1];
  const isUnpaintable = !motif && DECORATION.test(rest);
  return {
    words,
    ground,
    across,
    motif,
    isUnpaintable,
    isUnderstood: words.length > 0 || !!ground || !!across || !!motif || isUnpaintable,
  };
}
