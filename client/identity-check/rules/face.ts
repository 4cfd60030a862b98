// What a face in front of the camera is asked to do, and whether one picture of it shows that.

export type FaceAction = 'left' | 'right' | 'blink' | 'smile';
export type FaceStep = 'front' | FaceAction;

export const FACE_ACTIONS: readonly FaceAction[] = ['left', 'right', 'blink', 'smile'];

export const FACE_CUES: Readonly<Record<FaceStep, string>> = {
  front: 'Look straight into the camera',
  left: 'Turn your head to the left',
  right: 'Turn your head to the right',
  blink: 'Blink slowly',
  smile: 'Smile',
};

const MISSED: Readonly<Record<FaceAction, string>> = {
  left: 'We did not see you turn your head to the left.',
  right: 'We did not see you turn your head to the right.',
  blink: 'We did not see you blink.',
  smile: 'We did not see you smile.',
};

export const missedWords = (step: FaceStep): string =>
  step === 'front'
    ? 'No face was seen. Hold the device in front of you, in good light, and tap Start bio scan again.'
    : `${MISSED[step]} Look into the camera in good light and tap Start bio scan again.`;

/** Points of a face by their number, as shares of the picture. 1 is the tip of the nose, 234 and 454 are the face's outer edges. */
export type FacePoints = readonly { x: number; y: number }[];

/** About 0.5 straight on; towards 1 as somebody turns to their own left, towards 0 to their right. */
export function faceTurn(points: FacePoints): number {
  const [nose, right, left] = [1, 234, 454].map((point) => points[point]?.x ?? 0) as [number, number, number];
  const width = left - right;
  return width > 0 ? (nose - right) / width : 0.5;
}

/** How much of an expression there is, from 0 to 1. */
export type FaceShapes = Readonly<Partial<Record<'eyeBlinkLeft' | 'eyeBlinkRight' | 'mouthSmileLeft' | 'mouthSmileRight', number>>>;

export function faceShows(step: FaceStep, { turn, shapes }: { turn: number; shapes: FaceShapes }): boolean {
  const { eyeBlinkLeft = 0, eyeBlinkRight = 0, mouthSmileLeft = 0, mouthSmileRight = 0 } = shapes;
  switch (step) {
    case 'front':
      return Math.abs(turn - 0.5) < 0.12 && Math.max(eyeBlinkLeft, eyeBlinkRight) < 0.35;
    case 'left':
      return turn > 0.7;
    case 'right':
      return turn < 0.3;
    case 'blink':
      return Math.min(eyeBlinkLeft, eyeBlinkRight) > 0.45;
    case 'smile':
      return (mouthSmileLeft + mouthSmileRight) / 2 > 0.5;
  }
}

/** The sides at which somebody passed who turned as far as their profile, in degrees. */
export type Pose = Partial<Record<'left' | 'right', number>>;

export const isSide = (step: FaceStep): step is 'left' | 'right' => step === 'left' || step === 'right';

/** How far the head is turned, in degrees, from its matrix in columns; nothing where that can't be told. */
export function profileYaw(matrix: readonly number[] | undefined): number | undefined {
  if (matrix?.length !== 16) return undefined;
  const [across, ahead] = [matrix[8]!, matrix[10]!];
  if (!Number.isFinite(across) || !Number.isFinite(ahead) || Math.hypot(across, ahead) < 0.001) return undefined;
  return (Math.atan2(across, ahead) * 180) / Math.PI;
}

/**
 * How far the model reads a head that turns to its profile, measured on heads in space: one turned by 45° is read as 18 to 30°, and
 * beyond some 60° no face is found any more.
 */
const LEAST_SIDE = 18;
const MOST_SIDE = 110;
/** From one side to the other: nobody holds up two pictures of that. */
const LEAST_SWEEP = 40;

/** Whether a head went from one side to the other. */
export const hasSwept = ({ left, right }: Pose): boolean =>
  left !== undefined && right !== undefined && Math.abs(left - right) >= LEAST_SWEEP;

/** Whether a head is turned as far to this side as can be read, and far enough from the other one where it has been there. */
export function isProfile(side: 'left' | 'right', yaw: number | undefined, pose: Pose): yaw is number {
  if (yaw === undefined || Math.abs(yaw) < LEAST_SIDE || Math.abs(yaw) > MOST_SIDE) return false;
  const other = side === 'left' ? 'right' : 'left';
  return pose[other] === undefined || hasSwept({ ...pose, [side]: yaw });
}

export const sideCue = (side: 'left' | 'right'): string =>
  `Turn slowly to your ${side} profile. Move the phone around your face if that is more comfortable.`;

/** How long a step must show before it counts. */
export const holdOf = (step: FaceStep, sweep = false): number => (step === 'front' ? 400 : sweep && isSide(step) ? 120 : 0);

/** The mean change between pictures that follow each other, from 0 to 1; nothing where there is no pair. */
export function motionOf(pictures: readonly ArrayLike<number>[]): number | null {
  const changes = pictures.slice(1).map((picture, before) => {
    let sum = 0;
    for (let place = 0; place < picture.length; place++) sum += Math.abs(picture[place]! - pictures[before]![place]!);
    return sum / picture.length / 255;
  });
  return changes.length > 0 ? changes.reduce((sum, change) => sum + change, 0) / changes.length : null;
}

type Point = readonly [x: number, y: number, depth?: number];

/** How open an eye is that looks at the camera, and how wide a mouth is that rests, as shares of the eye's and the face's width. */
const OPEN_EYE = 0.28;
const RESTING_MOUTH = 0.36;
const SMILE = 0.1;

const share = (value: number): number => Math.min(1, Math.max(0, value));

/** Reads expressions from the points of a face in pixels: how far the lids are apart, and how wide the mouth is. */
export function shapesOf(points: readonly Point[]): FaceShapes {
  const distance = (one: number, other: number): number => {
    const [from, to] = [points[one]!, points[other]!];
    return Math.hypot(from[0] - to[0], from[1] - to[1]);
  };
  const closed = (opening: number, width: number): number => share(1 - opening / width / OPEN_EYE);
  const smile = share((distance(61, 291) / distance(234, 454) - RESTING_MOUTH) / SMILE);
  return {
    eyeBlinkRight: closed(distance(159, 145), distance(33, 133)),
    eyeBlinkLeft: closed(distance(386, 374), distance(263, 362)),
    mouthSmileLeft: smile,
    mouthSmileRight: smile,
  };
}

/** The head's turn around its upright axis, as a matrix in columns, from the depth of the face's outer edges. */
export function headMatrix(points: readonly Point[]): number[] {
  const [right, left] = [points[234]!, points[454]!];
  const [across, depth] = [left[0] - right[0], (left[2] ?? 0) - (right[2] ?? 0)];
  const length = Math.hypot(across, depth) || 1;
  const [cosine, sine] = [across / length, depth / length];
  return [cosine, 0, -sine, 0, 0, 1, 0, 0, sine, 0, cosine, 0, 0, 0, 0, 1];
}
