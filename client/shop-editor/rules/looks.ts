// The choices that a shop's texts and viewers have. The classes `sp-font-…`, `sp-art-…` and `sp-motion-…` of the shop's sheet draw them.

type Choices = readonly (readonly [value: string, label: string])[];

/** Empty is the house's own letters. */
export const FONTS: Choices = [
  ['', 'Inter'],
  ['book', 'Book'],
  ['display', 'Display'],
  ['hand', 'Hand'],
];

export const ARTS: Choices = [
  ['', 'Plain'],
  ['gold', 'Gold'],
  ['glaze', 'Glaze'],
  ['outline', 'Outline'],
  ['shadow', 'Shadow'],
  ['marker', 'Marker'],
  ['engraved', 'Engraved'],
];

export const MOTIONS: Choices = [
  ['', 'None'],
  ['shimmer', 'Shimmer'],
  ['float', 'Float'],
  ['glow', 'Glow'],
  ['rise', 'Rise'],
  ['fade', 'Fade in'],
  ['slide', 'Slide in'],
];

/** These come in once; the others run on. */
export const ENTRANCES: readonly string[] = ['rise', 'fade', 'slide'];

export const SCROLLS: Choices = [
  ['hand', 'By hand'],
  ['auto', 'By itself'],
  ['none', 'All in rows'],
];
