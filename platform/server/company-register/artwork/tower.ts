// The ZUNT tower at dusk, as it stands on invitations.

const WIDTH = 960;
const HEIGHT = 600;
const GROUND = 540;

/** Houses whose heights and lit windows follow from their place. */
function houses(count: number, seed: number, fill: string, lowest: number, spread: number): string {
  const width = WIDTH / count;
  return Array.from({ length: count }, (_, index) => {
    const height = lowest + ((index * seed) % spread);
    const lit = Array.from({ length: Math.floor(height / 26) * 3 }, (__, at) =>
      (at * 5 + index * seed) % 4 === 0
        ? `<rect x="${index * width + 10 + (at % 3) * 17}" y="${GROUND - height + 12 + Math.floor(at / 3) * 24}" width="6" height="9" fill="#ffd9a0" fill-opacity=".7"/>`
        : '',
    ).join('');
    return `<rect x="${index * width}" y="${GROUND - height}" width="${width - 4}" height="${height}" fill="${fill}"/>${lit}`;
  }).join('');
}

function tower(): string {
  const floors = Array.from({ length: 30 }, (_, floor) => {
    const y = 126 + floor * 13.6;
    const half = 44 + floor * 0.9;
    const lit = floor % 7 === 3 || floor % 5 === 0;
    return `<path d="M${480 - half} ${y}H${480 + half}" stroke="${lit ? '#ffe2b4' : '#fff'}" stroke-opacity="${lit ? 0.85 : 0.3}" stroke-width="${lit ? 4 : 1.6}"/>`;
  }).join('');
  return `<path d="M480 40V112" stroke="#fff" stroke-width="4"/><circle cx="480" cy="38" r="6" fill="#ffe2b4"/><path d="M436 112L480 84L524 112L552 ${GROUND}H408Z" fill="url(#glass)"/>${floors}<path d="M480 84V${GROUND}" stroke="#fff" stroke-opacity=".25" stroke-width="2"/>`;
}

export const towerPicture =
  (): string => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${WIDTH}" height="${HEIGHT}">
<defs><linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop stop-color="#2b0a1c"/><stop offset=".55" stop-color="#8a2238"/><stop offset="1" stop-color="#f0a27c"/></linearGradient>
<linearGradient id="glass" x1="0" y1="0" x2="1" y2="0"><stop stop-color="#6d1428"/><stop offset=".5" stop-color="#d0677a"/><stop offset="1" stop-color="#4a0d1c"/></linearGradient></defs>
<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/><circle cx="690" cy="380" r="74" fill="#ffe6c8" fill-opacity=".55"/>
${houses(16, 47, '#5b1830', 90, 120)}${tower()}${houses(14, 61, '#2c0b1a', 40, 80)}
<rect y="${GROUND}" width="${WIDTH}" height="${HEIGHT - GROUND}" fill="#1c0711"/>
</svg>`;
