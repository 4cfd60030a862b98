import { toast } from '../drawing/toast.ts';
import { fileList } from '../files/file-data.ts';
import { services } from '../services.ts';

export interface CameraChoice {
  photoOnly?: boolean;
  /** Begins with films. */
  video?: boolean;
  /** Whom it goes to as soon as it is used: another chat may be open by then. */
  recipient?: string;
  /** The box that the camera lies over. */
  over?: () => DOMRect;
}

/** Takes a picture or a film for whoever asks. */
export async function openCameraFor(use: (file: File) => void, choice: CameraChoice = {}): Promise<void> {
  try {
    await services.calls?.openCamera({ toast, use, ...choice });
  } catch {
    toast('The camera could not be opened', 'error');
  }
}

/** Takes a picture or a film and adds it to a file field, which handles it like a file that was chosen by hand. */
export function openCameraInto(input: HTMLInputElement, choice: CameraChoice = {}): Promise<void> {
  return openCameraFor((file) => {
    input.files = fileList([...(input.files ?? []), file]);
    input.dispatchEvent(new Event('change', { bubbles: true }));
  }, choice);
}
