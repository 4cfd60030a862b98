// The road on which a company is formed: its steps, and the fields of each.
import type { CompanyApplication, FormSection, RegisterFieldDef } from '#company/rules/records.ts';

export const ROAD = ['Application', 'Contact + email', 'Shares and owners', 'Fees', 'Form'] as const;

type Status = CompanyApplication['status'];

/** The step at which an application stands; those before it are done. */
export const ROAD_AT: Readonly<Record<Status, number>> = { applied: 2, saved: 3, paid: 4, formed: 5 };

/** What the list of applications says. */
export const ROAD_STATUS: Readonly<Partial<Record<Status, string>>> = {
  applied: 'Applied · shares and owners next',
  saved: 'Not registered · fees by bank transfer',
  paid: 'Fees paid · form it',
};

const PLC_LABELS: Readonly<Record<string, string>> = { issuer: 'The name of the company', description: 'The project of the company' };

/** No application is taken without these. */
export const NEEDED = ['issuer', 'legalForm', 'isic', 'description'];

/** Some fields of the register's form, in its order, as the road names them. */
export const fieldsOf = (sections: readonly FormSection[], keys: readonly string[]): RegisterFieldDef[] =>
  sections
    .flatMap(({ fields }) => fields)
    .filter(({ key }) => keys.includes(key))
    .map((field) => ({ ...field, label: PLC_LABELS[field.key] ?? field.label, required: field.required || NEEDED.includes(field.key) }));

export const APPLICANT: readonly RegisterFieldDef[] = [
  { key: 'applicantName', label: 'Your name', type: 'text', max: 120, required: true },
  { key: 'applicantStreet', label: 'Street', type: 'text', max: 160, required: true },
  {
    key: 'applicantPostalCode',
    label: 'Postal code',
    type: 'text',
    max: 16,
    required: true,
    postal: { country: 'applicantCountry', city: 'applicantCity' },
  },
  { key: 'applicantCity', label: 'City', type: 'text', max: 80, required: true },
  { key: 'applicantCountry', label: 'Country', type: 'country', required: true },
  { key: 'applicantPhone', label: 'Phone', type: 'phone', max: 40, required: true },
  { key: 'applicantPhone2', label: 'Second phone', type: 'phone', max: 40 },
];

/** The fields of the `n`th owner who is registered here. */
export const OWNER = (n: number): RegisterFieldDef[] => [
  { key: `holderName-${n}`, label: 'Name', type: 'text', max: 120, required: true },
  { key: `holderEmail-${n}`, label: 'Email', type: 'email', max: 254 },
  { key: `holderStreet-${n}`, label: 'Street', type: 'text', max: 160, required: true },
  {
    key: `holderPostalCode-${n}`,
    label: 'Postal code',
    type: 'text',
    max: 16,
    required: true,
    postal: { country: `holderCountry-${n}`, city: `holderCity-${n}` },
  },
  { key: `holderCity-${n}`, label: 'City', type: 'text', max: 80, required: true },
  { key: `holderCountry-${n}`, label: 'Country', type: 'country', required: true },
  { key: `holderPhone-${n}`, label: 'Phone', type: 'phone', max: 40 },
  { key: `holderShares-${n}`, label: 'Shares', type: 'shares', required: true },
];

export interface RoadSetup {
  /** On these the company's new email can be made. */
  domains: string[];
  /** The member's own addresses. */
  own: string[];
}
