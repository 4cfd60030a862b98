// Example rates by country. They are near enough to try the payroll with, and for no real pay.
import type { PayrollSettings, PayrollTemplate } from '#company/rules/payroll.ts';

export const TEMPLATES: PayrollTemplate[] = [
  {
    key: 'austria',
    label: 'Austria 2026',
    currency: 'EUR',
    employee: '18.12',
    employer: '21.03',
    deduction: '0',
    deductionCap: '0.00',
    allowance: '132.00',
    brackets: [
      ['13539.00', '0'],
      ['21992.00', '20'],
      ['36458.00', '30'],
      ['70365.00', '40'],
      ['104859.00', '48'],
      ['1000000.00', '50'],
      ['', '55'],
    ],
  },
  {
    key: 'germany',
    label: 'Germany 2026',
    currency: 'EUR',
    employee: '21.1',
    employer: '21.1',
    deduction: '0',
    deductionCap: '0.00',
    allowance: '1230.00',
    brackets: [
      ['12348.00', '0'],
      ['17799.00', '19'],
      ['69878.00', '33'],
      ['277825.00', '42'],
      ['', '45'],
    ],
  },
  {
    key: 'switzerland',
    label: 'Switzerland 2026',
    currency: 'CHF',
    employee: '6.4',
    employer: '6.4',
    deduction: '3',
    deductionCap: '4000.00',
    allowance: '0.00',
    brackets: [
      ['18500.00', '0'],
      ['50000.00', '6'],
      ['100000.00', '13'],
      ['', '20'],
    ],
  },
  {
    key: 'uk',
    label: 'United Kingdom 2026',
    currency: 'GBP',
    employee: '8',
    employer: '15',
    deduction: '0',
    deductionCap: '0.00',
    allowance: '12570.00',
    brackets: [
      ['37700.00', '20'],
      ['125140.00', '40'],
      ['', '45'],
    ],
  },
  {
    key: 'plain',
    label: 'One rate',
    employee: '10',
    employer: '10',
    deduction: '0',
    deductionCap: '0.00',
    allowance: '0.00',
    brackets: [['', '20']],
  },
];

const BY_COUNTRY: Record<string, string> = { AT: 'austria', DE: 'germany', CH: 'switzerland', GB: 'uk' };

/** The rates of a company that has chosen none. */
export function usualSettings(domicile = ''): PayrollSettings {
  const { key, label: _, ...rates } = TEMPLATES.find((one) => one.key === BY_COUNTRY[domicile]) ?? TEMPLATES.at(-1)!;
  return { template: key, ...rates };
}
