// A house without example data, from its first start on.
import type { APIRequestContext, Page } from 'playwright';
import { expect, test, vi } from 'vitest';
import { startPlatform } from './platform.ts';
import { typePassword } from './signing-in.ts';

const settings: Record<string, string> = { EXAMPLE_DATA: 'no' };
const platform = await startPlatform({ settings });
const headers = { Origin: platform.address };
const ADMIN = 'admin@zuvedizuz.example';
const BANK = 'api/bank/holvant';

/** Opens the link that the server printed, or an administrator gave, and chooses a password behind it. */
async function activate(link: string, password: string): Promise<Page> {
  const page = await platform.visit();
  await page.goto(link);
  await page.locator('[data-change-password-new]').fill(password);
  await page.getByRole('button', { name: 'Save and continue' }).click();
  await page.waitForURL('**/office');
  return page;
}
const printedLink = (): Promise<string> =>
  vi.waitFor(() => /comes in once by (\S+)/.exec(platform.said())?.[1] ?? Promise.reject(new Error('No link yet')));

async function send({ request }: Page, path: string, data: object = {}, method = 'POST') {
  const answer = await request.fetch(path, { method, data, headers });
  const body = await answer.json();
  expect([path, answer.status(), body.error]).toEqual([path, 200, undefined]);
  return body;
}
const read = async ({ request }: { request: APIRequestContext }, path: string) => (await request.get(path)).json();

/** An administrator makes a mailbox; gives the link into it. */
async function makeMailbox(admin: Page, id: string, profile: { displayName: string; senderAddress: string; authorizedUsers?: string[] }) {
  const { revisions } = await read(admin, '/admin/api/config');
  const whole = { enabled: true, authorizedUsers: [profile.senderAddress], organizationId: 'zunt', ...profile };
  await send(admin, `/admin/api/profiles/${id}`, { profile: whole, revision: revisions.profiles, password: 'nobody knows 1' }, 'PUT');
  const { activation } = await send(admin, `/admin/api/profiles/${id}/invitation`, { reset: false, existing: false, requestId: id });
  return activation.activationUrl as string;
}

test('an administrator lets two colleagues in; they share a mailbox, found a company, forget a password, and leave', async () => {
  const admin = await activate(await printedLink(), 'first garden 1');
  const lena = await activate(
    await makeMailbox(admin, 'lena-huber', { displayName: 'Lena Huber', senderAddress: 'lena@zuvedizuz.example' }),
    'quiet river 42',
  );
  const otto = await activate(
    await makeMailbox(admin, 'otto-lang', { displayName: 'Otto Lang', senderAddress: 'otto@zuvedizuz.example' }),
    'orange kite 5',
  );
  await makeMailbox(admin, 'support-team', {
    displayName: 'ZUNT Support',
    senderAddress: 'support@zuvedizuz.example',
    authorizedUsers: ['support@zuvedizuz.example', 'lena@zuvedizuz.example', 'otto@zuvedizuz.example'],
  });

  // What somebody writes to the team reaches both; each still has a mailbox of their own first.
  const mail = {
    profile: 'lena-huber',
    to: 'support@zuvedizuz.example',
    subject: 'A broken lamp',
    body: 'In hall 2',
    confirmation_phrase: 'SEND MAIL',
  };
  expect(await send(lena, '/api/mail/send', mail)).toMatchObject({ sent: 1 });
  const mailboxes = async (page: Page) => (await read(page, '/api/mailboxes')).mailboxes.map(({ id }: { id: string }) => id);
  expect([await mailboxes(lena), await mailboxes(otto)]).toEqual([
    ['lena-huber', 'support-team'],
    ['otto-lang', 'support-team'],
  ]);
  await otto.goto('/?app=1');
  await otto.getByText('A broken lamp').first().waitFor();

  // Lena's company: its fees come from her account.
  const { account } = await send(admin, `/admin/${BANK}/accounts`, {
    holderEmail: 'lena@zuvedizuz.example',
    holderName: 'Lena Huber',
    type: 'private',
    currency: 'EUR',
    requestId: 'a1',
  });
  const deposit = { debit: 'gl:cash', credit: `acc:${account}`, amount: '2000', date: '2026-12-01', text: 'Deposit', reference: '' };
  await send(admin, `/admin/${BANK}/bookings`, deposit);
  const REGISTER = '/marketplace/api/corporate';
  const { open } = await send(lena, `${REGISTER}/applications`, {
    applicant: {
      name: 'Lena Huber',
      email: 'lena@zuvedizuz.example',
      street: 'Ring 1',
      postalCode: '1010',
      city: 'Vienna',
      country: 'AT',
      phones: [{ label: 'mobile', value: '+43 660 123' }],
    },
    data: { issuer: 'Huber Lamps', legalForm: 'Public limited company (PLC)', isic: '35', description: 'Lamps' },
    companyEmail: { name: 'huber-lamps', domain: 'zuvedizuz.example' },
    requestId: 'company',
  });
  const capital = { currency: 'CHF', shares: '100000', nominal: '1.00', shareType: 'Ordinary shares' };
  const { applications } = await send(
    lena,
    `${REGISTER}/applications/${open}`,
    { capital, holders: [{ contactId: 'self', shares: '100000' }] },
    'PUT',
  );
  const { no } = applications.find(({ id }: { id: string }) => id === open);
  const { paying } = await read(lena, REGISTER);
  const fees = { from: account, to: paying.transfer.iban, amount: '1599.00', reference: no, text: '', requestId: 'fees' };
  await send(lena, `/marketplace/${BANK}/me/transfers`, fees);
  const project = { fileName: 'plan.txt', contentBase64: 'cGxhbg==' };
  const { companies, created } = await send(lena, `${REGISTER}/formation`, { application: open, project });
  expect(companies.find(({ id }: { id: string }) => id === created)).toMatchObject({ no });

  // The only administrator forgets the password. A start with the setting lets them in again.
  settings.ADMINISTRATOR = ADMIN;
  await platform.restart();
  const again = await activate(await printedLink(), 'second garden 2');
  await platform.restart();
  await again.goto('/register');
  expect(platform.said()).not.toContain('comes in once by');

  // Otto leaves: nothing of the house opens for him any more, and what is written to him is refused.
  const { revisions } = await read(again, '/admin/api/config');
  await send(again, '/admin/api/profiles/otto-lang', { revision: revisions.profiles }, 'DELETE');
  expect((await read(otto, '/api/mailboxes')).mailboxes).toEqual([]);
  const accounts = {
    firstName: 'Accounts',
    alias: 'accounts',
    divisionCategory: 'fashion',
    password: 'b c d 4567',
    passwordRepeat: 'b c d 4567',
  };
  expect((await otto.request.post('/api/zuvedizuz/activate', { data: accounts, headers })).status()).toBe(403);
  // The page that he has open learns of it by itself.
  await otto.getByText('Your mailbox was closed.').first().waitFor();
  expect(await otto.getByText('A broken lamp').count()).toBe(0);
  // What is his own stays within his reach.
  await otto.goto('/?embed=contacts');
  await otto.getByRole('button', { name: 'Identity', exact: true }).click();
  await otto.getByRole('heading', { name: 'Legal details' }).waitFor();
  expect((await lena.request.post('/api/mail/send', { data: { ...mail, to: 'otto@zuvedizuz.example' }, headers })).status()).toBe(422);
  const page = await platform.visit();
  await page.goto('/register');
  await typePassword(page, 'lena@zuvedizuz.example', 'quiet river 42');
  await page.waitForURL('**/office');
});
