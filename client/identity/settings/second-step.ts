// A person's own second steps: an authenticator app with its backup codes, and a passkey on each device.

import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { deviceLabel } from '../rules/device-label.ts';
import type { PasskeyChallenge, PasskeyCredential, WebAuthnCredentialJson } from '../rules/passkey-json.ts';
import type { DevicePasskey, SecuritySettings } from '../rules/settings.ts';
import { settingsParts, settingsRequest } from './parts.ts';

export async function mount(root: HTMLElement, { buttonClass }: { buttonClass?: string } = {}): Promise<void> {
  const { line, say, button, attempt } = settingsParts({ buttonClass, mark: 'data-security-msg' });
  const authenticator = h('section', { class: 'setting', 'data-security-authenticator': true });
  const biometric = h('section', { class: 'setting', 'data-security-biometric': true });
  root.replaceChildren(authenticator, biometric, line);
  const answers = newest();
  /** A key or backup codes on screen are shown once: they stay until the person goes on. */
  let settingUp = false;

  /** Asks for the settings, or changes them, and draws them from the newest answer. */
  async function load(path = '', body?: unknown): Promise<void> {
    const wanted = answers();
    const settings = await settingsRequest<SecuritySettings>(`/auth/security${path}`, body);
    if (!wanted()) return;
    if (!settingUp) drawAuthenticator(settings);
    drawPasskeys(settings);
  }

  /** The keyboard goes on at `part`, and the whole step is seen: a browser would scroll to the part alone, past the QR code. */
  function showStep(part: HTMLElement): void {
    if (writesOn()) return;
    part.focus({ preventScroll: true });
    authenticator.scrollIntoView({ block: 'nearest' });
  }

  function drawAuthenticator({ authenticator: isOn, backupCodesLeft }: SecuritySettings): void {
    const words = isOn
      ? `On. Every sign-in asks for the 6-digit code from your authenticator app. Backup codes left: ${backupCodesLeft}.`
      : 'Off. Use an app such as Microsoft Authenticator, Google Authenticator or 1Password: every sign-in then also asks for its 6-digit code.';
    authenticator.replaceChildren(
      icon('i-smartphone'),
      h('h4', {}, 'Authenticator app'),
      h('p', { 'data-security-authenticator-state': isOn ? 'on' : 'off' }, words),
      isOn ? button('Turn off', 'data-security-authenticator-off', turnOff) : button('Set up', 'data-security-authenticator-setup', setUp),
    );
  }

  async function turnOff(): Promise<void> {
    const code = prompt('Type a current code from your authenticator app, or a backup code, to turn it off.');
    if (!code) return;
    await load('/authenticator/remove', { code });
    say('The authenticator app is off.');
  }

  async function setUp(): Promise<void> {
    const { qr, secret } = await settingsRequest<{ qr: string; secret: string }>('/auth/security/authenticator/start', {});
    settingUp = true;
    const code = h('input', {
      class: 'input',
      'data-security-code': true,
      'aria-label': '6-digit code',
      'aria-describedby': line.id,
      autocomplete: 'one-time-code',
      inputmode: 'numeric',
      maxlength: 12,
    });
    const turnOn = h('button', { class: 'button primary', type: 'submit', 'data-security-authenticator-confirm': true }, 'Turn on');
    const form = h('form', {}, code, turnOn);
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      if (turnOn.disabled) return;
      void attempt(turnOn, async () => {
        code.removeAttribute('aria-invalid');
        await confirm(code.value).catch((failure: Error) => {
          code.setAttribute('aria-invalid', 'true');
          if (!writesOn()) {
            code.focus();
            code.select();
          }
          throw failure;
        });
      });
    });
    authenticator.replaceChildren(
      icon('i-smartphone'),
      h('h4', {}, 'Authenticator app'),
      h('p', {}, '1. Scan this QR code with your authenticator app (or type the key).'),
      h('img', { src: qr, width: 180, height: 180, alt: 'QR code for your authenticator app', 'data-security-qr': true }),
      h('code', { 'data-security-secret': true }, secret),
      h('p', {}, '2. Type the 6-digit code the app shows now.'),
      form,
    );
    showStep(code);
  }

  async function confirm(code: string): Promise<void> {
    const { backupCodes } = await settingsRequest<{ backupCodes: string[] }>('/auth/security/authenticator/confirm', { code });
    const codes = h(
      'ol',
      { 'data-security-backup-codes': true, tabindex: -1, 'aria-label': 'Backup codes' },
      backupCodes.map((each) => h('li', {}, each)),
    );
    let isSaved = false;
    const isAtRisk = (): boolean => codes.isConnected && !isSaved;
    unfinished({ isAtRisk });
    // A window of the desk closes without the browser's question.
    document.addEventListener('zunt:before-close', (event) => {
      if (!isAtRisk() || !(event as CustomEvent<{ root: Node }>).detail.root.contains(codes)) return;
      isSaved = window.confirm('Have you saved your backup codes? They are not shown again.');
      if (!isSaved) event.preventDefault();
    });
    authenticator.replaceChildren(
      icon('i-smartphone'),
      h('h4', {}, 'Authenticator app is on'),
      h('p', {}, 'Your backup codes - each works once, if your phone is not at hand. Save them now: they are not shown again.'),
      codes,
      button('I saved them', 'data-security-backup-saved', async () => {
        isSaved = true;
        settingUp = false;
        await load();
      }),
    );
    showStep(codes);
  }

  function drawPasskeys({ authenticator: hasApp, biometrics = [] }: SecuritySettings): void {
    const isLastStep = biometrics.length === 1 && !hasApp;
    const canAdd = window.zuntSignIn?.webauthn.available();
    biometric.replaceChildren(
      icon('i-fingerprint'),
      h('h4', {}, 'Face ID / fingerprint'),
      h(
        'p',
        {},
        biometrics.length > 0
          ? 'On. Sign-in on these devices can be confirmed with Face ID or your fingerprint:'
          : 'Off. Add this device, and every sign-in can be confirmed with Face ID or your fingerprint.',
      ),
      ...(biometrics.length > 0
        ? [
            h(
              'ul',
              { 'data-security-biometric-list': true },
              biometrics.map((passkey) => passkeyRow(passkey, isLastStep)),
            ),
          ]
        : []),
      canAdd ? button('Add this device', 'data-security-biometric-add', addThisDevice) : h('p', {}, 'Not available in this browser.'),
    );
  }

  function passkeyRow({ id, label, createdAt }: DevicePasskey, isLastStep: boolean): HTMLElement {
    const remove = button('Remove', 'data-security-biometric-remove', async () => {
      if (!window.confirm(`Remove Face ID / fingerprint for ${label}?`)) return;
      // Whoever finds this page open must not be able to turn the second step off.
      await load('/biometric/remove', { id, ...(isLastStep && (await confirmWithPasskey())) });
    });
    remove.setAttribute('aria-label', `Remove ${label}`);
    return h('li', {}, h('span', {}, `${label} - added ${new Date(createdAt).toLocaleDateString()}`), remove);
  }

  async function confirmWithPasskey(): Promise<{ token: string; credential: WebAuthnCredentialJson }> {
    const { webauthn } = window.zuntSignIn ?? {};
    if (!webauthn?.available()) throw new Error('Not available in this browser.');
    const { token, options } = await settingsRequest<PasskeyChallenge>('/auth/security/biometric/remove/options', {});
    return { token, credential: await webauthn.confirm(options).catch(explain) };
  }

  async function addThisDevice(): Promise<void> {
    const { webauthn } = window.zuntSignIn!;
    const { token, options } = await settingsRequest<PasskeyChallenge>('/auth/security/biometric/options', {});
    const created = await navigator.credentials.create({ publicKey: webauthn.options(options) }).catch(explain);
    const credential = webauthn.json(created as unknown as PasskeyCredential);
    await load('/biometric', { token, credential, label: deviceLabel(navigator.userAgent) });
    say('Face ID / fingerprint is on for this device.');
  }

  await load().catch((failure: Error) => say(failure.message, true));
}

/** The ways in which a browser makes or asks for no passkey, by the standard's names. */
const REFUSED: Record<string, string> = {
  NotAllowedError: 'Face ID or fingerprint was cancelled.',
  InvalidStateError: 'Face ID or fingerprint is already on for this account on this device.',
};

function explain(failure: Error): never {
  throw new Error(REFUSED[failure.name] ?? failure.message);
}
