// A person's own passwords: the one that they sign in with, and those of the addresses linked to their mailboxes.

import { h } from '#ui/h.ts';
import type { LinkedPasswordEntry, PasswordSettings } from '../rules/settings.ts';
import { tellSignedIn } from '../session-news.ts';
import { settingsParts, settingsRequest } from './parts.ts';

/** How one password is changed. The last two fields are the new one, typed twice. */
interface Change {
  title: string;
  /** What it does besides. */
  note?: string;
  fields: { label: string; name: string; mark: string; autocomplete: string; least?: number }[];
  save: { label: string; mark: string };
  path: string;
  /** Joins the typed passwords in the request. */
  more?: Record<string, string>;
  done: string;
  saved?: () => void;
}

const signInChange = (addresses: string): Change => ({
  title: `Sign-in: ${addresses}`,
  note: 'A new password signs out all your other devices, a lost phone too.',
  fields: [
    { label: 'Current password', name: 'currentPassword', mark: 'data-passwords-current', autocomplete: 'current-password' },
    { label: 'New password (min. 8)', name: 'password', mark: 'data-passwords-new', autocomplete: 'new-password', least: 8 },
    { label: 'Repeat new password', name: 'passwordRepeat', mark: 'data-passwords-repeat', autocomplete: 'new-password', least: 8 },
  ],
  save: { label: 'Save new password', mark: 'data-passwords-save' },
  path: '/auth/passwords/sign-in',
  done: 'Your new password is saved. Your other devices are signed out; this one stays signed in.',
  // Where the answer was late, this browser's other pages have asked for a sign-in meanwhile.
  saved: () => tellSignedIn(false),
});

const linkedChange = ({ id, email, requiresAppPassword }: LinkedPasswordEntry): Change => ({
  title: email,
  fields: [
    {
      label: requiresAppPassword ? 'New app password' : 'New password',
      name: 'password',
      mark: 'data-passwords-linked-new',
      autocomplete: 'off',
    },
    { label: 'Repeat new password', name: 'passwordRepeat', mark: 'data-passwords-linked-repeat', autocomplete: 'off' },
  ],
  save: { label: 'Check and save', mark: 'data-passwords-linked-save' },
  path: '/auth/passwords/linked',
  more: { id },
  done: `The new password of ${email} works and is saved.`,
});

export async function mount(root: HTMLElement, { buttonClass }: { buttonClass?: string } = {}): Promise<void> {
  const { line, say, button, attempt } = settingsParts({ buttonClass, mark: 'data-passwords-msg' });
  const menu = h('div', { class: 'password-cards', 'data-passwords-list': true });
  const place = h('div', { 'data-passwords-form-box': true });
  root.replaceChildren(menu, place, line);

  function draw({ signIn, linked = [] }: PasswordSettings): void {
    const addresses = signIn.addresses.join(' · ');
    menu.replaceChildren(
      card(addresses, 'Your sign-in', 'data-passwords-sign-in', () => signInChange(addresses)),
      ...linked.map((entry) => {
        if (entry.inHouse) return card(entry.email, 'Linked · opens with your sign-in, no own password');
        const note = `Linked · changed with its provider? Type the new one${entry.active === false ? ' · inactive' : ''}`;
        return card(entry.email, note, 'data-passwords-linked', () => linkedChange(entry));
      }),
    );
  }

  function card(title: string, note: string, mark = '', change?: () => Change): HTMLElement {
    const open = change && button('Change password', mark, async () => openForm(change()));
    open?.setAttribute('aria-description', title);
    return h('div', { class: 'password-card', 'data-passwords-row': true }, h('strong', {}, title), h('p', {}, note), open);
  }

  function openForm({ title, note, fields, save, path, more, done, saved }: Change): void {
    const inputs = fields.map(({ name, mark, autocomplete, least }) =>
      h('input', { type: 'password', name, [mark]: true, autocomplete, required: true, minlength: least, maxlength: 128 }),
    );
    const submit = h('button', { class: 'button primary', type: 'submit', [save.mark]: true }, save.label);
    const cancel = h('button', { class: `button ${buttonClass ?? ''}`.trim(), type: 'button' }, 'Cancel');
    const form = h(
      'form',
      { class: 'password-form', 'data-passwords-form': true },
      h('h4', {}, title),
      note && h('p', {}, note),
      h(
        'div',
        { class: 'password-fields' },
        inputs.map((input, index) => h('label', { class: 'field' }, fields[index]!.label, input)),
      ),
      h('div', { class: 'password-actions' }, submit, cancel),
    );
    cancel.addEventListener('click', () => {
      form.remove();
      say('');
    });
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      if (submit.disabled) return;
      const typed = Object.fromEntries(inputs.map(({ name, value }) => [name, value]));
      void attempt(submit, async () => {
        if (typed.password !== typed.passwordRepeat) throw new Error('The two new passwords are not the same.');
        const settings = await settingsRequest<PasswordSettings>(path, { ...typed, ...more });
        form.remove();
        draw(settings);
        say(done);
        saved?.();
      });
    });
    place.replaceChildren(form);
    inputs[0]?.focus();
    form.scrollIntoView({ block: 'nearest' });
  }

  await settingsRequest<PasswordSettings>('/auth/passwords')
    .then(draw)
    .catch((failure: Error) => say(failure.message, true));
}
