// The live face check: one picture straight on, then one for each thing that the server asks for. A photograph cannot follow the words.
import type { FaceCapture } from '../rules/bio.ts';
import {
  FACE_CUES,
  type FaceAction,
  type FaceStep,
  faceShows,
  faceTurn,
  holdOf,
  isProfile,
  isSide,
  missedWords,
  motionOf,
  type Pose,
  profileYaw,
  sideCue,
} from '../rules/face.ts';
import type { FaceModel } from './face-model.ts';
import type { BioPreview, CameraBox } from './preview.ts';

const MISSED_AFTER = 12_000;
const SHOWN_MS = 350;
/** Without a model nobody sees what happens, so three pictures are taken a moment apart. */
const BLIND_WAITS = [600, 800, 800];

const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));
const nextFrame = (): Promise<void> => new Promise((resolve) => requestAnimationFrame(() => resolve()));

interface Asked extends Pick<CameraBox, 'video' | 'cue'> {
  actions: readonly FaceAction[];
  /** Each turn goes as far as the profile. */
  sweep?: boolean;
  /** The model on its way; without one the scan is looked at by people. */
  face: Promise<FaceModel>;
  /** Shows how far the check is, outside the camera. */
  say(words: string): void;
  preview: BioPreview;
}

export async function faceCheck({ video, cue, actions, sweep = false, face, say, preview }: Asked): Promise<FaceCapture> {
  const photos: string[] = [];
  const greys: Uint8ClampedArray[] = [];
  const takePicture = (): void => {
    photos.push(draw(video, 640).toDataURL('image/jpeg', 0.82));
    greys.push(greyLevels(video));
  };
  cue.textContent = 'Getting the face check ready…';
  const model = await preview.waitFor(face.catch(() => undefined));
  if (!model) {
    cue.textContent = FACE_CUES.front;
    for (const wait of BLIND_WAITS) {
      await preview.waitFor(pause(wait));
      takePicture();
    }
    return { photos, presence: null, motion: motionOf(greys), face: { seen: [] } };
  }
  const seen: FaceAction[] = [];
  const pose: Pose = {};
  for (const step of ['front', ...actions] as const) {
    cue.textContent = sweep && isSide(step) ? sideCue(step) : (FACE_CUES[step] ?? step);
    if (step !== 'front') say(`3 of 4 · The face check: ${seen.length + 1} of ${actions.length}`);
    await watch(step, model, video, preview, sweep ? pose : undefined);
    takePicture();
    if (step !== 'front') seen.push(step);
    cue.textContent = '✓';
    await preview.waitFor(pause(SHOWN_MS));
  }
  preview.assertActive();
  return { photos, presence: photos.map(() => 1), motion: motionOf(greys), face: { seen, pose } };
}

/** With a `pose`, a turn must reach the profile, and is noted there. */
async function watch(step: FaceStep, model: FaceModel, video: HTMLVideoElement, preview: BioPreview, pose?: Pose): Promise<void> {
  const began = performance.now();
  let lookedAt = -1;
  let since: number | undefined;
  for (;;) {
    await preview.waitFor(nextFrame());
    if (performance.now() - began > MISSED_AFTER) throw new Error(missedWords(step));
    if (video.currentTime === lookedAt || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) continue;
    lookedAt = video.currentTime;
    const faces = await preview.waitFor(model.look(video));
    if (faces.length > 1) throw new Error('Only you should be in front of the camera. Tap Start bio scan again.');
    const [face] = faces;
    const yaw = pose && isSide(step) ? profileYaw(face?.matrix) : undefined;
    const isEnough = !pose || !isSide(step) || isProfile(step, yaw, pose);
    if (!face || !isEnough || !faceShows(step, { turn: faceTurn(face.points), shapes: face.shapes })) {
      since = undefined;
      continue;
    }
    since ??= performance.now();
    if (performance.now() - since < holdOf(step, !!pose)) continue;
    if (pose && isSide(step)) pose[step] = yaw;
    return;
  }
}

function draw(video: HTMLVideoElement, width: number, height?: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height ?? Math.round((width * (video.videoHeight || 480)) / (video.videoWidth || 640));
  canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height);
  return canvas;
}

function greyLevels(video: HTMLVideoElement): Uint8ClampedArray {
  const { data } = draw(video, 64, 48).getContext('2d')!.getImageData(0, 0, 64, 48);
  return Uint8ClampedArray.from({ length: 64 * 48 }, (_, place) => (data[place * 4]! + data[place * 4 + 1]! + data[place * 4 + 2]!) / 3);
}
