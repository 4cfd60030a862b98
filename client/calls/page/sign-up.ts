// A guest can ask for a space of their own on the platform, by e-mail.
import { askServer } from '#page/asking/ask-server.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { letBackClose } from '#windows/back/back-steps.ts';
import { $ } from './dom.ts';

const field = (name: string): HTMLInputElement => $('#registerForm').elements.namedItem(name) as HTMLInputElement;

/** The server takes a form only with a stamp of its own, once. */
async function watchdogStamp(): Promise<void> {
  try {
    field('watchdog').value = (await askServer<{ stamp: string }>('/api/watchdog/stamp?form=register', { cache: 'no-store' })).stamp;
  } catch {
    // The server says what is missing.
  }
}

async function registerZuvedizuz(): Promise<void> {
  const form = $('#registerForm');
  const button = form.querySelector<HTMLButtonElement>('[type="submit"]')!;
  const status = $('#registerStatus');
  const emptySent = formAsSent(form);
  button.disabled = true;
  status.textContent = 'Sending…';
  try {
    const body = { watchdog: field('watchdog').value, website: field('website').value, email: $('#registerEmail').value.trim() };
    await askServer('/api/register', { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) });
    status.textContent = 'Check your email and validate it - the link opens your ZUVEdizuz.';
    emptySent();
  } catch (failure) {
    status.textContent = (failure as Error).message;
  } finally {
    // Each one counts once.
    await watchdogStamp();
    button.disabled = false;
  }
}

export function installSignUp(): void {
  const sheet = $('#registerZuvedizuz');
  $('#registerForm').addEventListener('submit', (event) => {
    event.preventDefault();
    void registerZuvedizuz();
  });
  $('#moreRegister').addEventListener('click', () => {
    sheet.showModal();
    letBackClose(sheet, () => sheet.close());
    $('#registerEmail').focus();
  });
  $('#registerClose').addEventListener('click', () => sheet.close());
  void watchdogStamp();
}
