// Where companies are formed, and the officers that a formed company is given.
import type { FormationZone, Officer } from '#company/rules/records.ts';

export const ZONE: FormationZone = {
  name: 'ZUNT Land Free Zone',
  register: 'Register of the ZUNT Land Free Zone',
  address: 'Lantern Quay 2',
  postalCode: '1020',
  city: 'Vienna',
  countryName: 'Austria',
};

export const BOARD: Officer[] = [
  { aicr: 'ceo', title: 'Chief Executive Officer', name: 'Adrian Holt', focus: 'Strategy and the company’s direction' },
  { aicr: 'cfo', title: 'Chief Financial Officer', name: 'Vera Lindt', focus: 'Books, payroll and reports' },
  { aicr: 'coo', title: 'Chief Operating Officer', name: 'Mira Sund', focus: 'Daily work, suppliers and quality' },
  { aicr: 'cto', title: 'Chief Technology Officer', name: 'Tomas Reval', focus: 'Technology and its safety' },
  { aicr: 'clo', title: 'Chief Legal Officer', name: 'Ines Falk', focus: 'Contracts, filings and the register' },
];
