import { expect, test } from 'vitest';
import { type Field, flag, list, number, oneOf, optional, record, text, textUpTo } from './fields.ts';

const read = <Value>(field: Field<Value>, given: unknown): Value | string => {
  try {
    return field(given, 'it');
  } catch (failure) {
    return `refused ${(failure as { cause: { field: string } }).cause.field}`;
  }
};

test.each<[string, Field<unknown>, [given: unknown, read: unknown][]]>([
  [
    'a text',
    text,
    [
      ['a', 'a'],
      [undefined, ''],
      [null, ''],
      [true, 'refused it'],
      [3, 'refused it'],
      [['a'], 'refused it'],
    ],
  ],
  [
    'a short text',
    textUpTo(2),
    [
      ['ab', 'ab'],
      ['abc', 'refused it'],
    ],
  ],
  [
    'a flag',
    flag,
    [
      [true, true],
      [undefined, false],
      ['true', 'refused it'],
    ],
  ],
  [
    'a number',
    number,
    [
      [1.5, 1.5],
      ['1', 'refused it'],
      [undefined, 'refused it'],
      [Number.POSITIVE_INFINITY, 'refused it'],
    ],
  ],
  [
    'a choice',
    oneOf('a', 'b'),
    [
      ['b', 'b'],
      ['c', 'refused it'],
      [undefined, 'refused it'],
    ],
  ],
  [
    'a list',
    list(text),
    [
      [['a'], ['a']],
      [undefined, []],
      [['a', 1], 'refused it.1'],
      [{ length: 1 }, 'refused it'],
    ],
  ],
  [
    'a change',
    optional(text),
    [
      [undefined, undefined],
      [null, ''],
      [1, 'refused it'],
    ],
  ],
  [
    'a record',
    record({ toString: text, deep: record({ on: flag }) }),
    [
      [undefined, { toString: '', deep: { on: false } }],
      [{ deep: { on: 1 } }, 'refused it.deep.on'],
      [[], 'refused it'],
      ['a', 'refused it'],
    ],
  ],
])('%s', (_, field, cases) => {
  for (const [given, expected] of cases) expect(read(field, given)).toEqual(expected);
});
