// The face of the open contact, and the panel in which somebody chooses another.
import { scaledPhoto } from '#page/files/picture-file.ts';
import { avatar } from '#page/people/avatar.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { $ } from './dom.ts';
import {
  chooseContactFace,
  contactFaceKey,
  contactOwnFace,
  faceContext,
  faceOf,
  followFaces,
  loadContactFaces,
  memberAvatars,
  mountContactFaces,
} from './faces.ts';
import { followCard, type OpenCard, openCard } from './open-card.ts';
import { contactPhotoProfile } from './rules/faces.ts';
import { shownPicture } from './rules/shown-picture.ts';
import { state } from './state.ts';

const LONGEST_EDGE = 1024;
const NOT_SAVED = 'Could not save your picture. Try again.';

/** For whom a choice was begun: it counts only while that contact's panel stands open, without having been closed meanwhile. */
interface FaceTarget {
  mailbox: string;
  key: string;
}
type Choice = { avatar: string } | { file: File };

let target: FaceTarget | undefined;
let photoFor: FaceTarget | undefined;
const saving = new Set<string>();

const openKey = (): string => contactFaceKey(openCard()?.contact ?? {});
const mayTakePhoto = (key: string): boolean => !!services.messenger?.persistMemberFace && !!contactPhotoProfile(key, faceContext());
const isCurrentFaceTarget = (of: FaceTarget | undefined): of is FaceTarget =>
  !!of && of === target && of.mailbox === state.profile && of.key === openKey();

export function renderContactEditorFace(): void {
  const button = $('#contactEditorFace');
  const contact = openCard()?.contact;
  const key = openKey();
  button.hidden = !key;
  if (!key) return;
  const face = shownPicture(faceOf(key));
  const picture = $('#contactEditorFaceImage');
  picture.hidden = !face;
  if (face) picture.src = face;
  button.querySelector('span.avatar')?.remove();
  if (!face) button.append(avatar(contact?.name));
  const theirs = !!contactOwnFace(key) || !!contactPhotoProfile(key, faceContext());
  button.disabled = theirs && !mayTakePhoto(key);
  button.title = button.disabled && contactOwnFace(key) ? 'Their own picture' : 'Avatar';
}

const panelStep = stepWhileOpen(() => showContactFacePanel(false));

function showContactFacePanel(open: boolean): void {
  panelStep(open);
  target = open ? { mailbox: state.profile, key: openKey() } : undefined;
  photoFor = undefined;
  $('#contactFacePanel').hidden = !open;
  $('#contactEditorFace').ariaExpanded = String(open);
  $('#contactFaceFile').value = '';
  $('#contactFaceStatus').textContent = '';
  if (!open) return;
  syncContactFaceControls();
  renderContactFaceGrid();
}

function syncContactFaceControls(): void {
  const key = openKey();
  $('#contactFaceUpload').hidden = !mayTakePhoto(key);
  $('#contactFaceUpload').disabled = saving.has(key);
  $('#contactFaceGrid').inert = saving.has(key);
}

function renderContactFaceGrid(): void {
  const shown = faceOf(openKey());
  $('#contactFaceGrid').replaceChildren(
    ...memberAvatars().map(({ key, label, image }) =>
      h(
        'button',
        {
          type: 'button',
          title: label,
          class: image.startsWith('/avatars/') ? 'is-person' : undefined,
          'aria-pressed': String(image === shown),
          onclick: () => void applyContactFace(target, { avatar: key }),
        },
        h('img', { src: image, alt: label, loading: 'lazy' }),
        icon('i-check'),
      ),
    ),
  );
}

async function toggle(): Promise<void> {
  showContactFacePanel(!!$('#contactFacePanel').hidden);
  const mine = target;
  if (!mine || memberAvatars().length > 0) return;
  try {
    await loadContactFaces();
    if (isCurrentFaceTarget(mine)) renderContactFaceGrid();
  } catch (failure) {
    if (isCurrentFaceTarget(mine)) $('#contactFaceStatus').textContent = (failure as Error).message;
  }
}

async function applyContactFace(of: FaceTarget | undefined, choice: Choice): Promise<void> {
  if (!isCurrentFaceTarget(of) || !of.mailbox || !of.key || saving.has(of.key)) return;
  const { mailbox, key } = of;
  const own = mayTakePhoto(key) ? contactPhotoProfile(key, faceContext()) : '';
  if ('file' in choice && !own) return;
  saving.add(key);
  const isThere = stillThere();
  syncContactFaceControls();
  try {
    if ('file' in choice) {
      $('#contactFaceStatus').textContent = 'Saving photo…';
      const photo = await scaledPhoto(choice.file, LONGEST_EDGE);
      if (!isCurrentFaceTarget(of)) return;
      await services.messenger?.persistMemberFace?.(own, { photo });
    } else if (own) await services.messenger?.persistMemberFace?.(own, choice);
    else await chooseContactFace(mailbox, key, choice.avatar);
    if (!isCurrentFaceTarget(of)) return;
    showContactFacePanel(false);
    if (isThere()) $('#contactEditorFace').focus();
  } catch (failure) {
    if (isCurrentFaceTarget(of)) $('#contactFaceStatus').textContent = (failure as Error).message || NOT_SAVED;
  } finally {
    saving.delete(key);
    if (!$('#contactFacePanel').hidden) syncContactFaceControls();
  }
}

/** The face that another contact's card shows: known at once, or fetched when there is none yet. */
async function showFaceOf(card: OpenCard | undefined): Promise<void> {
  showContactFacePanel(false);
  renderContactEditorFace();
  if (!card?.contact) return;
  if (state.messageDirectory.length === 0 && card.contact.email) await services.messenger?.loadMessageDirectory().catch(() => {});
  await loadContactFaces().catch(() => {});
  if (openCard() !== card) return;
  renderContactEditorFace();
  const key = openKey();
  if (key && !contactOwnFace(key) && !contactPhotoProfile(key, faceContext())) await mountContactFaces([key]);
}

/** Called once. */
export function bindContactFacePicker(): void {
  followCard(showFaceOf);
  followFaces(renderContactEditorFace);
  $('#contactEditorFace').addEventListener('click', () => void toggle());
  $('#contactFaceClose').addEventListener('click', () => {
    showContactFacePanel(false);
    $('#contactEditorFace').focus();
  });
  $('.contact-editor-head')!.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || $('#contactFacePanel').hidden) return;
    // The window around stays.
    event.preventDefault();
    $('#contactFaceClose').click();
  });
  const input = $('#contactFaceFile');
  $('#contactFaceUpload').addEventListener('click', () => {
    photoFor = target;
    input.value = '';
    input.click();
  });
  input.addEventListener('change', () => {
    const [file] = input.files ?? [];
    const of = photoFor;
    photoFor = undefined;
    if (file) void applyContactFace(of, { file });
    input.value = '';
  });
}
