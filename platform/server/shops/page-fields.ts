// What a shop's page may hold. Everything else that is sent is left out.
import { BLOCK_KINDS, BLOCK_TYPES, FIELD_SHAPES, type FieldShape } from '#shop-editor/rules/block-kinds.ts';
import { LEAST_SIDE, type ShopBlock, type ShopPageDraft } from '#shop-editor/rules/record.ts';
import { PAGE_WIDTH } from '#shop-editor/rules/screen-rule.ts';
import { refuse } from '../base/refusal.ts';
import { type Field, flag, list, number, oneOf, optional, record, text, textUpTo } from '../base/requests/fields.ts';

const MOST_BLOCKS = 1000;
/** Pictures, products and documents of all its blocks. */
const MOST_SHOWN = 20_000;
const FARTHEST = 200_000;

const between =
  (least: number, most: number): Field<number> =>
  (given, name) =>
    Math.round(Math.min(most, Math.max(least, number(given, name))));
const length = between(0, FARTHEST);
const colour: Field<string> = (given, name) => {
  const value = text(given, name);
  return /^(?:#[\da-f]{6})?$/i.test(value) ? value : refuse(400, 'This colour could not be read.', { field: name });
};
const word = textUpTo(80);
const words = textUpTo(2000);
const address = textUpTo(400);

const placement = record({ x: length, y: length, w: length, h: length, size: optional(length), hidden: optional(flag) });

const SHAPES: Record<Extract<FieldShape, string>, Field<unknown>> = {
  word,
  words,
  address,
  colour,
  number: length,
  flag,
  'list of words': list(word),
  'list of addresses': list(address),
};
const fieldOf = (shape: FieldShape): Field<unknown> =>
  typeof shape === 'string' ? SHAPES[shape] : 'most' in shape ? between(1, shape.most) : oneOf(...shape);

const common = record({
  id: word,
  type: oneOf(...BLOCK_TYPES),
  x: length,
  y: length,
  w: between(LEAST_SIDE, PAGE_WIDTH),
  h: between(LEAST_SIDE, FARTHEST),
  z: length,
  full: flag,
  background: colour,
  link: address,
  parked: optional(flag),
  plain: optional(flag),
  phone: optional(placement),
  tablet: optional(placement),
});
/** What a block of each kind holds of its own. */
const own = Object.fromEntries(
  BLOCK_TYPES.map((type) => [
    type,
    record(Object.fromEntries(BLOCK_KINDS[type].fields.map((name) => [name, optional(fieldOf(FIELD_SHAPES[name]))]))),
  ]),
);
const block: Field<ShopBlock> = (given, name) => {
  const read = common(given, name);
  return { ...read, ...own[read.type]!(given, name) };
};

const fields = record({ background: colour, backdrop: optional(address), instruction: optional(words), blocks: list(block) });

export const shopPage: Field<ShopPageDraft> = (given, name) => {
  const page = fields(given, name);
  if (page.blocks.length > MOST_BLOCKS) refuse(400, `A page holds ${MOST_BLOCKS} blocks`);
  const shown = page.blocks.reduce(
    (sum, { pictures = [], products = [], files = [] }) => sum + pictures.length + products.length + files.length,
    0,
  );
  if (shown > MOST_SHOWN) refuse(400, `A page shows ${MOST_SHOWN} pictures, products and documents`);
  return page;
};
