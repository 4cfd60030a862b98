// The folders of the person's computers that are kept in step with the files here, and the way into a phone's own Files app.
import { api } from '#page/asking/api.ts';
import { formatDate } from '#page/drawing/format.ts';
import { h } from '#ui/h.ts';
import type { DesktopSyncFolder } from '#windows/apps/app-bridges.ts';
import { nativeApp } from '#windows/apps/native-app.ts';
import { devicesAddress, dropKey, forDesktop, withNewKey } from './device-keys.ts';
import { $ } from './dom.ts';
import { countsText, type DevicesAnswer, type DriveDevice, folderName } from './rules/drive-devices.ts';
import { storeMailbox } from './store-mailbox.ts';

declare module '#windows/apps/app-bridges.ts' {
  interface PhonePlugins {
    ZuntFiles?: {
      status(): Promise<{ available?: boolean; places?: { mailbox: string; device?: string }[] }>;
      connect(place: { address: string; username: string; key: string; device: string; mailbox: string }): Promise<unknown>;
      disconnect(place: { mailbox: string }): Promise<unknown>;
    };
  }
}

const REGISTER_MS = 20_000;
const DESKTOP_MS = 4000;

const desktop = () => window.zuntDesktop?.cloudSync;
/** The app's failures come wrapped in words of its own. */
const messageOf = (failure: unknown): string =>
  (failure as Error).message.replace(/^Error invoking remote method '[^']*': /, '').replace(/^Error: /, '');
const count = (files = 0): string => `${files.toLocaleString()} files`;
const joined = (...facts: (string | false | undefined)[]): string => facts.filter(Boolean).join(' · ');

let register: { at: number; mailbox: string; devices: readonly DriveDevice[] } = { at: 0, mailbox: '', devices: [] };
let ticking: ReturnType<typeof setInterval> | undefined;
let list: HTMLElement | undefined;
/** While a button works, nothing takes its place. */
let working = 0;
let status: HTMLElement | undefined;

/** Shows both sections in the open panel, and follows the folders while it stays open. */
export async function showCloudSync(): Promise<void> {
  const panel = $('#driveConnect');
  if (!desktop() && nativeApp()?.ZuntFiles) await showFilesPlace(panel);
  if (!list) addSection(panel);
  await refresh(true).catch(() => {});
  clearInterval(ticking);
  ticking = setInterval(
    () => {
      if (panel.hidden || !list?.isConnected) clearInterval(ticking);
      else void refresh(!desktop()).catch(() => {});
    },
    desktop() ? DESKTOP_MS : REGISTER_MS,
  );
}

function addSection(panel: HTMLElement): void {
  list = h('ul', { id: 'driveSyncList' });
  status = h('output', { id: 'driveSyncStatus', 'aria-live': 'polite' });
  const choose = h('button', { id: 'driveSyncChoose', class: 'button', type: 'button' }, 'Connect a folder…');
  choose.addEventListener('click', () => void connect(choose));
  panel.append(
    h(
      'section',
      { class: 'drive-sync', 'aria-label': 'Source folders kept in step' },
      h('h3', {}, 'Source folders'),
      list,
      !!desktop() && choose,
      status,
    ),
  );
}

async function refresh(isFresh = false): Promise<void> {
  if (!list?.isConnected) return;
  const own = (await desktop()?.list?.()) ?? [];
  const mailbox = storeMailbox();
  if (isFresh || register.mailbox !== mailbox || Date.now() - register.at > REGISTER_MS) {
    const answer = await api<DevicesAnswer>(devicesAddress(mailbox)).catch(() => undefined);
    if (answer) register = { at: Date.now(), mailbox, devices: answer.devices };
  }
  const here = new Set(own.map(({ device }) => device));
  const others = register.mailbox === mailbox ? register.devices.filter(({ kind, device }) => kind === 'folder' && !here.has(device)) : [];
  const items = [...own.map(ownItem), ...others.map(registerItem)];
  // A button under somebody's finger or focus stays the same until something about it changes.
  if (working === 0 && items.map(({ outerHTML }) => outerHTML).join('') !== list.innerHTML) list.replaceChildren(...items);
  list.parentElement!.hidden = !desktop() && items.length === 0;
}

/** A button that waits for what it does, and tells what went wrong. */
function actionButton(label: string, action: () => Promise<unknown>, { primary = false, disabled = false } = {}): HTMLElement {
  const button = h('button', { class: `button${primary ? ' primary' : ''}`, type: 'button', disabled }, label);
  button.addEventListener('click', async () => {
    button.disabled = true;
    working += 1;
    status!.textContent = '';
    try {
      await action();
    } catch (failure) {
      status!.textContent = messageOf(failure);
    }
    button.disabled = false;
    working -= 1;
    await refresh(true).catch(() => {});
  });
  return button;
}

