import { expect, test } from 'vitest';
import { testPlatform } from '../../platform.fixture.ts';
import { refuse } from '../refusal.ts';
import { readFields, text } from './fields.ts';
import { once } from './once.ts';

const { app, platform, signedIn } = testPlatform();

test('a request that comes again is carried out once, for each person and place; a refused one can be tried again', async () => {
  let paid = 0;
  let isOpen = false;
  app.post('/api/pay/:shop', async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    return asked.json(once(asked, platform, requestId, () => (isOpen ? { paid: ++paid } : refuse(409, 'Closed.'))));
  });
  const [anna, jonas] = await Promise.all([signedIn('member@zunt.example'), signedIn('second@zunt.example')]);
  expect((await anna.post('/api/pay/a', { requestId: 'r' })).status).toBe(409);
  isOpen = true;
  const answers = [
    await anna.post('/api/pay/a', { requestId: 'r' }),
    await anna.post('/api/pay/a', { requestId: 'r' }),
    await anna.post('/api/pay/b', { requestId: 'r' }),
    await jonas.post('/api/pay/a', { requestId: 'r' }),
    await anna.post('/api/pay/a'),
    await anna.post('/api/pay/a'),
  ];
  expect(answers.map(({ body }) => body.paid)).toEqual([1, 1, 2, 3, 4, 5]);
});
