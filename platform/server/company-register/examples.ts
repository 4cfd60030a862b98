// What a visitor finds filled in: a company on its way, and one that exists already.
import type { ExampleApplication, RegisterPageConfig } from '#company-register/rules/page-config.ts';
import { BOARD } from '../companies/board.ts';
import { type Company, EMPTY_COMPANY } from '../companies/store.ts';
import { dueLater } from '../exchange/examples.ts';
import { STANDARDS, STATUSES, TEMPLATES } from '../exchange/templates.ts';
import { GREEN_SETTINGS } from '../green-certificates/settings.ts';

const HOLDERS: ExampleApplication['holders'] = [
  { name: 'Anna Berg', email: 'anna.berg@velasund.example', address: 'Lindengasse 14, 1070 Vienna, Austria', shares: '60000' },
  { name: 'Jonas Weber', email: 'jonas.weber@velasund.example', address: 'Kaistrasse 3, 20457 Hamburg, Germany', shares: '25000' },
  { name: 'Quillmark Paper', email: 'office@quillmark.example', address: 'Mill Lane 8, LS1 4AP Leeds, United Kingdom', shares: '15000' },
];

export const EXAMPLE_APPLICATION: ExampleApplication = {
  savedAt: '2026-11-30T09:41:00.000Z',
  applicant: {
    name: 'Anna Berg',
    email: 'anna.berg@velasund.example',
    street: 'Lindengasse 14',
    postalCode: '1070',
    city: 'Vienna',
    country: 'AT',
    phones: [{ label: 'mobile', value: '+43 660 555 01 20' }],
  },
  companyEmail: 'info@velasund.example',
  data: {
    issuer: 'Velasund Tidal',
    issuerShort: 'Velasund',
    legalForm: 'Public limited company (PLC)',
    isic: '35',
    description:
      'Velasund Tidal builds floating turbines for narrow sea passages. The first three are to supply a harbour town with electricity through the whole tide.',
    currency: 'CHF',
    shares: '100000',
    nominal: '1.00',
    shareType: 'Ordinary shares',
  },
  holders: HOLDERS,
};

export const EXAMPLE_COMPANY: Pick<ExampleApplication, 'data' | 'holders'> = {
  data: {
    issuer: 'Ostrelund Robotics',
    issuerShort: 'Ostrelund',
    legalForm: 'Joint-stock company (AG)',
    institutionType: 'Limited company',
    institutionStatus: 'Active',
    companyNumber: 'FN 402118 k',
    founded: '2019-03-14',
    street: 'Hafenweg 22',
    postalCode: '4020',
    city: 'Linz',
    domicile: 'AT',
    phone: '+43 732 555 0140',
    email: 'office@ostrelund.example',
    currency: 'EUR',
    shares: '70000',
    nominal: '1.00',
    shareType: 'Ordinary shares',
    isic: '28',
    description: 'Robots that load and unload ships without anybody having to enter the hold.',
  },
  holders: [
    { name: 'Marta Keller', email: 'marta.keller@ostrelund.example', address: 'Donaulände 7, 4020 Linz, Austria', shares: '45000' },
    {
      name: 'Lantern Kitchens',
      email: 'office@lantern.example',
      address: 'Café Lantern, Praterstrasse 9, 1020 Vienna, Austria',
      shares: '25000',
    },
  ],
};

export const EXAMPLE_GREEN: RegisterPageConfig['demo']['green'] = {
  data: {
    country: 'AT',
    company: 'Velasund Tidal',
    project: 'Three turbines in the harbour passage',
    sector: 'Electricity, gas, steam and air conditioning supply',
    framework: 'EU Taxonomy · Climate change mitigation',
  },
  kinds: ['Green project', 'Green asset'],
};

