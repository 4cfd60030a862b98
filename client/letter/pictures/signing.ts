// Signatures and stamps: a picture becomes one on the letter, and the ones used last are remembered, so that a letter can be signed at a word.
import { recall, remember } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { newId } from '#page/rules/new-id.ts';
import { $ } from '../dom.ts';
import { letterProfile, sameLetter } from '../owner.ts';
import { invalidateLetterCertification } from '../revision.ts';
import type { LetterAssetRecord } from '../rules/picture-kinds.ts';
import { state } from '../state.ts';
import { recordLetterEvent } from '../status.ts';
import { boundedLetterAsset } from './bounded-pictures.ts';
import { insertLetterImage, isLetterCertified, tellSignaturesChanged } from './placed-assets.ts';
import { MOST_SIGNATURES } from './signatures.ts';

export const ANOTHER_LETTER = 'Another letter was opened before this finished.';

type SigningMode = 'signature' | 'stamp';

/** The certificate is the caller's to end. Nothing is signed any more once `isAsked` says no; else it gives what stands on the page. */
export async function applyLetterAssetRecord(
  record: LetterAssetRecord,
  mode: SigningMode,
  isAsked = () => true,
): Promise<HTMLElement | undefined> {
  const isWanted = sameLetter();
  const picture = await boundedLetterAsset(record);
  if (!isAsked()) return undefined;
  if (!isWanted()) throw new Error(ANOTHER_LETTER);
  const block = insertLetterImage(picture, mode, record.fileName || mode);
  if (mode === 'signature' && state.letterSignatureEvents.length < MOST_SIGNATURES) {
    const event = { id: newId(), signedAt: new Date().toISOString() };
    Object.assign(block.dataset, { signatureEventId: event.id, signedAt: event.signedAt });
    state.letterSignatureEvents = [...state.letterSignatureEvents, event];
    recordLetterEvent(`${state.letterSignatureEvents.length === 1 ? 'First' : 'Second'} signature recorded`, event.signedAt);
    tellSignaturesChanged(isLetterCertified());
  }
  const preview = $(mode === 'signature' ? '#letterSignaturePreview' : '#letterStampPreview');
  preview.src = picture;
  preview.hidden = false;
  preview.parentElement!.classList.add('has-image');
  return block;
}

type Remembered = Partial<Record<SigningMode, Pick<LetterAssetRecord, 'id' | 'fileName'>>>;
const keyOf = (profile: string): string => ownKey('zunt-letter-default-assets:') + profile;

function remembered(profile: string): Remembered {
  try {
    const kept = JSON.parse(recall(keyOf(profile)) ?? '{}') as Remembered | null;
    return kept && typeof kept === 'object' ? kept : {};
  } catch {
    return {};
  }
}

export function rememberDefaultLetterAsset(mode: SigningMode, { id, fileName }: LetterAssetRecord): void {
  const profile = letterProfile();
  if (profile) remember(keyOf(profile), JSON.stringify({ ...remembered(profile), [mode]: { id, fileName } }));
}

/** False when none is remembered, or it cannot be had. */
export async function applyDefaultLetterAsset(mode: SigningMode, expectedProfile = letterProfile()): Promise<boolean> {
  const record = remembered(expectedProfile)[mode];
  if (!expectedProfile || !record?.id) return false;
  try {
    await applyLetterAssetRecord(record, mode);
    // A letter that was filed before is another one now.
    invalidateLetterCertification();
    return true;
  } catch {
    return false;
  }
}
