import type { PasskeyOptionsJson, WebAuthnCredentialJson } from '#identity/rules/passkey-json.ts';
import type { FaceAction, Pose } from './face.ts';

/** What a bio scan begins with. */
export interface BioOptions {
  /** A passkey is to be made on this device; otherwise one is there and confirms. */
  setup: boolean;
  options: PasskeyOptionsJson;
  actions: FaceAction[];
  /** Each turn goes as far as the profile. */
  sweep?: boolean;
  token: string;
  faceToken: string;
}

export interface CaptureLocation {
  latitude: number;
  longitude: number;
  /** In metres. */
  accuracy: number;
  observedAt: string;
}

export interface FaceCapture {
  /** JPEGs as addresses: one straight on, then one for each action. */
  photos: string[];
  /** 1 for each picture that was taken after its action was seen; nothing where nobody could look. */
  presence: number[] | null;
  motion: number | null;
  /** What was seen; after turns to a full profile also how far they went. */
  face: { seen: FaceAction[]; pose?: Pose };
}

export interface BioScanRecord extends FaceCapture {
  challengeToken: string;
  credential: WebAuthnCredentialJson;
  setup: boolean;
  device: string;
  faceToken: string;
  location: CaptureLocation;
}

/** Where somebody goes on whose device cannot do it. */
export const PHONE = 'Finish the bio scan on your phone: sign in to ZUNT Land there, open the Vadozud Evereravo, then Identity.';

export type BioStage = 'device' | 'camera' | 'location' | 'send';

interface Circumstances {
  /** The options had arrived before the tap, so that the prompt could open at once. */
  wasReady: boolean;
  setup: boolean;
}

/** What to say of a scan that ended, and whether the next one makes a passkey here. */
export function scanFailure(
  stage: BioStage,
  failure: Error,
  { wasReady, setup }: Circumstances = { wasReady: true, setup: false },
): { words: string; setup: boolean } {
  const say = (words: string, setup = false) => ({ words, setup });
  const { name } = failure;
  if (stage === 'device' && ['NotAllowedError', 'AbortError'].includes(name)) {
    if (!wasReady) return say('Tap Start bio scan again to open the device verification prompt.');
    if (setup) return say('Device verification was cancelled. Tap Start bio scan to try again.');
    return say('Device verification was cancelled or a passkey is not set up here. Tap Start bio scan to set it up here.', true);
  }
  if (stage === 'device' && name === 'InvalidStateError')
    return say('A passkey is already set up on this device. Tap Start bio scan and confirm it.');
  if (stage === 'camera' && name === 'NotAllowedError')
    return say("The camera was not allowed. Allow the camera for ZUNT Land in this device's settings, then tap Start bio scan.");
  if (stage === 'camera' && ['NotFoundError', 'OverconstrainedError'].includes(name)) return say(`No camera was found. ${PHONE}`);
  return say(failure.message || 'The bio scan stopped. Tap Start bio scan to try again.');
}

/** What comes before the bio scan, for somebody who wants to begin it. */
export function firstMissing(missing: readonly string[]): string {
  if (missing.includes('profile')) return 'your identity details';
  if (missing.includes('id')) return 'your identity document';
  return missing.includes('address') ? 'your proof of address' : 'the earlier registration steps';
}
