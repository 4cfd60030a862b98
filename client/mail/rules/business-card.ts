/** What stands on a business card, and in which colours. */
export interface BusinessCardLook {
  name: string;
  lines: string[];
  foot: string;
  ink: string;
  ground: string;
  accent: string;
}

type Colours = Pick<BusinessCardLook, 'ink' | 'ground' | 'accent'>;

/** The designs that a new one can have. */
export const CARD_COLOURS = {
  wine: { label: 'Wine', ink: '#f6eef0', ground: '#4d0c18', accent: '#d4667c' },
  paper: { label: 'Paper', ink: '#201e20', ground: '#f5f2f1', accent: '#7f172a' },
  night: { label: 'Night', ink: '#e9f1fb', ground: '#1b2f47', accent: '#7fa6d6' },
} satisfies Record<string, Colours & { label: string }>;
export type CardDesign = keyof typeof CARD_COLOURS;

/** A card as somebody writes it. */
export interface WrittenCard {
  name: string;
  lines: string[];
  foot: string;
  design: CardDesign;
}

export function lookOf({ name, lines, foot, design }: WrittenCard): BusinessCardLook {
  const { label: _, ...colours } = CARD_COLOURS[design];
  return { name, lines: lines.filter(Boolean), foot, ...colours };
}
