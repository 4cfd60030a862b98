import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { accessibilityFindings } from './accessibility.ts';
import { PASSWORD, PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform();

async function openPanel(email: string, options?: Parameters<typeof platform.visit>[1]): Promise<Page> {
  const page = await platform.visit(email, options);
  await page.goto('/?embed=contacts&window=1');
  await page.getByRole('button', { name: 'Company', exact: true }).click();
  await page.locator('.company-form').waitFor();
  return page;
}
const press = (page: Page, name: string) => page.locator('#contactCompanyPanel').getByRole('button', { name, exact: true }).click();
const heard = (page: Page, words: string) => page.locator('.toast', { hasText: words }).waitFor();

test('a company is founded, books its capital once though the answer was lost, and pays its first salaries', async () => {
  const page = await openPanel('second@zunt.example');
  await page.getByLabel('Name of the company').fill('Harbour Tea');
  await page.getByRole('button', { name: /^Country .*none chosen/ }).click();
  await page.getByLabel('Search country').fill('aust');
  await page.getByRole('option', { name: 'Austria' }).click();
  await page.getByLabel('Shares *').fill('1,000');
  await page.getByLabel('Nominal value of a share').fill('1.00');
  await press(page, 'Save');
  await heard(page, 'Saved');

  // What is written and not saved counts as well.
  await page.getByLabel('Shares *').fill('2,000');
  await press(page, 'Capital paid in');
  await expect.poll(() => page.getByLabel('Debit').first().inputValue()).toBe('2000.00');
  await platform.next({ path: '/marketplace/api/corporate/*', method: 'POST', drop: true });
  await press(page, 'Post');
  await heard(page, 'Posted');
  expect(await page.locator('.journal-entry strong').allTextContents()).toEqual(['#1']);

  const today = new Date().toISOString().slice(0, 10);
  const employee = page.getByRole('form', { name: 'New employee' });
  await employee.getByLabel('Name').fill('Elena Rossi');
  await employee.getByLabel('Position').fill('Designer');
  await employee.getByLabel('Gross a month').fill('4,200.00');
  await employee.getByLabel('Start').fill(`${today.slice(0, 7)}-02`);
  const hours = employee.getByLabel('Hours a week');
  await hours.fill('');
  await hours.pressSequentially('38.5');
  await press(page, 'Add the employee');
  await employee.getByText('Write the hours a week as a whole number').waitFor();
  await hours.fill('38');
  await press(page, 'Add the employee');
  await heard(page, 'Employee added');
  await press(page, 'Payroll');
  await press(page, 'Run the payroll');
  await page.getByText('booked as #2').waitFor();
  expect(await page.locator('.company-run tbody th').first().textContent()).toMatch(/^Elena Rossi \(\d\d\/\d\d days\)$/);
  await press(page, 'Pay the salaries');
  await page.getByText('Paid the salaries · #3').waitFor();
  expect(await page.locator('.company-run').getByRole('button', { name: 'Reverse' }).count()).toBe(0);
  await expect.poll(() => page.locator('.journal-entry strong').allTextContents()).toEqual(['#3', '#2', '#1']);

  await page.reload();
  await page.getByRole('button', { name: 'Company', exact: true }).click();
  await expect.poll(() => page.locator('#companyChoice option:checked').textContent()).toContain('Harbour Tea');
});

test('half-typed data of a company stands there again for its person alone, and hides nothing that a colleague saved since', async () => {
  const page = await openPanel('member@zunt.example');
  const elsewhere = await openPanel('member@zunt.example');
  const company = (at = page) => at.getByRole('form', { name: 'Company data' });
  const city = (at = page) => company(at).locator('[name=city]');
  const holder = () => company().getByLabel('Name', { exact: true }).last();
  const save = (at = page) => company(at).getByRole('button', { name: 'Save' }).click();
  const signedInAs = async (email: string) => {
    const other = await page.context().newPage();
    await other.goto('/app');
    await other.getByRole('button', { name: 'Sign out' }).click();
    await page.waitForURL('**/register?next=*');
    await other.close();
    await page.request.post('/auth/sign-in', { data: { email, password: PASSWORD }, headers: { Origin: platform.address } });
    await page.goto('/?embed=contacts&window=1');
    await page.getByRole('button', { name: 'Company', exact: true }).click();
    await company().waitFor();
  };
  await city().fill('Graz');
  await holder().fill('Marta Lind');
  await page.getByLabel('Agenda').fill('A second workshop');
  await press(page, 'New company');
  await page.locator('[name=issuer]:focus').fill('Pier Coffee');
  await city(elsewhere).fill('Linz');
  await save(elsewhere);
  await heard(elsewhere, 'Saved');

  await signedInAs('second@zunt.example');
  await press(page, 'New company');
  expect(await page.getByLabel('Name of the company').inputValue()).toBe('');

  await signedInAs('member@zunt.example');
  expect([await city().inputValue(), await holder().inputValue()]).toEqual(['Graz', 'Marta Lind']);
  expect(await page.getByLabel('Agenda').inputValue()).toBe('A second workshop');
  await save();
  const question = page.getByRole('dialog', { name: 'Changed twice' });
  await question.getByLabel('Theirs: Linz').check();
  await question.getByRole('button', { name: 'Save' }).click();
  await heard(page, 'Saved');
  await press(page, 'New company');
  expect(await page.getByLabel('Name of the company').inputValue()).toBe('Pier Coffee');
});

test('of the payroll’s rates each window saves what was changed there', async () => {
  const page = await openPanel('member@zunt.example');
  const elsewhere = await openPanel('member@zunt.example');
  const rates = (at: Page) => at.getByRole('form', { name: 'Rates' });
  for (const at of [page, elsewhere]) await press(at, 'Rates');
  await rates(page).locator('[name=employee]').fill('12.5');
  await press(page, 'Payroll');
  await rates(elsewhere).locator('[name=employer]').fill('23');
  await press(elsewhere, 'Save the rates');
  await heard(elsewhere, 'Rates saved');
  // Somebody comes back to the window.
  const answered = page.waitForResponse('**/payroll');
  await page.evaluate(() => void dispatchEvent(new Event('focus')));
  await answered;
  await press(page, 'Run the payroll');
  await heard(page, 'Rates saved');
  await page.reload();
  await page.getByRole('button', { name: 'Company', exact: true }).click();
  await press(page, 'Rates');
  for (const [name, rate] of [
    ['employee', '12.5'],
    ['employer', '23'],
  ])
    expect(await rates(page).locator(`[name=${name}]`).inputValue()).toBe(rate);
  // Whoever closes the window over changed ones is asked.
  await rates(page).locator('[name=employee]').fill('13');
  page.once('dialog', (question) => question.dismiss());
  await page.locator('#contactIncubatorClose').click();
  expect(await rates(page).locator('[name=employee]').inputValue()).toBe('13');
});

test('everything in the panel can be reached, read and named, also on a phone', async () => {
  const page = await openPanel('member@zunt.example');
  await page.locator('.journal-entry').first().waitFor();
  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 300, height: 700 } });
  const upload = page.locator('.company-upload').last();
  await upload.getByLabel('File').setInputFiles({ name: 'scan.png', mimeType: 'image/png', buffer });
  await upload.getByRole('button', { name: 'Upload' }).click();
  await page.locator('.company-card', { hasText: 'scan.png' }).getByRole('button', { name: 'View' }).click();
  await expect.poll(async () => (await page.getByAltText('scan.png', { exact: true }).boundingBox())?.height).toBe(700);
  expect(await accessibilityFindings(page)).toEqual([]);

  const phone = await openPanel('member@zunt.example', PHONE);
  await phone.locator('.journal-entry').first().waitFor();
  expect(await accessibilityFindings(phone)).toEqual([]);
  expect(await phone.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
  const body = phone.locator('#companyBody');
  expect(await body.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  const shares = phone.locator('.company-holder').getByLabel('Shares').first();
  await shares.fill('1,000,000,000');
  expect(await shares.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  // A step back gives the list its place again.
  await phone.goBack();
  await phone.locator('.contact-row').first().waitFor();
  await phone.getByRole('button', { name: 'Company', exact: true }).click();
  await phone.locator('#companyChoice').waitFor();
});
