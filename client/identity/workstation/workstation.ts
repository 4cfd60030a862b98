// The page that approves a bank workstation from its invitation, or signs a person in for the bank desk that sent them here.
import { h } from '#ui/h.ts';
import { bankAddress } from '../rules/bank-address.ts';
import { offerBankSignIn } from './bank-sign-in.ts';
import { ask, fail, type Leaving, type WorkstationContext, type WorkstationFailure, type WorkstationPage } from './page.ts';

export function installWorkstation(
  root: HTMLElement,
  leaving: Leaving = { open: (address) => location.assign(address), replace: (address) => location.replace(address) },
): void {
  const { workstationMode: mode, bankOrigin = '' } = root.dataset;
  const query = new URLSearchParams(location.search);
  const page: WorkstationPage = {
    ...leaving,
    part: (mark) => root.querySelector(`[data-${mark}]`),
    say(message, isError = false) {
      const line = page.part('workstation-message');
      if (!line) return;
      line.textContent = message;
      line.classList.toggle('is-error', isError);
    },
    show(part, on = true) {
      if (part) part.hidden = !on;
    },
    signInAddress: () => `/register?only=1&next=${encodeURIComponent(location.pathname + location.search)}#login`,
    connection: { state: query.get('state'), codeChallenge: query.get('code_challenge') },
    async connect(proof) {
      const { redirectUrl } = await ask<{ redirectUrl: string }>('connect', { ...page.connection, ...proof });
      page.open(bankAddress(redirectUrl, bankOrigin));
    },
  };

  copyInvitation(page);
  if (mode === 'invite') void approve(page, bankOrigin);
  else if (page.part('bank-step')) void offerBankSignIn(page);
  else void connectWithForm(page);
}

function showDetails(page: WorkstationPage, { recipient, label, deviceName }: WorkstationContext): void {
  const write = (mark: string, text: string): void => {
    const line = page.part(mark);
    if (line) line.textContent = text;
  };
  write('workstation-recipient', recipient ? `Administrator: ${recipient}` : '');
  write('workstation-device', `${label} · ${deviceName}`);
  page.show(page.part('workstation-details'));
}

/** Lets a form's one button rest while its work runs, and gives it back when that fails. */
function onSubmit(page: WorkstationPage, form: HTMLFormElement | null, waiting: string, work: () => Promise<void>): void {
  const button = form?.querySelector('button');
  form?.addEventListener('submit', async (event) => {
    event.preventDefault();
    if (!button || button.disabled) return;
    button.disabled = true;
    for (const mark of ['workstation-restart', 'workstation-signin']) page.show(page.part(mark), false);
    page.say(waiting);
    await work().catch((failure: WorkstationFailure) => {
      fail(page, failure);
      button.disabled = false;
    });
  });
}

async function approve(page: WorkstationPage, bankOrigin: string): Promise<void> {
  const token = location.pathname.split('/').at(-1);
  const form = page.part<HTMLFormElement>('workstation-redeem');

  const approved = ({ label }: WorkstationContext): void => {
    page.show(form, false);
    page.say(`${label} is approved.`);
    const address = `${bankOrigin}/access/start`;
    page
      .part('workstation-details')
      ?.append(h('a', { class: 'button primary', href: address, 'data-workstation-open': true }, 'Open private bank desk'));
  };
  onSubmit(page, form, 'Approving this workstation…', async () => {
    const context = await ask<WorkstationContext>('invite/redeem', { token });
    showDetails(page, context);
    approved(context);
  });

  page.say('Checking invitation…');
  try {
    const context = await ask<WorkstationContext>('invite/context', { token });
    showDetails(page, context);
    page.say('');
    page.show(form);
    if (context.state === 'redeemed') approved(context);
  } catch (failure) {
    fail(page, failure as WorkstationFailure);
  }
}

async function connectWithForm(page: WorkstationPage): Promise<void> {
  const form = page.part<HTMLFormElement>('workstation-connect');
  onSubmit(page, form, 'Opening bank connection…', async () => {
    const code = form?.querySelector<HTMLInputElement>('[name="code"]')?.value.trim();
    await page.connect(code ? { code } : {});
  });
  page.say('Checking workstation…');
  try {
    showDetails(page, await ask<WorkstationContext>('connect/context', page.connection));
    page.say('');
    page.show(form);
  } catch (failure) {
    fail(page, failure as WorkstationFailure);
  }
}

function copyInvitation(page: WorkstationPage): void {
  const field = page.part<HTMLInputElement>('workstation-invitation-url');
  page.part('workstation-copy')?.addEventListener('click', async () => {
    try {
      await navigator.clipboard.writeText(field?.value ?? '');
      page.say('Invitation copied.');
    } catch {
      field?.focus();
      field?.select();
      page.say('Copy the selected invitation link.');
    }
  });
}
