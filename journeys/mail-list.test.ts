import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { startPlatform } from './platform.ts';

const platform = await startPlatform();

const mail = await platform.visit('member@zunt.example');
await mail.goto('/');
await mail.getByRole('button', { name: 'Mail', exact: true }).click();

/** One page serves all tests of this file; each begins with its inbox. */
async function openMail(): Promise<Page> {
  await folder(mail, 'Inbox');
  return mail;
}
const shown = (page: Page, count: RegExp | string) => page.locator('#messageTotal', { hasText: count }).waitFor();
const card = (page: Page, subject: string) => page.locator('.message-card', { hasText: subject });
const open = async (page: Page, subject: string) => {
  await card(page, subject).first().click();
  await page.getByRole('heading', { name: subject }).waitFor();
};
const folder = async (page: Page, name: string) => {
  await page.getByRole('complementary', { name: 'Mail folders' }).getByRole('button', { name }).click();
  await page.getByRole('heading', { name, exact: true }).waitFor();
  await shown(page, /^\d+ messages?$/);
};
const press = (page: Page, name: string) =>
  page.getByRole('toolbar', { name: 'Message' }).getByRole('button', { name, exact: true }).click();

test('the list shows all mailboxes or one, and remembers which; an unfinished folder completes itself', async () => {
  const page = await openMail();
  await card(page, 'Baustellenfotos Turm 02').waitFor();
  await card(page, 'Invoice 2026-118').waitFor();
  await page.getByRole('combobox', { name: 'Mailbox' }).selectOption({ label: 'Berg & Partner — anna.berg@zuvedizuz.example' });
  await card(page, 'Invoice 2026-118').waitFor({ state: 'detached' });
  await card(page, 'Baustellenfotos Turm 02').waitFor();
  await page.reload();
  await card(page, 'Invoice 2026-118').waitFor();
  expect(await card(page, 'Baustellenfotos Turm 02').count()).toBe(0);

  const whole = await page.locator('#messageTotal').textContent();
  await platform.demo('mail/filling', { profile: 'member', folder: 'inbox', answers: 1 });
  await page.getByRole('button', { name: 'Refresh' }).click();
  // Nobody knows how many there are until the folder is whole.
  await shown(page, /^$/);
  await shown(page, whole!);
  await page.getByRole('combobox', { name: 'Mailbox' }).selectOption('All my mailboxes');
});

test('a folder that was opened without a line comes once the device is online again', async () => {
  const page = await openMail();
  await page.context().setOffline(true);
  await page.getByRole('complementary', { name: 'Mail folders' }).getByRole('button', { name: 'Sent' }).click();
  await page.getByText('The service could not be reached.').waitFor();
  await page.context().setOffline(false);
  await shown(page, /^\d+ messages$/);
});

test('a message goes to the archive, to Deleted and for good, though an answer is lost on the way', async () => {
  const page = await openMail();
  const subject = 'Reference letter';
  await open(page, subject);
  const id = await card(page, subject).getAttribute('data-message-id');
  await platform.next({ path: `/api/mail/${id}/move`, method: 'POST', drop: true });
  await press(page, 'Archive');
  await page.getByText('Message archived').waitFor();
  await card(page, subject).waitFor({ state: 'detached' });

  await folder(page, 'Archive');
  expect(await card(page, subject).count()).toBe(1);
  await open(page, subject);
  await press(page, 'Delete');
  await page.getByText('Message moved to Deleted').waitFor();
  await folder(page, 'Deleted');
  await open(page, subject);
  await press(page, 'Delete for good');
  await page.getByText('Message permanently deleted').waitFor();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await shown(page, /^\d+ messages?$/);
  expect(await card(page, subject).count()).toBe(0);
});

test('ticked messages go together, and only those that the search shows', async () => {
  const page = await openMail();
  await page.getByRole('button', { name: 'Select' }).click();
  await page.getByRole('checkbox', { name: 'Select Invoice 2026-118' }).check();
  await page.getByRole('searchbox').click();
  await page.keyboard.type('market letter');
  await card(page, 'Invoice 2026-118').waitFor({ state: 'detached' });
  const found = await page.locator('.message-card').count();
  // What the search found lies over the list; the keyboard gets there all the same.
  await page.getByRole('checkbox', { name: 'All' }).press('Space');
  await page.getByRole('region', { name: 'Messages' }).getByRole('button', { name: 'Delete' }).press('Enter');
  await page.getByText(`${found} messages moved to Deleted`).waitFor();
  await page.getByRole('searchbox').fill('');
  await card(page, 'Invoice 2026-118').waitFor();
});

test('who was blocked stays out', async () => {
  const page = await openMail();
  await open(page, 'Devis pour la table de conférence');
  page.once('dialog', (question) => question.accept());
  await press(page, 'More');
  // A press on the mail's text puts the menu away.
  await page.locator('#messageBodyWrap').click();
  await page.locator('#readerMore').waitFor({ state: 'hidden' });
  await press(page, 'More');
  await page.getByRole('button', { name: 'Block sender' }).click();
  await page.getByText('etienne@atelier-dubois.example blocked').waitFor();
  await card(page, 'Devis pour la table').waitFor({ state: 'detached' });
  const from = { name: 'Étienne', address: 'etienne@atelier-dubois.example' };
  const to = 'anna.berg@zuvedizuz.example';
  expect(await platform.demo('mail', { to, from, subject: 'Encore moi', text: 'Bonjour' })).toEqual({ delivered: [], refused: [to] });
});

test('what is deleted in a message’s own window leaves the list behind it', async () => {
  const page = await openMail();
  const subject = 'Photos from the exhibition';
  const listed = page.locator('.message-card', { hasText: 'Aiko Tanaka' });
  await listed.click();
  await page.getByRole('heading', { name: subject }).waitFor();
  const id = await listed.getAttribute('data-message-id');
  const own = await page.context().newPage();
  await own.goto(`/?embed=message&profile=member&folder=inbox&message=${id}`);
  await own.getByRole('heading', { name: subject }).waitFor();
  await press(own, 'Delete');
  await listed.waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: subject }).waitFor({ state: 'hidden' });
});
