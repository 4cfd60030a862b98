interface Paint {
  colour: string;
  metalness: number;
  roughness: number;
  clearcoat: number;
  /** Of the light around the wheels and on the ramp. */
  rim: string;
}

const BLUE = '#3f7dff';

export const PAINTS = {
  teal: { colour: '#0c2a33', metalness: 0, roughness: 0.3, clearcoat: 1, rim: BLUE },
  chrome: { colour: '#d2dbe3', metalness: 1, roughness: 0.05, clearcoat: 1, rim: BLUE },
  ruby: { colour: '#8a0a16', metalness: 0, roughness: 0.22, clearcoat: 1, rim: '#ff3b4a' },
} as const satisfies Record<string, Paint>;

type PaintName = keyof typeof PAINTS;
export const isPaint = (name: string): name is PaintName => Object.hasOwn(PAINTS, name);
