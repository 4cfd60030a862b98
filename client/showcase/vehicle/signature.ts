import { DoubleSide, MeshStandardMaterial } from 'three';
import { gradientTexture } from './drawn-texture.ts';

const HAND = "'Snell Roundhand','Brush Script MT','Segoe Script','Apple Chancery',cursive";

/** The maker's name in gold, laid over whatever it stands on. */
export function signature(): MeshStandardMaterial {
  const map = gradientTexture(
    (context) => {
      const gold = context.createLinearGradient(0, 60, 0, 320);
      gold.addColorStop(0, '#fff1b8');
      gold.addColorStop(0.45, '#d9a94a');
      gold.addColorStop(1, '#8a5a17');
      context.fillStyle = gold;
      context.font = `italic 600 190px ${HAND}`;
      context.textAlign = 'center';
      context.textBaseline = 'middle';
      context.fillText('Orvelle', 512, 200);
    },
    1024,
    384,
  );
  map.anisotropy = 4;
  return new MeshStandardMaterial({
    map,
    transparent: true,
    metalness: 0,
    roughness: 0.3,
    side: DoubleSide,
    polygonOffset: true,
    polygonOffsetFactor: -4,
  });
}
