// The pad on which a signature is drawn by hand.
import { $ } from '../dom.ts';

const STROKE = 6;
const INK = '#171315';
let isDrawn = false;

export const isSignatureDrawn = (): boolean => isDrawn;

function letterAssetDrawPoint({ clientX, clientY }: PointerEvent, pad: HTMLCanvasElement): [x: number, y: number] {
  const { left, top, width, height } = pad.getBoundingClientRect();
  return [((clientX - left) * pad.width) / width, ((clientY - top) * pad.height) / height];
}

export function resetLetterAssetDrawCanvas(): void {
  const pad = $('#letterAssetDrawCanvas');
  pad.getContext('2d')!.clearRect(0, 0, pad.width, pad.height);
  isDrawn = false;
}

export function bindLetterAssetDrawCanvas(): void {
  const pad = $('#letterAssetDrawCanvas');
  let last: [number, number] | undefined;
  const lineTo = (point: [number, number]): void => {
    const ink = pad.getContext('2d')!;
    Object.assign(ink, { lineWidth: STROKE, lineCap: 'round', lineJoin: 'round', strokeStyle: INK });
    ink.beginPath();
    ink.moveTo(...last!);
    ink.lineTo(...point);
    ink.stroke();
    last = point;
    isDrawn = true;
  };
  pad.addEventListener('pointerdown', (press) => {
    if (press.button !== 0) return;
    press.preventDefault();
    pad.setPointerCapture(press.pointerId);
    last = letterAssetDrawPoint(press, pad);
  });
  pad.addEventListener('pointermove', (event) => {
    if (!last || !pad.hasPointerCapture(event.pointerId)) return;
    const between = event.getCoalescedEvents?.() ?? [];
    for (const one of between.length ? between : [event]) lineTo(letterAssetDrawPoint(one, pad));
  });
  const lift = (): void => {
    last = undefined;
  };
  pad.addEventListener('pointerup', lift);
  pad.addEventListener('pointercancel', lift);
}

/** What is drawn, seen through around the ink. */
export const drawnSignature = (): string => $('#letterAssetDrawCanvas').toDataURL('image/png').split(',')[1]!;
