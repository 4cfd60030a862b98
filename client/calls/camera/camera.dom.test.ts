import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { isAtRisk } from '#windows/closing/unfinished.ts';
import { deskDialogRoots, mountDialog } from '#windows/floating/lifted-dialog.ts';
import { installWindowFrame } from '#windows/floating/window-frame.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import { watchHands } from '#windows/keyboard/writing-on.ts';
import type { CameraOptions } from '../services.ts';
import { openCamera } from './camera.ts';

let given: MediaStream[];
/** What the browser answers next; it grants a camera unless a test says otherwise. */
let answer: () => Promise<MediaStream>;
let asked: MediaStreamConstraints[];

function madeUpCamera(): MediaStream {
  const canvas = document.createElement('canvas');
  canvas.width = 64;
  canvas.height = 36;
  const context = canvas.getContext('2d')!;
  const stream = canvas.captureStream(20);
  const drawing = setInterval(() => {
    context.fillStyle = `hsl(${Date.now() % 360} 50% 50%)`;
    context.fillRect(0, 0, 64, 36);
    if (stream.getTracks().every(({ readyState }) => readyState === 'ended')) clearInterval(drawing);
  }, 30);
  given.push(stream);
  return stream;
}

const isOn = (): boolean => given.some((stream) => stream.getTracks().some(({ readyState }) => readyState === 'live'));
const dialog = (): HTMLElement | null => document.querySelector('.zunt-cam');
const button = (name: string): HTMLElement =>
  [...dialog()!.querySelectorAll('button')].find((one) => one.ariaLabel === name || one.textContent === name)!;
const live = (): HTMLVideoElement => dialog()!.querySelector('.zunt-cam-live')!;
const isLive = (): Promise<void> => expect.poll(() => live().videoWidth).toBe(64);
const isTaken = (): Promise<void> => expect.poll(() => button('Use').parentElement!.hidden).toBe(false);

function open(options: Partial<CameraOptions> = {}) {
  const used: File[] = [];
  const toast = vi.fn();
  void openCamera({ toast, use: (file) => used.push(file), ...options });
  return { used, toast };
}

beforeEach(() => {
  given = [];
  asked = [];
  answer = async () => madeUpCamera();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation((wanted) => {
    asked.push(wanted!);
    return answer();
  });
});
afterEach(() => {
  if (dialog()) button('Close').click();
  vi.restoreAllMocks();
});

test('a picture is taken, taken again and used; the camera is off while its person decides', async () => {
  const { used } = open({ photoOnly: true, recipient: 'Jonas' });
  open();
  expect(document.querySelectorAll('.zunt-cam')).toHaveLength(1);
  button('Take a photo').click();
  expect(asked[0]).toMatchObject({ video: { facingMode: 'environment' }, audio: false });
  await isLive();
  button('Take a photo').click();
  await isTaken();
  expect([isOn(), dialog()!.textContent]).toEqual([false, expect.stringContaining('For Jonas')]);
  button('Retake').click();
  await isLive();
  expect(isAtRisk()).toBe(false);
  button('Take a photo').click();
  await isTaken();
  expect(isAtRisk()).toBe(true);
  button('Use').click();
  expect(isAtRisk()).toBe(false);
  expect(used.map(({ name, type }) => [name.replace(/\d+/, '1'), type])).toEqual([['photo-1.jpg', 'image/jpeg']]);
  const { width } = await createImageBitmap(used[0]!);
  expect([width, dialog(), isOn()]).toEqual([64, null, false]);
});

test('a film ends by itself, and has a plain type; one whose window closes is nobody’s', async () => {
  const { used } = open({ video: true });
  await isLive();
  const now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now);
  button('Record a video').click();
  clock.mockReturnValue(now + 15_001);
  await isTaken();
  button('Use').click();
  expect(used[0]).toMatchObject({
    type: expect.stringMatching(/^video\/(webm|mp4)$/),
    name: expect.stringMatching(/^video-\d+\.(webm|mp4)$/),
  });

  const second = open({ video: true });
  await isLive();
  button('Record a video').click();
  await expect.poll(() => dialog()!.classList.contains('is-recording')).toBe(true);
  const below = vi.fn();
  document.body.addEventListener('keydown', below, { once: true });
  await userEvent.keyboard('{Escape}');
  expect([dialog(), isOn(), second.used.length, below.mock.calls.length]).toEqual([null, false, 0, 0]);
});

test('a film without a picture is never used', async () => {
  const { used, toast } = open({ video: true });
  await isLive();
  const stop = MediaRecorder.prototype.stop;
  vi.spyOn(MediaRecorder.prototype, 'stop').mockImplementationOnce(function (this: MediaRecorder) {
    this.ondataavailable = () => {};
    stop.call(this);
  });
  button('Record a video').click();
  button('Stop recording').click();
  await expect.poll(() => toast.mock.calls).toEqual([['Nothing was recorded. Try again.', 'error']]);
  await isLive();
  expect([button('Use').parentElement!.hidden, used]).toEqual([true, []]);
});

test('a camera that answers after its window closed goes off at once; one that was refused, or fails, says so', async () => {
  let grant = (): void => {};
  answer = () =>
    new Promise((resolve) => {
      grant = () => resolve(madeUpCamera());
    });
  open();
  button('Close').click();
  grant();
  await expect.poll(() => given.length > 0 && !isOn()).toBe(true);

  for (const [name, notice] of [
    ['NotAllowedError', 'Allow camera and microphone for ZUNT Land to take a picture'],
    ['NotReadableError', 'The camera could not start'],
  ] as const) {
    answer = async () => {
      throw new DOMException('', name);
    };
    const { toast } = open();
    await expect.poll(dialog).toBe(null);
    expect(toast.mock.calls).toEqual([[notice, 'error']]);
  }
});

test('behind another tab the camera is off, and on again once it is seen', async () => {
  open();
  await isLive();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(isOn()).toBe(false);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(isOn).toBe(true);
});

test('whoever writes on while the camera comes takes no picture with the next space, nor uses one by a held key', async () => {
  const field = document.createElement('input');
  document.body.append(field);
  watchHands();
  await userEvent.type(field, 'See ');
  open();
  await isLive();
  await userEvent.keyboard('you at ten');
  expect(field.value).toBe('See you at ten');
  button('Take a photo').focus();
  await userEvent.keyboard('{Enter>3/}');
  await isTaken();
  expect(dialog()).not.toBeNull();
  field.focus();
  button('Close').click();
  expect(document.activeElement).toBe(field);
  field.remove();
});

test('from a panel the camera lies in the page around, in front of whatever else opens there', async () => {
  installWindowFrame();
  open({ photoOnly: true });
  open();
  const lifted = () => [...deskDialogRoots.keys()].filter((one) => one.matches('.zunt-cam'));
  const [camera] = lifted();
  expect([lifted().length, dialog()]).toEqual([1, null]);
  const other = document.createElement('dialog');
  document.body.append(other);
  other.show();
  mountDialog(other, deskDialogRoots);
  const level = (one: Element): number => Number((deskDialogRoots.get(one)!.host as HTMLElement).style.zIndex);
  bringDialogToFront(other);
  other.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, composed: true }));
  // Windows of the desk come over the other.
  expect([level(camera!), level(other)]).toEqual([2147483600, 2147483500]);
  await expect.poll(isOn).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect([camera!.isConnected, isOn(), other.open]).toEqual([false, false, true]);
  other.close();
  await expect.poll(() => deskDialogRoots.size).toBe(0);
  other.remove();
});
