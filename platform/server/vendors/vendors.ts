// Where members have their shops, and with which plan. Every member with a mailbox has one place; who sells has a shop of their own there.
import type { Vendor, VendorMembership } from '#memberships/rules/records.ts';
import { type Database, row, run } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, text } from '../base/requests/fields.ts';
import { isRegistered } from '../exchange/members.ts';
import { rightsOf } from '../shell/rights.ts';
import { openShop } from '../shops/new-shop.ts';

const VENDORS = '/api/vendor-membership/mine';
const OWN = 'own';
const BUILDINGS: [key: string, name: string][] = [
  ['tower-02', 'Tower 02'],
  ['harbour-hall', 'Harbour Hall'],
  ['lantern-arcade', 'Lantern Arcade'],
];
const PLANS = [
  { id: 'studio', name: 'Studio', month: 'EUR 29.00', year: 'EUR 290.00', features: ['One shop window', '50 products'] },
  {
    id: 'house',
    name: 'House',
    month: 'EUR 79.00',
    year: 'EUR 790.00',
    features: ['Three shop windows', 'Products without end', 'Press releases'],
  },
];

interface Kept {
  building: string;
  plan: string;
  period: 'month' | 'year';
}
const keptOf = (database: Database, person: string): Kept =>
  row<Kept>(database, 'select building, plan, period from vendor_places where owner = ?', person) ?? {
    building: BUILDINGS[0]![0],
    plan: '',
    period: 'month',
  };

export function vendorsOf(platform: Platform, person: Person): (Vendor & { buildingName: string })[] {
  if (!isRegistered(platform, person)) return [];
  const { building, plan: id, period } = keptOf(platform.database, person.id);
  const { productSeller, productSellerName } = rightsOf(platform, person.id);
  const plan = PLANS.find((one) => one.id === id);
  return [
    {
      id: OWN,
      status: 'active',
      number: 'V-01',
      name: productSellerName || person.name,
      building,
      buildingName: BUILDINGS.find(([key]) => key === building)?.[1] ?? '',
      ownShop: productSeller,
      // No payment is taken in this system.
      plan: plan ? { id, name: plan.name, period, price: plan[period], active: false, paidUntil: '', features: plan.features } : null,
    },
  ];
}

export const vendorPlaces: Subsystem = {
  name: 'vendor-places',
  tables: [
    `create table vendor_places (owner text primary key references people on delete cascade, building text not null, plan text not null default '',
       period text not null default 'month' check (period in ('month', 'year')));`,
  ],
  routes(app, platform) {
    const { database } = platform;
    const answer = (asked: Asked): Response =>
      asked.json({
        vendors: vendorsOf(platform, asked.get('person')).map(({ buildingName: _, ...vendor }) => vendor),
        applications: [],
        buildings: BUILDINGS,
        plans: PLANS.map(({ id, name }) => ({ id, name })),
      } satisfies VendorMembership);
    function change(asked: Asked, changed: (vendor: Vendor) => Partial<Kept>): Response {
      const person = asked.get('person');
      const vendor =
        vendorsOf(platform, person).find(({ id }) => id === asked.req.param('id')) ?? refuse(404, 'This shop is not among yours.');
      const { building, plan, period } = { ...keptOf(database, person.id), ...changed(vendor) };
      run(database, 'insert or replace into vendor_places values (?, ?, ?, ?)', person.id, building, plan, period);
      return answer(asked);
    }
    app.get(VENDORS, answer);
    app.put(`${VENDORS}/:id/building`, async (asked) => {
      const { building } = await readFields(asked, { building: text });
      return change(asked, ({ ownShop }) => {
        if (ownShop) refuse(409, 'A shop of its own stays in its building.');
        if (!BUILDINGS.some(([key]) => key === building)) refuse(400, 'Choose a building');
        return { building };
      });
    });
    app.put(`${VENDORS}/:id/plan`, async (asked) => {
      const { plan, period } = await readFields(asked, { plan: text, period: text });
      if (!PLANS.some(({ id }) => id === plan)) refuse(400, 'Choose a plan');
      return change(asked, ({ name }) => {
        openShop(database, asked.get('person'), name);
        return { plan, period: period === 'year' ? 'year' : 'month' };
      });
    });
  },
};
