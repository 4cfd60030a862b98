// What a green certificate asks of a company.
import type { GreenSettings } from '#company-register/rules/green.ts';

const text = (key: string, label: string, required = true) => ({ key, label, type: 'text' as const, required });

export const GREEN_SETTINGS: GreenSettings = {
  fields: [
    text('company', 'Company'),
    text('project', 'Project'),
    text('sector', 'Industry field'),
    { key: 'country', label: 'Country', type: 'country', required: true },
    {
      key: 'framework',
      label: 'Framework',
      type: 'select',
      required: true,
      options: [
        'EU Taxonomy · Climate change mitigation',
        'EU Taxonomy · Water and marine resources',
        'ICMA Green Bond Principles',
        'Paris-aligned benchmark',
      ],
    },
    text('site', 'Site of the project', false),
    { key: 'effect', label: 'Expected effect', type: 'textarea', required: true, max: 1000 },
  ],
  kinds: [
    ['project', 'Green project'],
    ['asset', 'Green asset'],
    ['company', 'Green company'],
    ['bond', 'Green bond'],
  ],
  criteria: [
    { key: 'measured', label: 'The effect on the climate is measured every year', required: true },
    { key: 'harm', label: 'No significant harm to water, soil or nature', required: true },
    { key: 'labour', label: 'Safe work and fair pay along the supply chain', required: true },
    { key: 'waste', label: 'Materials are reused at the end of their life', required: false },
    { key: 'report', label: 'The use of proceeds is published', required: false },
  ],
  statuses: {
    draft: 'Draft',
    returned: 'Returned',
    review: 'With the lawyers',
    certified: 'Certified',
    revoked: 'Revoked',
    expired: 'Expired',
  },
  example: '/exchange/green/example.pdf',
};