const row = (name: string, title: string, about: HTMLElement, ...buttons: HTMLElement[]): HTMLElement =>
  h('li', {}, h('strong', { title }, name), about, h('span', { class: 'actions' }, buttons));

function registerItem({ folder, computer, state: how, files, reportedAt, device }: DriveDevice): HTMLElement {
  const { mailbox } = register;
  const about = h('small', {}, joined(computer, how, count(files), formatDate(reportedAt, true)));
  return row(
    folderName(folder),
    folder,
    about,
    actionButton('Remove', () => dropKey(mailbox, device)),
  );
}

function ownItem(folder: DesktopSyncFolder): HTMLElement {
  const { id, name, root, running = false, counts = {}, errors = [], held, enabled, device, mailbox } = folder;
  const sync = desktop()!;
  const about = h(
    'small',
    { class: errors.length > 0 || held || enabled === false ? 'is-warning' : '', title: errors.join('\n') || undefined },
    joined(folder.status, count(folder.files), !running && countsText(counts), !running && formatDate(folder.lastFinishedAt, true)),
  );
  const stop = async (): Promise<void> => {
    if (!confirm(`Stop keeping "${name}" in step? The files stay where they are, on this computer and in DOROVarez.`)) return;
    // Without its key the folder is kept no more: if the server refuses, nothing changes here either.
    if (device && mailbox) await dropKey(mailbox, device);
    await sync.disconnect?.(id);
  };
  const disabled = running;
  return row(
    name,
    root,
    about,
    ...(held
      ? [actionButton(`Delete the ${held} on the other side too`, async () => sync.confirm?.(id), { primary: true, disabled })]
      : []),
    actionButton('Sync now', async () => sync.sync?.(id), { disabled }),
    actionButton('Stop', stop, { disabled }),
  );
}

async function connect(choose: HTMLButtonElement): Promise<void> {
  choose.disabled = true;
  status!.textContent = '';
  const mailbox = storeMailbox();
  try {
    const folder = await withNewKey(mailbox, async (key) => desktop()?.connect?.(forDesktop(mailbox, key)));
    if (folder) status!.textContent = `"${folder.name}" is kept in step with DOROVarez.`;
  } catch (failure) {
    status!.textContent = messageOf(failure);
  }
  choose.disabled = false;
  await refresh(true).catch(() => {});
}

let place: { section: HTMLElement; show(): Promise<void> } | undefined;

/** The phone's Files app can show the files here as a place of its own. */
async function showFilesPlace(panel: HTMLElement): Promise<void> {
  place ??= addFilesPlace(panel);
  await place.show();
}

function addFilesPlace(panel: HTMLElement): { section: HTMLElement; show(): Promise<void> } {
  const plugin = nativeApp()!.ZuntFiles!;
  const button = h('button', { id: 'driveFilesButton', class: 'button primary', type: 'button' });
  const told = h('output', { id: 'driveFilesStatus' });
  const title = 'DOROVarez in the Files app';
  const section = h('section', { class: 'drive-sync', 'aria-label': title, hidden: true }, h('h3', {}, title), button, told);
  let shown: { device?: string } | undefined;
  let toldOf = '';
  const show = async (): Promise<void> => {
    const { available = false, places = [] } = await plugin.status().catch(() => ({ available: false, places: [] }));
    section.hidden = !available;
    if (toldOf !== storeMailbox()) told.textContent = '';
    shown = places.find(({ mailbox }) => mailbox === storeMailbox());
    button.textContent = shown ? 'Take out of the Files app' : 'Show in the Files app';
  };
  const takeOut = async (mailbox: string, device?: string): Promise<void> => {
    if (device) await dropKey(mailbox, device);
    await plugin.disconnect({ mailbox });
  };
  const putIn = async (mailbox: string): Promise<void> => {
    const address = `${location.origin}/dav`;
    await withNewKey(mailbox, async (key) => {
      await plugin.connect({ address, ...key, mailbox });
      return true;
    });
    told.textContent = 'DOROVarez is in the Files app.';
  };
  button.addEventListener('click', async () => {
    button.disabled = true;
    told.textContent = '';
    const profile = storeMailbox();
    toldOf = profile;
    try {
      await (shown ? takeOut(profile, shown.device) : putIn(profile));
    } catch (failure) {
      told.textContent = (failure as Error).message;
    }
    button.disabled = false;
    await show();
  });
  panel.append(section);
  return { section, show };
}
