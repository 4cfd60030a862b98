// What an administrator does about the password of a mailbox's owner. It is shown to them once, and kept nowhere here.
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { $ } from '../dom.ts';
import { openCard } from '../open-card.ts';
import { describeContactPassword, mailboxProblem, type PasswordAccountRow, SET_HERE } from '../rules/provisioning.ts';
import { state } from '../state.ts';
import { showAddressLight } from './address-check.ts';
import { config, mailbox, profileOpen, sayAtCard, setMailbox, thisCard } from './open-mailbox.ts';
import { correctedAddress, saveCorrectedAddress } from './way-in.ts';

const LEAST = 8;
const ids = requestIds();
const post = <Answer>(path: string, body: object): Promise<Answer> =>
  sendOnce(ids, [path, body], (requestId) =>
    api<Answer>(`/admin/api/passwords${path}`, { method: 'POST', body: JSON.stringify({ ...body, requestId }) }),
  );
/** Of a contact without a mailbox it is the address that they sign in with, if they do. */
const emailOpen = (): string => profileOpen()?.senderAddress.toLowerCase() ?? mailbox.signIn?.row?.email ?? '';
let update = (): void => {};

/** The password that was set last, and whether its card is still open. */
let lastSet: { password: string; isOpen(): boolean } | undefined;
/** It stays in its fields, to be told. */
export const isPasswordSet = (): boolean => !!lastSet?.isOpen() && lastSet.password === $('#contactEditorResetPassword').value;

function say(words: string, isError = false): HTMLElement {
  const line = $('#contactEditorResetPasswordStatus');
  line.textContent = words;
  line.classList.toggle('error', isError);
  return line;
}

/** The light beside the address says the first reason why the mailbox cannot be used. */
export function showContactMailboxStatus(): void {
  const profile = profileOpen();
  if (!profile || !config) return;
  const problem = mailboxProblem(config, profile, mailbox.signIn);
  showAddressLight(problem ? 'taken' : 'free', problem || `${profile.senderAddress} is active`);
}

export async function loadContactPasswordState(): Promise<void> {
  // Passwords are for the platform's administrators.
  if (!state.identity?.isAdmin) return showContactMailboxStatus();
  const wanted = thisCard();
  const profile = profileOpen();
  const addresses = (profile ? [profile.senderAddress] : (openCard()?.contact?.emails ?? []).map(({ value }) => value)).map((one) =>
    one.toLowerCase(),
  );
  const line = $('#contactEditorPasswordState');
  try {
    const { accounts } = await api<{ accounts: PasswordAccountRow[] }>('/admin/api/passwords');
    if (!wanted()) return;
    const row = accounts.find((account) => addresses.includes(account.email.toLowerCase()));
    setMailbox({ ...mailbox, signIn: { row } });
    line.textContent = describeContactPassword(row);
  } catch (failure) {
    if (!wanted()) return;
    setMailbox({ ...mailbox, signIn: undefined });
    line.textContent = (failure as Error).message;
  }
  showContactMailboxStatus();
  update();
}

interface Done {
  words: string;
  isError?: boolean;
  /** What the card shows of it, while it is open. */
  show?(): void;
}

/** Runs one of the card's actions. */
async function act(button: HTMLButtonElement, label: string, work: (email: string) => Promise<Done | undefined>): Promise<void> {
  const email = emailOpen();
  if (!email) return;
  const [wanted, tell] = [thisCard(), sayAtCard(say)];
  setLoading(button, true, label);
  try {
    const done = await work(email);
    if (!done) return;
    if (wanted()) done.show?.();
    if (wanted() || done.words) tell(done.words, done.isError);
  } catch (failure) {
    tell((failure as Error).message, true);
  } finally {
    setLoading(button, false);
  }
}

