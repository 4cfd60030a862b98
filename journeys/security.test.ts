import { TOTP } from 'otpauth';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type {} from '#identity/bridges.ts';
import type {} from '#windows/bridges.ts';
import { PASSWORD, startPlatform } from './platform.ts';
import { passkeysOf, signIn, typePassword } from './signing-in.ts';

const platform = await startPlatform();
const SETTINGS = '/?embed=settings&window=1';

const signOut = (page: Page) => page.evaluate(() => window.zuntSignIn?.signOut());
const atOffice = (page: Page) => page.waitForURL('**/office', { waitUntil: 'commit' });

test('a member sets up every second step and comes in by each of them', async () => {
  const page = await platform.visit('member@zunt.example');
  await passkeysOf(page);
  await page.goto(SETTINGS);
  await page.getByRole('button', { name: 'Add this device' }).click();
  await page.getByText('Face ID / fingerprint is on for this device.').waitFor();
  await page.getByRole('button', { name: 'Add this device' }).click();
  await page.getByText('Face ID or fingerprint is already on for this account on this device.').waitFor();

  await page.getByRole('button', { name: 'Set up' }).click();
  const app = new TOTP({ secret: (await page.locator('[data-security-secret]').textContent())! });
  const code = page.getByLabel('6-digit code');
  await code.fill('000000');
  await page.keyboard.press('Enter');
  const wrong = page.getByText('This code is not right.');
  await wrong.waitFor();
  const [below, field] = [(await wrong.boundingBox())!, (await code.boundingBox())!];
  expect(below.y - (field.y + field.height)).toBeLessThan(30);
  await page.keyboard.type(app.generate());
  await page.keyboard.press('Enter');
  await page.locator('[data-security-backup-codes]:focus').waitFor();
  const backupCodes = await page.locator('[data-security-backup-codes] li').allTextContents();
  await page.getByRole('button', { name: 'I saved them' }).click();
  await page.getByText('Backup codes left: 10.').waitFor();

  await signOut(page);
  await signIn(page, 'member@zunt.example');
  await page.getByRole('button', { name: 'Use Face ID or fingerprint' }).click();
  await atOffice(page);

  const elsewhere = await platform.visit();
  // The app's next code: each lets in once, and this one's predecessor turned it on.
  for (const code of [app.generate({ timestamp: Date.now() + 30_000 }), backupCodes[0]!]) {
    await signIn(elsewhere, 'member@zunt.example');
    await elsewhere.getByLabel('Code from your authenticator app, or a backup code').fill(code);
    await elsewhere.getByRole('button', { name: 'Confirm' }).click();
    await atOffice(elsewhere);
  }
  const late = await platform.visit();
  await signIn(late, 'member@zunt.example');
  await late.getByLabel('Code from your authenticator app, or a backup code').fill(backupCodes[0]!);
  await late.keyboard.press('Enter');
  await late.getByText('This code is not right. Please try again.').waitFor();
  await elsewhere.goto(SETTINGS);
  await elsewhere.getByText('Backup codes left: 9.').waitFor();

  const mac = await platform.visit();
  await mac.addInitScript(() => {
    window.zuntDesktop = { desktopShell: true };
    Object.defineProperty(navigator, 'platform', { value: 'MacIntel' });
  });
  await signIn(mac, 'member@zunt.example');
  const link = (await mac.getByRole('link', { name: '/phone-step#' }).getAttribute('href'))!;
  await mac.waitForFunction(() => document.querySelector<HTMLImageElement>('[data-second-step-phone]')!.naturalWidth > 0);
  await platform.next({ path: '/auth/phone-step/options', count: 2, status: 503, body: { error: 'Busy.' } });
  await page.goto(link);
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByText('Anna Berg is signing in on ').waitFor();
  for (const path of ['/auth/phone-step', '/auth/sign-in/phone/status']) await platform.next({ path, drop: true });
  await page.getByRole('button', { name: 'Use Face ID or fingerprint' }).click();
  await page.getByRole('heading', { name: 'Confirmed' }).waitFor();
  await atOffice(mac);
});

test('a new password signs out the other device and keeps this one', async () => {
  const here = await platform.visit('second@zunt.example');
  const there = await platform.visit('second@zunt.example');
  await here.goto(SETTINGS);
  await here.getByRole('button', { name: 'Change password' }).first().click();
  await here.getByLabel('Current password').fill(PASSWORD);
  await here.getByLabel('New password (min. 8)').fill('seven quiet boats');
  await here.getByLabel('Repeat new password').fill('seven quiet boats');
  await here.getByRole('button', { name: 'Save new password' }).click();
  await here.getByText('Your new password is saved. Your other devices are signed out; this one stays signed in.').waitFor();
  await here.reload();
  await here.getByRole('button', { name: 'Change password' }).first().waitFor();
  await there.goto('/');
  await there.waitForURL('**/register?next=*');
  await signIn(there, 'second@zunt.example', 'seven quiet boats');
  await atOffice(there);
});

test('the bank invites a workstation, its administrator approves it there and comes in with a code', async () => {
  const bank = await platform.visit();
  await bank.goto('/access/desk');
  await bank.getByRole('button', { name: 'Invite' }).click();
  const invitation = (await bank.locator('.invitation').getAttribute('href'))!;

  const workstation = await platform.visit();
  await workstation.goto(invitation);
  await workstation.getByRole('link', { name: 'Sign in' }).click();
  await typePassword(workstation, 'admin@zunt.example');
  await workstation.waitForURL(invitation);
  await workstation.getByRole('button', { name: 'Approve this workstation' }).click();
  await workstation.getByRole('link', { name: 'Open private bank desk' }).click();
  await workstation.getByText('Set up Face ID or an authenticator app in your ZUNT security settings.').waitFor();

  const connecting = workstation.url();
  await workstation.goto(SETTINGS);
  await workstation.getByRole('button', { name: 'Set up' }).click();
  const app = new TOTP({ secret: (await workstation.locator('[data-security-secret]').textContent())! });
  await workstation.getByLabel('6-digit code').fill(app.generate());
  await workstation.getByRole('button', { name: 'Turn on' }).click();
  await workstation.locator('[data-security-backup-codes]').waitFor();
  await workstation.goto(connecting);
  await workstation.locator('[name=code]:focus').waitFor();
  await workstation.keyboard.type(app.generate({ timestamp: Date.now() + 30_000 }));
  await workstation.getByText('Pavel Novák is in, from Front desk.').waitFor();
  expect(new URL(workstation.url()).hostname).toBe('bank.localhost');
});
