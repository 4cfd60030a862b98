// The form of a company's data, and how the register reads what was sent of it: exactly, or not at all.
import { NOMINAL_DECIMALS } from '#company/rules/conversion.ts';
import { NOMINAL, SHARES } from '#company/rules/numbers.ts';
import type { FormSection, RegisterFieldDef } from '#company/rules/records.ts';
import { dialOf } from '#contacts/rules/phone-numbers.ts';
import { readAmount, wantedAmount } from '#page/rules/amounts.ts';
import { refuse } from '../base/refusal.ts';
import { isDay } from '../base/requests/is-day.ts';
import { ISIC } from './isic.ts';

export const CURRENCIES = ['EUR', 'USD', 'GBP', 'CHF', 'CAD', 'AUD', 'NZD', 'AED', 'SAR', 'SGD', 'HKD', 'CNY'];

export const SECTIONS: FormSection[] = [
  {
    title: 'Company',
    fields: [
      { key: 'issuer', label: 'Name of the company', type: 'text', max: 120, required: true },
      { key: 'issuerShort', label: 'Short name', type: 'text', max: 35 },
      {
        key: 'legalForm',
        label: 'Legal form',
        type: 'select',
        options: [
          'Public limited company (PLC)',
          'Private limited company (Ltd)',
          'Joint-stock company (AG)',
          'Limited liability company (GmbH)',
          'European company (SE)',
          'Cooperative',
        ],
      },
      {
        key: 'institutionType',
        label: 'Kind of institution',
        type: 'select',
        options: ['Limited company', 'Partnership', 'Foundation', 'Fund', 'Public body'],
      },
      { key: 'institutionStatus', label: 'Status', type: 'select', options: ['Active', 'In formation', 'In liquidation'] },
      { key: 'companyNumber', label: 'Company number', type: 'text', max: 40 },
      { key: 'founded', label: 'Founded', type: 'date' },
      { key: 'lei', label: 'LEI', type: 'text', max: 20 },
    ],
  },
  {
    title: 'Seat',
    fields: [
      { key: 'street', label: 'Street', type: 'text', max: 160 },
      { key: 'postalCode', label: 'Postal code', type: 'text', max: 16, postal: { country: 'domicile', city: 'city' } },
      { key: 'city', label: 'City', type: 'text', max: 80 },
      { key: 'domicile', label: 'Country', type: 'country', required: true },
      { key: 'phone', label: 'Phone', type: 'phone', max: 40 },
      { key: 'email', label: 'Email', type: 'email', max: 254 },
    ],
  },
  {
    title: 'Share capital',
    fields: [
      { key: 'currency', label: 'Currency', type: 'currency', required: true },
      { key: 'shares', label: 'Shares', type: 'shares', max: 30, required: true },
      { key: 'nominal', label: 'Nominal value of a share', type: 'nominal', max: 20, required: true },
      { key: 'shareType', label: 'Kind of shares', type: 'select', options: ['Ordinary shares', 'Preference shares', 'Registered shares'] },
    ],
  },
  {
    title: 'What it does',
    fields: [
      { key: 'isic', label: 'Industry', type: 'isic' },
      { key: 'description', label: 'Description', type: 'textarea', max: 2000 },
    ],
  },
];

export const FORM_FIELDS = SECTIONS.flatMap(({ fields }) => fields);

const DIVISIONS = new Set(ISIC.flatMap(({ divisions }) => divisions.map(({ code }) => code)));

/** The values that were sent, field by field, as the register keeps them. What the form does not have is left aside. */
export function readData(sent: Record<string, unknown>): Record<string, string> {
  const read: Record<string, string> = {};
  for (const field of FORM_FIELDS) {
    const value = Object.hasOwn(sent, field.key) ? sent[field.key] : undefined;
    if (value === undefined) continue;
    if (typeof value !== 'string') refuse(400, 'This request could not be read.', { field: field.key });
    read[field.key] = readValue(field, value.trim());
  }
  return read;
}

/** A company cannot be kept without these. */
export function requireData(data: Record<string, string>): void {
  const missing = FORM_FIELDS.find(({ key, required }) => required && !data[key]);
  if (missing) refuse(400, `Fill in: ${missing.label}`, { field: missing.key });
}

function readValue(field: RegisterFieldDef, value: string): string {
  if (!value) return '';
  const odd = (words: string): never => refuse(400, `${field.label}: ${words}`, { field: field.key });
  if (field.max && value.length > field.max) odd(`at most ${field.max} characters`);
  switch (field.type) {
    case 'shares':
      return positive(readAmount(value, SHARES)) ?? odd(wantedAmount('write a whole number, such as 1000', value, SHARES));
    case 'nominal':
      return (
        positive(readAmount(value, NOMINAL)) ??
        odd(wantedAmount(`write an amount above 0 with at most ${NOMINAL_DECIMALS} decimals, such as 0.50`, value, NOMINAL))
      );
    case 'currency':
      return CURRENCIES.includes(value) ? value : odd('choose one of the list');
    case 'country':
      return dialOf(value) ? value : odd('choose one of the list');
    case 'isic':
      return DIVISIONS.has(value) ? value : odd('choose one of the list');
    case 'select':
      return field.options?.includes(value) ? value : odd('choose one of the list');
    case 'date':
      return isDay(value) ? value : odd('choose a day');
    case 'email':
      return /^[^\s@]+@[^\s@]+$/.test(value) ? value : odd('write an address such as office@company.example');
    default:
      return value;
  }
}

const positive = (number: string | undefined): string | undefined => (number && /[1-9]/.test(number) ? number : undefined);
