// The bio scan: a passkey of the member's device, where it is, and pictures of the face that did what this server asked for.
import { randomInt } from 'node:crypto';
import type { BioOptions } from '#identity-check/rules/bio.ts';
import { FACE_ACTIONS, type FaceAction } from '#identity-check/rules/face.ts';
import { markOf } from '../base/data/secrets.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, flag, list, number, oneOf, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { addPasskey, askForPasskey, checkPasskey, hasPasskeyHere, offerPasskey, passkeysOf } from '../identity/passkeys.ts';
import { paperBytes } from './papers.ts';
import { requireOpen, sendBio } from './store.ts';

const PURPOSE = 'bio scan';
const ACTIONS = 3;
const FACE_MS = 15 * 60_000;
const JPEG = 'data:image/jpeg;base64,';
/** Two pictures of somebody who turned or blinked are never the same. */
const LEAST_MOTION = 0.002;

function drawActions(): FaceAction[] {
  const left = [...FACE_ACTIONS];
  return Array.from({ length: ACTIONS }, () => left.splice(randomInt(left.length), 1)[0]!);
}

const faceMark = (platform: Platform, person: string, asked: string): string => markOf(platform, `face check of ${person}: ${asked}`);

/** What was asked for travels with the page, under a mark that only this server can make. */
function faceTokenOf(platform: Platform, person: string, actions: readonly FaceAction[]): string {
  const asked = `${actions.join(',')} ${Date.now() + FACE_MS}`;
  return `${asked} ${faceMark(platform, person, asked)}`;
}

function askedActions(platform: Platform, person: string, token: string): string {
  const [actions = '', until = '', mark = ''] = token.split(' ');
  if (mark !== faceMark(platform, person, `${actions} ${until}`) || Number(until) < Date.now())
    refuse(403, 'This took too long. Please try again.');
  return actions;
}

export async function bioOptions(asked: Asked, platform: Platform): Promise<BioOptions> {
  const person = asked.get('person');
  const { setup: wanted } = await readFields(asked, { setup: flag });
  const setup = wanted || !hasPasskeyHere(asked, platform, person.id);
  const { token, options } = await (setup ? offerPasskey(asked, platform, person) : askForPasskey(asked, platform, person.id, PURPOSE));
  const actions = drawActions();
  return { setup, options: options as BioOptions['options'], actions, token, faceToken: faceTokenOf(platform, person.id, actions) };
}

export async function takeBio(asked: Asked, platform: Platform): Promise<void> {
  const person = asked.get('person');
  const sent = await readFields(asked, {
    challengeToken: text,
    credential: anything,
    setup: flag,
    device: textUpTo(40),
    faceToken: text,
    location: record({ latitude: number, longitude: number, accuracy: number, observedAt: textUpTo(40) }),
    photos: list(text),
    presence: (given) => (Array.isArray(given) ? given.length : null),
    motion: optional((given, name) => (given === null ? null : number(given, name))),
    face: record({ seen: list(oneOf(...FACE_ACTIONS)) }),
  });
  const { challengeToken: token, credential, setup, device, location, photos, presence, motion = null, face } = sent;
  requireOpen(platform.database, person.id, 'bio');
  const actions = askedActions(platform, person.id, sent.faceToken);
  if (photos.length === 0 || photos.length > ACTIONS + 1 || !photos.every((photo) => photo.startsWith(JPEG)))
    refuse(400, 'The pictures of your face could not be read. Please try again.');
  const pictures = photos.map((photo, place) => ({ name: `Face ${place + 1}.jpg`, bytes: paperBytes(photo.slice(JPEG.length)) }));
  if (setup) {
    const { id } = (credential ?? {}) as { id?: unknown };
    // A passkey that is known already proves nothing by its name.
    if (passkeysOf(platform, person.id).some((passkey) => passkey.id === id)) refuse(409, 'Confirm with the passkey that is set up here.');
    await addPasskey(asked, platform, person, { token, credential, label: device || 'This device' });
  } else await checkPasskey(asked, platform, person.id, PURPOSE, { token, credential });
  const hasFollowed = presence === photos.length && photos.length === ACTIONS + 1 && face.seen.join() === actions;
  const needsReview = !hasFollowed || (motion ?? 0) < LEAST_MOTION;
  sendBio(platform, person.id, { at: new Date().toISOString(), needsReview, device, location, presence, motion, face }, pictures);
}
