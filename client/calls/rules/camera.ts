// What the camera window decides without a camera.

export const MAX_SECONDS = 15;

/** Phones, tablets and narrow windows give the camera the whole screen. A tablet may call itself a computer, which has no touch. */
export const fullScreen = (agent: string, platform: string, touches: number, width: number): boolean =>
  /iPad|iPhone|iPod|Android/i.test(agent) || (platform === 'MacIntel' && touches > 1) || width < 700;

export const clock = (seconds: number): string => `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

const VIDEO_TYPES = ['video/webm;codecs=vp9,opus', 'video/webm;codecs=vp8,opus', 'video/webm', 'video/mp4'];
export const videoType = (supported: (type: string) => boolean): string => VIDEO_TYPES.find((type) => supported(type)) ?? '';

/** Whoever takes the film compares plain types, without codecs. */
export const bareType = (type: string): string => type.split(';')[0]!.trim();

interface CameraBox {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** The window is the picture: as large as it may be, in the middle. */
export function popupBox(ratio: number, screenWidth: number, screenHeight: number): CameraBox {
  const width = Math.round(Math.min(760, 0.86 * screenWidth, 0.82 * screenHeight * ratio));
  const height = Math.round(width / ratio);
  return { width, height, left: Math.round((screenWidth - width) / 2), top: Math.round((screenHeight - height) / 2) };
}
