// What a shop's page may hold. Everything else that is sent is left out.
import { BLOCK_TYPES, type ShopPageDraft } from '#shop-editor/rules/record.ts';
import { type Field, flag, list, number, oneOf, optional, record, text, textUpTo } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';

const MOST_BLOCKS = 1000;
const FARTHEST = 200_000;

const length: Field<number> = (given, name) => Math.round(Math.min(FARTHEST, Math.max(0, number(given, name))));
const colour: Field<string> = (given, name) => {
  const value = text(given, name);
  return /^(?:#[\da-f]{6})?$/i.test(value) ? value : refuse(400, 'This colour could not be read.', { field: name });
};
const word = textUpTo(80);
const words = textUpTo(2000);
const address = textUpTo(400);

const placement = record({ x: length, y: length, w: length, h: length, size: optional(length), hidden: optional(flag) });

const block = record({
  id: word,
  type: oneOf(...BLOCK_TYPES),
  x: length,
  y: length,
  w: length,
  h: length,
  z: length,
  full: flag,
  background: colour,
  link: address,
  parked: optional(flag),
  plain: optional(flag),
  phone: optional(placement),
  tablet: optional(placement),
  src: optional(address),
  product: optional(word),
  image: optional(length),
  fit: optional(oneOf('cover', 'contain')),
  large: optional(flag),
  pictures: optional(list(address)),
  show: optional(length),
  scroll: optional(word),
  style: optional(word),
  variant: optional(word),
  label: optional(word),
  products: optional(list(word)),
  carousel: optional(word),
  files: optional(list(word)),
  download: optional(flag),
  columns: optional(length),
  rows: optional(length),
  view: optional(word),
  folder: optional(word),
  text: optional(words),
  size: optional(length),
  color: optional(colour),
  align: optional(oneOf('left', 'center', 'right')),
  bold: optional(flag),
  font: optional(word),
  art: optional(word),
  motion: optional(word),
  direction: optional(oneOf('forward', 'back')),
});

const fields = record({ background: colour, backdrop: optional(address), instruction: optional(words), blocks: list(block) });

export const shopPage: Field<ShopPageDraft> = (given, name) => {
  const page = fields(given, name);
  if (page.blocks.length > MOST_BLOCKS) refuse(400, `A page holds ${MOST_BLOCKS} blocks`);
  return page;
};
