import type { CDPSession, Page } from 'playwright';
import { PASSWORD } from './platform.ts';

/** Fields that are guarded against the browser's own filling take text only once they are touched. */
export async function type(page: Page, field: string, text: string): Promise<void> {
  await page.locator(field).click();
  await page.locator(field).fill(text);
}

export async function typePassword(page: Page, email: string, password = PASSWORD): Promise<void> {
  await type(page, '#email', email);
  await type(page, '#password', password);
  await page.getByRole('button', { name: 'Sign in' }).click();
}

export async function signIn(page: Page, email: string, password?: string): Promise<void> {
  await page.goto('/register');
  await typePassword(page, email, password);
}

interface Sensor {
  devtools: CDPSession;
  authenticatorId: string;
  isThere(there: boolean): Promise<unknown>;
}

/** Gives a page's device passkeys: it confirms whatever it is asked while its person is there. */
export async function passkeysOf(page: Page): Promise<Sensor> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('WebAuthn.enable');
  const { authenticatorId } = await devtools.send('WebAuthn.addVirtualAuthenticator', {
    options: { protocol: 'ctap2', transport: 'internal', hasResidentKey: true, hasUserVerification: true, isUserVerified: true },
  });
  return {
    devtools,
    authenticatorId,
    isThere: (isUserVerified) => devtools.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified }),
  };
}
