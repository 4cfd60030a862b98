// A page laid out from pictures: one wide picture with the words over it, then rows, with a wide picture between them now and then.
import { darkColour } from '#shop-editor/rules/geometry.ts';
import type { BlockType, Box, ShopBlock } from '#shop-editor/rules/record.ts';
import { PAGE_WIDTH } from '#shop-editor/rules/screen-rule.ts';
import type { Look } from './looks.ts';

export interface Subject {
  path: string;
  look: Look | undefined;
  /** The product that the picture shows. */
  product?: string;
}

interface PagePlan {
  subjects: readonly Subject[];
  heading: string;
  line: string;
  ground: string;
  across: number;
  /** The path of a painted decoration. */
  decoration?: string;
  /** There are products to buy. */
  sells: boolean;
  newId(): string;
}

const EDGE = 120;
const GAP = 24;
const INNER = PAGE_WIDTH - 2 * EDGE;
const HERO = 600;
const WIDE = 1.6;
/** More stand in one gallery at the end. */
const MOST_ON_PAGE = 15;
const INK = '#2c2422';
const LIGHT_INK = '#fbf8f5';

/** The room that a text takes at most, in letters of the width that they have on the average. */
const textHeight = (text: string, width: number, size: number): number =>
  Math.ceil(Math.ceil(text.length / Math.floor(width / (size * 0.5))) * size * 1.25) + 8;
const isWide = ({ look }: Subject): boolean => !!look && look.proportion >= WIDE;
const inRows = <Item>(items: readonly Item[], across: number): Item[][] =>
  Array.from({ length: Math.ceil(items.length / across) }, (_, row) => items.slice(row * across, (row + 1) * across));

export function layOut({ subjects, heading, line, ground, across, decoration, sells, newId }: PagePlan): ShopBlock[] {
  const blocks: ShopBlock[] = [];
  const isDark = darkColour(ground);
  const put = (type: BlockType, box: Box, more: Partial<ShopBlock>): void => {
    blocks.push({ id: newId(), type, ...box, z: blocks.length + 1, full: false, background: '', link: '', ...more });
  };
  const say = (box: Box, text: string, size: number, more: Partial<ShopBlock>): void => {
    if (text) put('text', box, { text, size, align: 'left', bold: false, ...more });
  };
  const show = ({ path, product }: Subject, box: Box): void => {
    if (product) put('product', box, { product, fit: 'cover', ...(isDark && { background: LIGHT_INK }) });
    else put('picture', box, { src: path, fit: 'cover', large: true });
  };

  const hero = subjects.find((subject) => isWide(subject) && !subject.product);
  let y: number;
  if (hero) {
    const color = hero.look!.leftLight < 0.5 ? LIGHT_INK : INK;
    put('picture', { x: 0, y: 0, w: PAGE_WIDTH, h: HERO }, { src: hero.path, fit: 'cover', full: true });
    const high = textHeight(heading, 640, 80);
    say({ x: EDGE, y: 140, w: 640, h: high }, heading, 80, { color, font: 'book' });
    say({ x: EDGE, y: 140 + high + 16, w: 520, h: textHeight(line, 520, 24) }, line, 24, { color });
    y = HERO + 72;
  } else {
    const color = isDark ? LIGHT_INK : INK;
    const high = textHeight(heading, 1080, 84);
    const lineHigh = line && textHeight(line, 720, 24);
    say({ x: 180, y: 96, w: 1080, h: high }, heading, 84, { color, font: 'book', align: 'center' });
    say({ x: 360, y: 96 + high + 8, w: 720, h: lineHigh || 0 }, line, 24, { color, align: 'center' });
    y = 96 + high + (lineHigh || 0) + 56;
  }
  if (decoration) {
    put('picture', { x: 420, y, w: 600, h: 100 }, { src: decoration, fit: 'contain', plain: true });
    y += 148;
  }

  const others = subjects.filter((subject) => subject !== hero);
  const onPage = others.slice(0, MOST_ON_PAGE);
  const wide = onPage.filter((subject) => isWide(subject) && !subject.product);
  const rows = inRows(
    onPage.filter((subject) => !wide.includes(subject)),
    across,
  );
  const width = Math.floor((INNER - (across - 1) * GAP) / across);
  const height = Math.min(620, Math.round(width * 1.2));
  const showWide = (subject: Subject | undefined): void => {
    if (!subject) return;
    show(subject, { x: EDGE, y, w: INNER, h: 500 });
    y += 500 + GAP;
  };
  rows.forEach((row, index) => {
    const start = EDGE + Math.round((INNER - row.length * width - (row.length - 1) * GAP) / 2);
    row.forEach((subject, column) => void show(subject, { x: start + column * (width + GAP), y, w: width, h: height }));
    y += height + GAP;
    if (index % 2 === 1) showWide(wide.shift());
  });
  wide.forEach(showWide);

  const rest = others.slice(MOST_ON_PAGE).map(({ path }) => path);
  if (rest.length > 0) {
    put('gallery', { x: EDGE, y, w: INNER, h: 392 }, { pictures: rest, show: 3, scroll: 'hand', large: true, fit: 'cover' });
    y += 392 + GAP;
  }
  if (sells) put('checkout', { x: 620, y: y + 48, w: 200, h: 56 }, { label: 'Your basket', ...(isDark && { background: LIGHT_INK }) });
  return blocks;
}