export const EXAMPLE_GREEN_APPLICATION: RegisterPageConfig['demo']['greenApplication'] = {
  data: { ...EXAMPLE_GREEN.data, site: 'Harbour passage, north pier', effect: 'Electricity for 4,200 homes without burning anything.' },
  kinds: ['project', 'asset'],
  criteria: Object.fromEntries(GREEN_SETTINGS.criteria.map(({ key }) => [key, { met: true, note: 'Project document, chapter 4' }])),
  declared: true,
};

export const EXAMPLE_PORTFOLIO: RegisterPageConfig['demo']['portfolio'] = {
  securitiesAccount: 'S-EXAMPLE',
  positions: [
    {
      ...{ account: 'S-EXAMPLE', shortName: 'VELASUND TID/SH', name: 'Velasund Tidal, ordinary shares', isin: 'ZZ0004418827', cusip: '' },
      ...{ qty: '60000', nominal: '60000', price: '1.5', currency: 'CHF', value: '90000', keeper: false },
    },
    {
      ...{ account: 'S-EXAMPLE', shortName: 'VELASUND TID/4.25 BD', name: 'Velasund 4.25 % Series 31', isin: 'ZZ0004418835', cusip: '' },
      ...{ qty: '20', nominal: '20000', price: '101.25', quotedIn: 'percent', currency: 'EUR', value: '20250', keeper: false },
    },
  ],
  cash: [{ currency: 'EUR', balance: '5000', available: '4200' }],
};

const ISSUER = { issuer: 'Velasund Tidal', domicile: 'AT', sector: 'Energy' };
const SECURITY = { currency: 'EUR', units: '10000', ...ISSUER };
export const SHEETS: RegisterPageConfig['sheets'] = {
  kinds: { asset: 'asset', bond: 'bond', commodity: 'commodity', future: 'future', cd: 'cd', crypto: 'token' },
  templates: TEMPLATES,
  standards: STANDARDS,
  statuses: STATUSES,
  contractKinds: ['asset', 'token'],
  deliveryKinds: ['commodity', 'future'],
  demo: {
    asset: { ...SECURITY, symbol: 'VTSA', name: 'Velasund turbine shares', refPrice: '25', network: 'Ethereum' },
    bond: {
      ...SECURITY,
      symbol: 'VT31',
      name: 'Velasund 4.25 % Series 31',
      nominal: '1000',
      couponRate: '4.25',
      couponsPerYear: '1',
      maturity: dueLater('2031-06-30'),
      refPrice: '100',
    },
    commodity: { ...SECURITY, symbol: 'VTKW', name: 'Tidal power, one megawatt hour', refPrice: '84', network: 'Ethereum' },
    future: {
      ...SECURITY,
      symbol: 'VTKF',
      name: 'Tidal power, June',
      refPrice: '86',
      underlying: 'Tidal power',
      contractSize: '10 MWh',
      maturity: dueLater('2027-06-30'),
    },
    cd: {
      ...SECURITY,
      symbol: 'VTCD',
      name: 'Velasund certificate of deposit',
      nominal: '1000',
      couponRate: '3',
      couponsPerYear: '1',
      maturity: dueLater('2028-06-30'),
      refPrice: '100',
    },
    crypto: { ...SECURITY, symbol: 'TIDE', name: 'Tide', refPrice: '1', network: 'Ethereum' },
    delivery: {
      commodity:
        'PROGRAMMED DELIVERY CONTRACT\n\nVelasund Tidal delivers one megawatt hour for each unit, on the day that its holder names.',
      future: 'PROGRAMMED DELIVERY CONTRACT\n\nVelasund Tidal delivers ten megawatt hours for each contract on the last day of June.',
    },
  },
};

export const EXAMPLE_HOLDERS = EXAMPLE_COMPANY.holders.map((holder) => ({ id: '', email: '', ...holder }));

/** The company whose reports everybody may read. It has no books, since nobody keeps them. */
export const exampleCompany = (): Company => ({
  id: 'example',
  no: 0,
  owner: '',
  updatedAt: Date.now(),
  kept: {
    ...EMPTY_COMPANY,
    data: EXAMPLE_COMPANY.data,
    board: BOARD,
  },
});
