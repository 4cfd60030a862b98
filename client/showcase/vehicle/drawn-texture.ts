import { CanvasTexture, RepeatWrapping, SRGBColorSpace, type Texture } from 'three';

type Draw = (context: CanvasRenderingContext2D, width: number, height: number) => void;

export function blankCanvas(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  return canvas.getContext('2d')!;
}

/** A texture drawn once. */
export function gradientTexture(draw: Draw, width = 256, height = 256): CanvasTexture {
  const context = blankCanvas(width, height);
  draw(context, width, height);
  const texture = new CanvasTexture(context.canvas);
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

export function repeated<T extends Texture>(texture: T, across: number, along: number): T {
  texture.wrapS = RepeatWrapping;
  texture.wrapT = RepeatWrapping;
  texture.repeat.set(across, along);
  return texture;
}
