import { expect, test } from 'vitest';
import { conversionPreview, dividedNominal } from './conversion.ts';

const data = { shares: '1000', nominal: '1.00', currency: 'EUR' };

test.each([
  ['1,000,000', '1 share becomes 1,000 · nominal EUR 0.001'],
  ['١٬٠٠٠٬٠٠٠', '1 share becomes 1,000 · nominal EUR 0.001'],
  ['1 000 000', '1 share becomes 1,000 · nominal EUR 0.001'],
  ['1,500', ''],
  ['1,000', ''],
  ['', ''],
  ['many', ''],
])('%j shares in place of 1,000: %j', (typed, text) => expect(conversionPreview(data, typed, 'en')).toBe(text));

test('without a count there is nothing to convert', () => expect(conversionPreview({ ...data, shares: undefined }, '10', 'en')).toBe(''));

test.each([
  ['1.00', 1000n, '0.001'],
  ['1', 4n, '0.25'],
  ['10.00', 2n, '5.00'],
  ['1.00', 3n, undefined],
  ['0.000001', 10n, undefined],
])('a nominal value of %s over %i is %s', (nominal, ratio, each) => expect(dividedNominal(nominal, ratio)).toBe(each));
