// One's own picture is moved and sized by hand before it is saved, and freed of its white background. What is saved is what is seen.
import { fetchBlob } from '#page/asking/fetch-file.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { letBackClose } from '#windows/back/back-steps.ts';
import { untilHandsRest } from '#windows/keyboard/still-there.ts';
import { $ } from '../dom.ts';
import { LARGEST_ZOOM, type Placement, placed, SIDE, workingSize, zoomedByWheel } from '../rules/picture-placement.ts';
import { clearWhite, whiteCorners } from '../rules/picture-points.ts';
import { state } from '../state.ts';
import { showFacePanel } from './face-panel.ts';
import { persistMemberFace } from './faces.ts';
import './picture-tool.css';

const RESTED_MS = 1500;

type Drawn = HTMLCanvasElement | ImageBitmap;
interface Copies {
  plain: Drawn;
  /** Absent where the picture's points can't be read. */
  cleared?: Drawn;
  isBeforeWhite: boolean;
}
/** What comes back from beside the page. */
export interface Cut extends Copies {
  plain: ImageBitmap;
  cleared: ImageBitmap;
}

/** `source` is a file or the address of a picture. */
export async function pictureTool(source: Blob | string): Promise<void> {
  const { profile } = state;
  let copies: Copies;
  setLoading($('#chatFacePhoto'), true);
  try {
    copies = await workingCopies(source);
  } catch {
    toast('This picture could not be read. Choose another one.', 'error');
    return;
  } finally {
    setLoading($('#chatFacePhoto'), false);
  }
  // It opens by itself, and not for somebody who has closed the panel meanwhile.
  await untilHandsRest(RESTED_MS);
  if (state.profile === profile && !$('#chatFacePanel').hidden) showTool(copies, profile);
}

async function workingCopies(source: Blob | string): Promise<Copies> {
  const file = typeof source === 'string' ? await fetchBlob(source).catch(() => undefined) : source;
  const address = file ? URL.createObjectURL(file) : (source as string);
  // A drawing has no size of its own, and only the page can read it.
  const isDrawing = file?.type === 'image/svg+xml';
  try {
    return (file && !isDrawing && (await cutBeside(file))) || copiesOf(await loaded(address), isDrawing);
  } finally {
    if (file) URL.revokeObjectURL(address);
  }
}

/** Nothing when this browser can't, or the picture can't be read. */
function cutBeside(file: Blob): Promise<Cut | undefined> {
  return new Promise((resolve) => {
    const worker = new Worker(new URL('./cut.worker.ts', import.meta.url), { type: 'module' });
    const end = (cut?: Cut): void => {
      worker.terminate();
      resolve(cut);
    };
    worker.addEventListener('message', ({ data }: MessageEvent<Cut | undefined>) => end(data));
    worker.addEventListener('error', () => end());
    worker.postMessage(file);
  });
}

function loaded(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const picture = new Image();
    picture.onload = () => resolve(picture);
    picture.onerror = reject;
    picture.src = address;
  });
}

function copiesOf(picture: HTMLImageElement, isDrawing: boolean): Copies {
  const { naturalWidth, naturalHeight } = picture;
  const { width, height } = isDrawing ? { width: SIDE, height: SIDE } : workingSize({ width: naturalWidth, height: naturalHeight });
  const plain = h('canvas', { width, height });
  const pen = plain.getContext('2d', { willReadFrequently: true })!;
  pen.drawImage(picture, 0, 0, width, height);
  try {
    const points = pen.getImageData(0, 0, width, height);
    const isBeforeWhite = whiteCorners(points.data, width, height);
    clearWhite(points.data, width, height);
    const cleared = h('canvas', { width, height });
    cleared.getContext('2d')!.putImageData(points, 0, 0);
    return { plain, cleared, isBeforeWhite };
  } catch {
    // It belongs to another site.
    return { plain, isBeforeWhite: false };
  }
}

function showTool({ plain, cleared, isBeforeWhite }: Copies, profile: string): void {
  const place: Placement = { zoom: 1, x: 0, y: 0 };
  const square = h('canvas', { width: SIDE, height: SIDE, role: 'img', 'aria-label': 'Your picture - drag it to move it' });
  const size = h('input', { type: 'range', min: 1, max: LARGEST_ZOOM, step: 0.01, value: 1 });
  const white = h('input', { type: 'checkbox', disabled: !cleared });
  white.checked = isBeforeWhite;
  const save = h('button', { class: 'button primary', type: 'button' }, 'Save');
  const cancel = h('button', { class: 'button', type: 'button' }, 'Cancel');
  const tool = h(
    'dialog',
    { class: 'chat-picture-tool', 'aria-label': 'Your picture' },
    h('h2', {}, 'Your picture'),
    square,
    h('label', { class: 'field' }, 'Size', size),
    h('label', { class: 'tick' }, white, 'Remove the white background'),
    h('div', { class: 'actions' }, cancel, save),
  );

  const pen = square.getContext('2d')!;
  const draw = (): void => {
    const { left, top, width, height } = placed(plain, place);
    pen.clearRect(0, 0, SIDE, SIDE);
    pen.drawImage(white.checked && cleared ? cleared : plain, left, top, width, height);
  };
  const drawSoon = onceAFrame(draw);
  const resize = (): void => {
    place.zoom = Number(size.value) || 1;
    drawSoon();
  };
  const from = { x: 0, y: 0 };
  gesture(square, {
    start() {
      Object.assign(from, { x: place.x, y: place.y });
      return true;
    },
    move({ x, y }) {
      const scale = SIDE / (square.clientWidth || SIDE);
      Object.assign(place, { x: from.x + x * scale, y: from.y + y * scale });
      draw();
    },
  });
  square.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      size.value = String(zoomedByWheel(place.zoom, event.deltaY));
      resize();
    },
    { passive: false },
  );
  size.addEventListener('input', resize);
  white.addEventListener('change', draw);
  tool.addEventListener('close', () => tool.remove());
  cancel.addEventListener('click', () => tool.close());
  save.addEventListener('click', async () => {
    setLoading(save, true);
    try {
      draw();
      await persistMemberFace(profile, { photo: square.toDataURL('image/png') });
      // Who has left the tool meanwhile may have opened the panel anew.
      if (tool.open && state.profile === profile) showFacePanel(false);
      tool.close();
    } catch (failure) {
      toast((failure as Error).message, 'error');
      setLoading(save, false);
    }
  });
  document.body.append(tool);
  tool.showModal();
  letBackClose(tool, () => tool.close());
  draw();
  size.focus();
}
