// Tells the person from the room behind them, beside the page, so that words and pictures there never wait for it. What does the work was
// written for a page: it looks for a document, which this worker pretends to have.

interface Results {
  segmentationMask: ImageBitmap;
}
interface Segmentation {
  setOptions(options: { modelSelection: 0 | 1; useCpuInference: boolean }): void;
  initialize(): Promise<void>;
  onResults(take: (results: Results) => void): void;
  send(inputs: { image: OffscreenCanvas }, at: number): Promise<void>;
}

const scope = self as unknown as {
  window: unknown;
  document: unknown;
  importScripts(address: string): void;
  SelfieSegmentation: new (config: { locateFile(name: string): string }) => Segmentation;
  postMessage(answer: object, moved?: Transferable[]): void;
};

interface PretendedElement {
  [name: string]: unknown;
  src?: string;
  load?(): void;
}
const pretendedElement = (): PretendedElement => ({
  style: {},
  setAttribute(name: string, value: unknown) {
    this[name] = value;
  },
  addEventListener(type: string, listener: unknown) {
    this[type] = listener;
  },
});
scope.window = self;
scope.document = {
  ...pretendedElement(),
  createElement: (kind: string) => (kind === 'canvas' ? Object.assign(new OffscreenCanvas(1, 1), { style: {} }) : pretendedElement()),
  body: {
    appendChild(script: PretendedElement) {
      scope.importScripts(script.src!);
      script.load?.();
    },
  },
};

/** Whether a graphics card draws. Where a program pretends to be one, the processor itself is several times faster. */
function hasGraphicsCard(): boolean {
  const drawing = new OffscreenCanvas(1, 1).getContext('webgl2');
  if (!drawing) return false;
  const named = drawing.getExtension('WEBGL_debug_renderer_info');
  const name = String(drawing.getParameter(named ? named.UNMASKED_RENDERER_WEBGL : drawing.RENDERER));
  drawing.getExtension('WEBGL_lose_context')?.loseContext();
  return !/swiftshader|llvmpipe|softpipe|software|basic render/i.test(name);
}

const MASK_EDGE = 256;
let loading: Promise<Segmentation> | undefined;

async function load(isUpright: boolean): Promise<Segmentation> {
  const files = new URL('/conference-vision/', location.origin).href;
  const model = new URL(isUpright ? '/conference-segmenter-upright.tflite' : '/conference-segmenter.tflite', location.origin).href;
  // Without it the work would begin, and find nobody.
  const answer = await fetch(model);
  if (!answer.ok || (await answer.arrayBuffer()).byteLength < 1000) throw new Error('The model is not there');
  scope.importScripts(`${files}selfie_segmentation.js`);
  const segmentation = new scope.SelfieSegmentation({ locateFile: (name) => (name.endsWith('.tflite') ? model : files + name) });
  segmentation.setOptions({ modelSelection: isUpright ? 0 : 1, useCpuInference: !hasGraphicsCard() });
  await segmentation.initialize();
  return segmentation;
}

async function look(picture: ImageBitmap, at: number): Promise<void> {
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  picture.close();
  loading ??= load(height > width);
  const segmentation = await loading;
  let mask: ImageBitmap | undefined;
  segmentation.onResults((results) => {
    mask = results.segmentationMask;
  });
  await segmentation.send({ image: canvas }, at);
  if (!mask) {
    scope.postMessage({});
    return;
  }
  const scale = MASK_EDGE / Math.max(width, height);
  const small = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
  const drawing = small.getContext('2d', { willReadFrequently: true })!;
  drawing.drawImage(mask, 0, 0, small.width, small.height);
  const { data } = drawing.getImageData(0, 0, small.width, small.height);
  const confidences = new Uint8Array(data.length / 4);
  for (let place = 0; place < confidences.length; place += 1) confidences[place] = data[place * 4 + 3]!;
  scope.postMessage({ mask: { width: small.width, height: small.height, confidences } }, [confidences.buffer]);
}

addEventListener('message', ({ data }: MessageEvent<{ picture: ImageBitmap; at: number }>) => {
  look(data.picture, data.at).catch((failure: unknown) => scope.postMessage({ failure: String(failure) }));
});
