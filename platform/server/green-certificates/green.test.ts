import { expect, test } from 'vitest';
import type { GreenState } from '#company-register/rules/green.ts';
import type { ListingBankState } from '#exchange/rules/listing-records.ts';
import { testPlatform } from '../platform.fixture.ts';
import { GREEN_SETTINGS } from './settings.ts';

const { signedIn } = testPlatform();
const GREEN = '/marketplace/api/xchg/green';
const LISTINGS = '/marketplace/api/xchg/listings';

test('a certificate is issued by another lawyer than its applicant, linked to a security, and no longer in force once revoked', async () => {
  const [marta, jonas] = [await signedIn('third@zunt.example'), await signedIn('second@zunt.example')];
  const { fields, kinds, criteria } = GREEN_SETTINGS;
  const application = {
    data: Object.fromEntries(fields.map(({ key, options }) => [key, options?.[0]?.[0] ?? 'Quay'])),
    kinds: [kinds[0]![0]],
    criteria: {},
    declared: true,
  };
  const applied: GreenState = (await marta.post(GREEN, { ...application, requestId: 'one' })).body;
  const id = applied.open!;
  expect((await marta.post(GREEN, { ...application, requestId: 'one' })).body.open).toBe(id);
  expect((await marta.post(`${GREEN}/${id}/submit`, {})).status).toBe(422);
  const met = Object.fromEntries(criteria.map(({ key }) => [key, { met: true, note: '' }]));
  await marta.post(`${GREEN}/${id}`, { ...application, criteria: met }, {}, 'PUT');
  // The second is the first one's, whose answer was lost.
  for (const requestId of ['sent', 'sent'])
    expect((await marta.post(`${GREEN}/${id}/submit`, { requestId })).body.mine[0].status).toBe('review');
  expect((await marta.post(`${GREEN}/${id}`, application, {}, 'PUT')).status).toBe(409);
  expect((await marta.post(`${GREEN}/${id}/review`, { action: 'certify', checked: true })).status).toBe(403);

  const review = (body: object) => jonas.post(`${GREEN}/${id}/review`, body);
  expect((await review({ action: 'certify' })).status).toBe(422);
  expect((await review({ action: 'certify', checked: true })).status).toBe(200);
  expect((await review({ action: 'return', note: 'Too late' })).status).toBe(409);
  const { number, pdf } = ((await marta.get(GREEN)).body as GreenState).mine[0]!.certificate!;

  const listing: ListingBankState = (await marta.post(LISTINGS, { kind: 'bond', data: {}, requestId: 'two' })).body;
  const link = (who: typeof marta) => who.post(`${LISTINGS}/${listing.open}/green-certificate`, { number: number.toLowerCase() });
  expect((await link(jonas)).status).toBe(404);
  expect((await link(marta)).body.mine.find((one: { id: string }) => one.id === listing.open).data.greenNumber).toBe(number);

  // The answer to the first is lost.
  for (let time = 0; time < 2; time += 1)
    expect((await jonas.post(`${GREEN}/${id}/revoke`, { note: 'The turbines stand still' })).status).toBe(200);
  expect((await link(marta)).status).toBe(404);
  expect((await marta.get(pdf)).status).toBe(200);
});
