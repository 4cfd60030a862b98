// What the vehicle is made of: one material for each kind, shared by all its parts.
import { Color, DoubleSide, MeshBasicMaterial, MeshPhysicalMaterial, MeshStandardMaterial } from 'three';
import { PAINTS } from '../rules/paints.ts';
import { gradientTexture, repeated } from './drawn-texture.ts';
import { addedLight, lamp } from './lamp.ts';
import { litBySurroundings } from './shelter.ts';

export const GLASS_OPACITY = 0.62;

/** Above white it glows. */
export const brighter = (colour: string, times: number): Color => new Color(colour).multiplyScalar(times);

/** Metres. */
const CHANNEL = 0.0833;
const CELL = 0.05;
const RADIUS = 16;
const COLUMNS = 8;
const ROWS = 4;

/** Hexagons of one size, wherever on the body. */
function honeycomb() {
  const pitch = Math.sqrt(3) * RADIUS;
  const width = 1.5 * RADIUS * COLUMNS;
  const texture = gradientTexture(
    (context, _, height) => {
      const stretch = height / (pitch * ROWS);
      context.fillRect(0, 0, width, height);
      context.strokeStyle = '#9fd6ff';
      context.lineWidth = 1.6;
      for (let column = -1; column <= COLUMNS + 1; column += 1) {
        for (let row = -1; row <= ROWS + 1; row += 1) {
          const x = 1.5 * RADIUS * column;
          const y = (row + (column % 2 ? 0.5 : 0)) * pitch;
          context.beginPath();
          for (let corner = 0; corner < 6; corner += 1) {
            const angle = (corner * Math.PI) / 3;
            context.lineTo(x + RADIUS * Math.cos(angle), (y + RADIUS * Math.sin(angle)) * stretch);
          }
          context.closePath();
          context.stroke();
        }
      }
    },
    width,
    Math.round(pitch * ROWS),
  );
  return repeated(texture, 1 / (COLUMNS * 1.5 * CELL), 1 / (ROWS * Math.sqrt(3) * CELL));
}

/** Leather is sewn into channels that run down a seat's back and along its cushion. */
const channels = () =>
  repeated(
    gradientTexture(
      (context, width, height) => {
        for (let x = 0; x < width; x += 1) {
          const high = Math.round(255 * Math.sin((Math.PI * (x + 0.5)) / width) ** 0.5);
          context.fillStyle = `rgb(${high} ${high} ${high})`;
          context.fillRect(x, 0, 1, height);
        }
      },
      64,
      4,
    ),
    1 / CHANNEL,
    1,
  );

export type Materials = ReturnType<typeof createMaterials>;

export function createMaterials() {
  const { colour, metalness, roughness, clearcoat } = PAINTS.teal;
  return {
    paint: litBySurroundings(
      new MeshPhysicalMaterial({ color: colour, metalness, roughness, clearcoat, clearcoatRoughness: 0.06, side: DoubleSide }),
    ),
    glass: litBySurroundings(
      new MeshPhysicalMaterial({
        color: '#06121a',
        metalness: 0,
        roughness: 0.03,
        clearcoat: 1,
        transparent: true,
        opacity: GLASS_OPACITY,
        depthWrite: false,
        side: DoubleSide,
      }),
    ),
    composite: litBySurroundings(
      new MeshPhysicalMaterial({ color: '#c9d2d9', metalness: 0, roughness: 0.14, clearcoat: 1, clearcoatRoughness: 0.05 }),
    ),
    graphite: litBySurroundings(new MeshPhysicalMaterial({ color: '#23292e', metalness: 0, roughness: 0.28, clearcoat: 0.8 })),
    rubber: litBySurroundings(new MeshStandardMaterial({ color: '#0b0d10', roughness: 0.82 })),
    /** Around the wheels and on the ramp; takes the paint's light. */
    blueGlow: lamp(brighter(PAINTS.teal.rim, 3), 0.28),
    ledWhite: lamp(brighter('#fff', 3), 0.6),
    ledRed: lamp(new Color(3.5, -0.28, -0.04), 0.4),
    swingLight: lamp(brighter('#d8ecff', 2.2), 0.4),
    seatLeather: litBySurroundings(new MeshStandardMaterial({ color: '#e6ded2', roughness: 0.55, bumpMap: channels(), bumpScale: 1 })),
    cabinTrim: litBySurroundings(new MeshStandardMaterial({ color: '#1c1712', roughness: 0.5, metalness: 0 })),
    xray: new MeshBasicMaterial({
      map: honeycomb(),
      opacity: 0.7,
      ...addedLight,
      side: DoubleSide,
    }),
  };
}