/** Called once. */
export function bindPasswordCard(shown: () => void): void {
  update = shown;
  const fields = [$('#contactEditorResetPassword'), $('#contactEditorResetPasswordRepeat')] as const;
  const secondStepOff = $('#contactEditorResetSecondStepOff');
  /** The one that was just set is blocked. Left in its fields, the next press would let in again whoever knows it. */
  const showBlocked = (): void => {
    for (const field of isPasswordSet() ? fields : []) {
      field.value = '';
      window.zuntPasswordEye?.show(field, false);
    }
    void loadContactPasswordState();
  };
  const on = (button: HTMLButtonElement, label: string, work: (email: string) => Promise<Done | undefined>): void =>
    button.addEventListener('click', () => void act(button, label, work));

  const standing = () => [lastSet, ...fields.map(({ value }) => value)];
  on($('#contactEditorResetGenerate'), '', async () => {
    const before = standing();
    const { password } = await post<{ password: string }>('/generate', {});
    // Whoever chose one themselves meanwhile, and perhaps set it, goes on with that.
    if (standing().some((part, place) => part !== before[place])) return undefined;
    const show = (): void => {
      for (const field of fields) {
        field.value = password;
        window.zuntPasswordEye?.show(field, true);
      }
    };
    return { words: '', show };
  });

  on($('#contactEditorResetPasswordButton'), 'Saving…', async (email) => {
    const [password, passwordRepeat] = fields.map(({ value }) => value) as [string, string];
    if (password.length < LEAST) throw new Error(`The password needs at least ${LEAST} characters.`);
    if (password !== passwordRepeat) throw new Error('The two passwords are not the same.');
    const mustChange = $('#contactEditorResetMustChange').checked;
    const body = { email, password, passwordRepeat, mustChange, turnOffSecondStep: secondStepOff.checked };
    const isOpen = thisCard();
    const answer = await post<{ email: string; isOwn: boolean; mustChange: boolean; secondStepTurnedOff: boolean }>('', body);
    const show = (): void => {
      lastSet = { password, isOpen };
      // What was said there is done by now.
      fields[0].dispatchEvent(new Event('input'));
      // It is nowhere else, and must be told: it stays until the card closes.
      for (const field of fields) {
        field.value = password;
        window.zuntPasswordEye?.show(field, true);
      }
      secondStepOff.checked = false;
      void loadContactPasswordState();
    };
    if (answer.isOwn) {
      const second = answer.secondStepTurnedOff ? ' Your second step is off.' : '';
      return { words: `Your new password is set. Your sessions on other devices ended.${second}`, show };
    }
    const chooses = answer.mustChange ? ' They choose their own when they next sign in.' : '';
    const second = answer.secondStepTurnedOff ? ' Their second step is off.' : '';
    return { words: `New password set for ${answer.email}. Their sessions ended.${chooses}${second} Tell them the password.`, show };
  });

  on($('#contactEditorPasswordCompromised'), 'Blocking…', async (email) => {
    const effect =
      'It stops working at once, every session and recognised device is signed out, and a link to set a new password goes to their recovery email.';
    if (!confirm(`Block the password of ${email} now?\n\n${effect}`)) return undefined;
    await saveCorrectedAddress(mailbox.id, correctedAddress());
    const answer = await post<{ email: string; linkSent: boolean }>('/compromised', { email });
    const done = `The password of ${answer.email} is blocked and they are signed out everywhere`;
    const link = answer.linkSent
      ? '. A link to set a new one went to their recovery email.'
      : `, but no link to set a new one went out. ${SET_HERE}`;
    return { words: done + link, isError: !answer.linkSent, show: showBlocked };
  });

  on($('#contactEditorPhoneLost'), 'Locking…', async (email) => {
    const effect =
      'Every device they are signed in on is locked by the Watchdog, their password is blocked, and a link to set a new one goes to their private email. What lies only on their devices, such as letters that were not filed, is deleted there.';
    if (!confirm(`${email} lost their phone?\n\n${effect}`)) return undefined;
    await saveCorrectedAddress(mailbox.id, correctedAddress());
    const answer = await post<{ email: string; devicesLocked: number; secondStepTurnedOff: boolean; linkSent: boolean }>('/lost-phone', {
      email,
      turnOffSecondStep: secondStepOff.checked,
    });
    const show = (): void => {
      secondStepOff.checked = false;
      showBlocked();
    };
    const devices = answer.devicesLocked === 1 ? '1 device' : `${answer.devicesLocked} devices`;
    const second = answer.secondStepTurnedOff ? ' Their second step is off.' : '';
    const link = answer.linkSent
      ? 'A link to set a new one went to their private email.'
      : `No link to set a new one went out. ${SET_HERE}`;
    const words = `${devices} of ${answer.email} locked by the Watchdog and the password blocked.${second} ${link}`;
    return { words, isError: !answer.linkSent, show };
  });
}
