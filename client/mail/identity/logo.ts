// The logo of the active mailbox's business, as the address book shows and changes it.
import './identity.css';
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { readImageDataUrl } from '#page/files/file-data.ts';
import { changeMailbox } from '#page/people/person.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { state } from '../state.ts';

interface Identity {
  businessLogo?: string;
  businessLogoDescription?: string;
}

/** The address book brings this part with it. */
const one = <Found extends HTMLElement>(id: string): Found | undefined => $$<Found>(`#${id}`)[0];
const description = () => one<HTMLTextAreaElement>('businessLogoDescription');

export function renderBusinessIdentity(): void {
  const picture = one<HTMLImageElement>('businessLogoPreview');
  if (!picture) return;
  const { businessLogo = '', businessLogoDescription = '', alias = '' } = state.mailboxes.find(({ id }) => id === state.profile) ?? {};
  picture.hidden = !businessLogo;
  if (businessLogo) picture.src = businessLogo;
  else picture.removeAttribute('src');
  one('businessLogoToggle')!.textContent = businessLogo ? 'Change logo' : 'Add logo';
  const field = description()!;
  if (!field.matches(':focus')) field.value = businessLogoDescription;
  const make = one<HTMLButtonElement>('businessLogoGenerate')!;
  make.textContent = businessLogo ? 'Recreate logo with AI' : 'Create logo with AI';
  make.disabled = !state.aiLogoAvailable;
  const line = one('contactIncubatorAlias')!;
  line.textContent = alias && `Your Z.U.N.T alias: ${alias}`;
  line.hidden = !alias;
}

export function toggleBusinessLogoEditor(expand = !!one('businessLogoEditor')?.hidden): void {
  one('businessLogoEditor')!.hidden = !expand;
  one('businessLogoToggle')!.ariaExpanded = String(expand);
}

function say(text: string, isError = false): void {
  const line = one('businessLogoStatus')!;
  line.textContent = text;
  line.className = isError ? 'identity-status error' : 'identity-status';
}

/** One after the other: leaving the description to press a button saves it first. */
let last: Promise<unknown> = Promise.resolve();

/** Sends a change for the mailbox that is active now, whatever the page works as when the answer comes. */
async function change(path: string, method: string, body: object, words: { during: string; done: string }): Promise<void> {
  const { profile } = state;
  const before = last;
  let ended = (): void => {};
  const mine = new Promise<void>((resolve) => {
    ended = resolve;
  });
  last = mine;
  await before;
  if (state.profile === profile) say(words.during);
  try {
    const address = `/api/mailboxes/${encodeURIComponent(profile)}${path}`;
    const text = JSON.stringify(body);
    const { businessLogo = '', businessLogoDescription = '' } = await sendUntilHeard(() =>
      api<Identity>(address, { method, body: text, signal: soonHeard(text.length) }),
    );
    changeMailbox(profile, { businessLogo, businessLogoDescription });
    tellOtherWindows('record-saved', { record: `mailbox/${profile}` });
    // What was written since goes next, and stands there.
    if (last === mine) renderBusinessIdentity();
    if (state.profile === profile) say(words.done);
  } catch (failure) {
    if (state.profile === profile) say((failure as Error).message, true);
  } finally {
    ended();
  }
}

async function saveBusinessLogo(patch: Identity): Promise<void> {
  if (state.profile) await change('/business-logo', 'PUT', patch, { during: 'Saving…', done: 'Saved' });
}

export async function generateBusinessLogo(): Promise<void> {
  const businessLogoDescription = description()!.value.trim();
  if (!state.profile || !businessLogoDescription) {
    toast('Describe your business first', 'error');
    return;
  }
  const make = one<HTMLButtonElement>('businessLogoGenerate')!;
  make.disabled = true;
  const words = { during: 'Creating your logo with Z.U.N.T…', done: 'Logo created' };
  await change('/business-logo/generate', 'POST', { businessLogoDescription }, words);
  make.disabled = !state.aiLogoAvailable;
}

export async function takeLogoFile(): Promise<void> {
  const field = one<HTMLInputElement>('businessLogoFile')!;
  const [file] = field.files ?? [];
  // The same file can be chosen again.
  field.value = '';
  try {
    await saveBusinessLogo({ businessLogo: await readImageDataUrl(file) });
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

export const saveLogoDescription = (): Promise<void> => saveBusinessLogo({ businessLogoDescription: description()!.value.trim() });
