// What a member's device needs to cut a person out of the camera's picture. It comes from here, and no picture ever goes there.
import { createRequire } from 'node:module';
import { dirname, extname, join } from 'node:path';
import { forGuests } from '../base/people/access.ts';
import type { App } from '../base/platform.ts';
import { answerPackageFile } from '../base/site/unchanged.ts';

const FOLDER = dirname(createRequire(import.meta.url).resolve('@mediapipe/selfie_segmentation/package.json'));
const TYPES: Record<string, string> = { '.js': 'text/javascript', '.wasm': 'application/wasm' };

export function visionRoutes(app: App): void {
  const serve = (address: string, fileOf: (name: string) => string): void => {
    app.get(address, forGuests, (asked) => {
      const file = fileOf(asked.req.param('file') ?? '');
      return answerPackageFile(asked, join(FOLDER, file), TYPES[extname(file)] ?? 'application/octet-stream');
    });
  };
  serve('/conference-vision/:file{selfie_segmentation(?:_solution(?:_simd)?_wasm_bin)?\\.(?:js|wasm|binarypb)}', (file) => file);
  serve('/conference-segmenter.tflite', () => 'selfie_segmentation_landscape.tflite');
  serve('/conference-segmenter-upright.tflite', () => 'selfie_segmentation.tflite');
}
