// What the server answers for greeting cards and films.

export interface GreetingCardReply {
  heading: string;
  paragraphs: string[];
  /** A picture that can be loaded. */
  image?: string;
  imageError?: string;
}

export interface VideoLinkReply {
  /** Where the film can be watched. */
  url: string;
  /** A picture of the code that leads there. */
  qrCode: string;
}

const VIDEO_TYPES = new Set(['video/mp4', 'video/webm', 'video/quicktime']);
const MOST_VIDEO_BYTES = 150 * 1024 * 1024;

/** Why a film can't go with a letter; nothing when it can. */
export function videoRefusal({ type, size }: { type: string; size: number }): string | undefined {
  if (!VIDEO_TYPES.has(type.toLowerCase())) return 'Choose an MP4, WebM or QuickTime video';
  return size > MOST_VIDEO_BYTES ? 'Choose a video no larger than 150 MB' : undefined;
}

/** The moment of a film that stands for it, in seconds. */
export const posterMoment = (duration: number): number => Math.min(1, (duration || 2) / 10);
