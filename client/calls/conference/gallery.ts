// Six pictures of their own that people can sit in front of. They stay on the device.
import { recall, remember } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { toast } from '#page/drawing/toast.ts';
import { scaledPhoto } from '#page/files/picture-file.ts';
import { personSettled } from '#page/people/person-settled.ts';
import { $ } from '../dom.ts';
import { state } from '../state.ts';

const CONFERENCE_BACKGROUND_STORAGE_KEY = 'zunt-conference-backgrounds';
const ownPictures = (): string => ownKey(`${CONFERENCE_BACKGROUND_STORAGE_KEY}:`);
const LONGEST_EDGE = 1280;
const QUALITY = 0.85;

interface StoredConferenceBackgrounds {
  slots: (string | null)[];
  selected: number | null;
}

const { conference } = state;
const pictures = new Map<HTMLElement, HTMLImageElement>();
const slots = (): HTMLElement[] => [...$('#conferenceBgGallery').querySelectorAll<HTMLElement>('.conference-bg-slot')];
const selectOf = (slot: HTMLElement): HTMLElement => slot.querySelector('.conference-bg-slot-select')!;
const fileOf = (slot: HTMLElement): HTMLInputElement => slot.querySelector('input')!;
const isChosen = (slot: HTMLElement): boolean => selectOf(slot).getAttribute('aria-pressed') === 'true';

function choose(chosen?: HTMLElement): void {
  for (const slot of slots()) selectOf(slot).setAttribute('aria-pressed', String(slot === chosen));
  conference.background = chosen && pictures.get(chosen);
}

export function firstAvailableConferenceBackground(): HTMLImageElement | undefined {
  for (const slot of slots()) if (pictures.has(slot)) return pictures.get(slot);
  return undefined;
}

export function toggleConferenceBackgroundGallery(isOpen = $('#conferenceBgGallery').hidden): void {
  $('#conferenceBgGallery').hidden = !isOpen;
  $('#conferenceBgToggle').ariaExpanded = String(isOpen);
}

export function setConferenceBackgroundGalleryDisabled(disabled: boolean): void {
  const controls = $('#conferenceBgGallery').querySelectorAll<HTMLButtonElement | HTMLInputElement>(
    '.conference-bg-slot :is(button, input)',
  );
  for (const control of [$('#conferenceBgToggle'), ...controls]) control.disabled = disabled;
  if (disabled) toggleConferenceBackgroundGallery(false);
  // Whether their room is seen, people choose before they come in, and later beside the backgrounds.
  const place = disabled ? $('#conferenceJoin').parentElement! : $('#conferenceBgGallery').querySelector('header')!;
  place.append($('#conferenceTracking'));
}

/** `track` puts the person in front of the picture, where they are still seen in their room. */
export function selectConferenceBackgroundSlot(slot: HTMLElement, track: () => unknown): void {
  if (!pictures.has(slot)) {
    fileOf(slot).click();
    return;
  }
  const isNew = !isChosen(slot);
  choose(isNew ? slot : undefined);
  if (isNew && !conference.tracking) void track();
  persistConferenceBackgroundGallery();
}

export async function replaceConferenceBackgroundSlot(file: File | undefined, slot: HTMLElement, track: () => unknown): Promise<void> {
  if (!file) return;
  try {
    await putPicture(slot, await scaledPhoto(file, LONGEST_EDGE, QUALITY));
    choose(slot);
    if (!conference.tracking) await track();
    persistConferenceBackgroundGallery();
  } catch {
    toast('The background image could not be opened', 'error');
  }
}

async function putPicture(slot: HTMLElement, address: string): Promise<void> {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  pictures.set(slot, picture);
  slot.classList.add('has-image');
  selectOf(slot).style.backgroundImage = `url("${address}")`;
}

function persistConferenceBackgroundGallery(): void {
  const all = slots();
  const chosen = all.findIndex(isChosen);
  const stored: StoredConferenceBackgrounds = {
    slots: all.map((slot) => pictures.get(slot)?.src ?? null),
    selected: chosen < 0 ? null : chosen,
  };
  remember(ownPictures(), JSON.stringify(stored));
}

function loadStoredConferenceBackgrounds(): StoredConferenceBackgrounds {
  // Earlier releases kept them for whoever used the device: the first who comes goes on with them, so that nobody's room is seen at once.
  const older = recall(CONFERENCE_BACKGROUND_STORAGE_KEY);
  remember(CONFERENCE_BACKGROUND_STORAGE_KEY, undefined);
  if (older && !recall(ownPictures())) remember(ownPictures(), older);
  try {
    const stored = JSON.parse(recall(ownPictures()) ?? '') as StoredConferenceBackgrounds;
    if (Array.isArray(stored.slots)) return stored;
  } catch {
    // Nothing is kept, or nothing that can be read.
  }
  return { slots: [], selected: null };
}

/** Called once. */
export async function hydrateConferenceBackgroundGallery(): Promise<void> {
  await personSettled();
  const { slots: kept, selected } = loadStoredConferenceBackgrounds();
  for (const [place, slot] of slots().entries()) {
    const address = kept[place];
    if (typeof address !== 'string' || !address.startsWith('data:image/') || pictures.has(slot)) continue;
    try {
      await putPicture(slot, address);
      if (place === selected && !conference.background) choose(slot);
    } catch {
      // A damaged picture leaves its place empty.
    }
  }
}
