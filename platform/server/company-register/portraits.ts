// The robots' pictures, drawn from a few parts: each has a colour, a head, eyes and a sign of its work of its own.

interface Look {
  /** Light, middle and dark. */
  tone: [string, string, string];
  head: 'round' | 'square' | 'wide';
  eyes: 'dots' | 'lines' | 'smile';
  sign: string;
}

const WINE: Look['tone'] = ['#f3d9dd', '#b9485f', '#5c1020'];
const SEA: Look['tone'] = ['#d8e4f1', '#5f83b8', '#27466f'];
const LEAF: Look['tone'] = ['#d6ebe2', '#3f9c7c', '#1d604a'];
const AMBER: Look['tone'] = ['#f3e5d0', '#b07d46', '#734a1f'];
const PLUM: Look['tone'] = ['#e7daf0', '#9160b4', '#54297a'];
const LAKE: Look['tone'] = ['#d3e8ec', '#4793a3', '#1d5a68'];

const LOOKS: Record<string, Look> = {
  ceo: { tone: WINE, head: 'round', eyes: 'dots', sign: 'm0-9 2.6 6 6.4.4-5 4 1.7 6.2L0 4.2l-5.7 3.4L-4 1.4l-5-4 6.4-.4z' },
  cfo: { tone: LEAF, head: 'square', eyes: 'lines', sign: 'M-7 7v-5h3v5zM-1.5 7V-2h3v9zM4 7V-7h3V7z' },
  cpo: { tone: AMBER, head: 'wide', eyes: 'dots', sign: 'M-8-3 0-7l8 4-8 4zM-8 1l8 4 8-4v3L0 8l-8-4z' },
  coo: { tone: LAKE, head: 'round', eyes: 'smile', sign: 'M-8-1.5H3V-6l6 6-6 6V1.5H-8z' },
  cmo: { tone: PLUM, head: 'wide', eyes: 'smile', sign: 'M-8-2.5h4L5-8V8l-9-5.5h-4zM7-3v6' },
  cto: { tone: SEA, head: 'square', eyes: 'dots', sign: 'M-3-8h6v4h4v6H3v4h-6V2h-4v-6h4z' },
  clo: {
    tone: WINE,
    head: 'wide',
    eyes: 'lines',
    sign: 'M-1.2-8h2.4v2.5H8v2H5.5L9 3H2l3.3-6.5H1.2V6H5v2H-5V6h3.8v-9.5h-4.1L-2 3h-7l3.5-6.5H-8v-2h6.8z',
  },
  accountant: { tone: LEAF, head: 'round', eyes: 'smile', sign: 'M-7-8H7V8H-7zM-4-5V-2H4v-3zM-4 1v1.6H4V1zM-4 4v1.6H4V4z' },
  'auditor-figures': { tone: SEA, head: 'round', eyes: 'lines', sign: 'M-2-8a6 6 0 1 1-.1 0zM2.5 3 8 8.5' },
  'auditor-rules': { tone: AMBER, head: 'square', eyes: 'dots', sign: 'M-7.5 0l2-2 3.5 3.5L5.5-6l2 2L-2 5.5z' },
  'auditor-future': { tone: PLUM, head: 'square', eyes: 'smile', sign: 'M0-8 8 0 0 8-8 0zM0-3.5a3.5 3.5 0 1 1-.1 0z' },
  'creative-words': { tone: LAKE, head: 'wide', eyes: 'lines', sign: 'M-7 8l1-5L4-7l3 3L-3 6z' },
  'creative-shapes': { tone: WINE, head: 'square', eyes: 'smile', sign: 'M-8 7h9v-9h-9zM3-8a4.5 4.5 0 1 1-.1 0z' },
};

const HEADS = {
  round: '<rect x="98" y="62" width="124" height="116" rx="56"/>',
  square: '<rect x="98" y="66" width="124" height="110" rx="26"/>',
  wide: '<rect x="86" y="72" width="148" height="102" rx="46"/>',
};
const EYES = {
  dots: '<circle cx="137" cy="122" r="9"/><circle cx="183" cy="122" r="9"/>',
  lines: '<rect x="125" y="116" width="24" height="10" rx="5"/><rect x="171" y="116" width="24" height="10" rx="5"/>',
  smile: '<path d="M126 126q11-16 22 0M172 126q11-16 22 0" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round"/>',
};

export function portraitOf(aicr: string): string | undefined {
  const look = Object.hasOwn(LOOKS, aicr) ? LOOKS[aicr] : undefined;
  if (!look) return undefined;
  const [light, middle, dark] = look.tone;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 320" width="640" height="640">
<defs>
<linearGradient id="a" x2="0" y2="1"><stop stop-color="#fff"/><stop offset="1" stop-color="${light}"/></linearGradient>
<linearGradient id="b" x1=".2" x2=".8" y2="1"><stop stop-color="#fff"/><stop offset="1" stop-color="#dcd5d6"/></linearGradient>
<linearGradient id="c" x2="0" y2="1"><stop stop-color="${middle}"/><stop offset="1" stop-color="${dark}"/></linearGradient>
</defs>
<path fill="url(#a)" d="M0 0h320v320H0z"/>
<circle cx="160" cy="138" r="112" fill="${middle}" opacity=".12"/>
<path d="M160 66V44" stroke="${dark}" stroke-width="5"/><circle cx="160" cy="38" r="9" fill="${middle}"/>
<path fill="url(#c)" d="M52 320c0-76 40-112 108-112s108 36 108 112z"/>
<path fill="url(#b)" d="M128 208h64l-32 46z"/>
<path fill="${dark}" d="M140 170h40v40h-40z"/>
<g fill="url(#b)" stroke="#cfc6c8">${HEADS[look.head]}</g>
<rect x="108" y="92" width="104" height="62" rx="30" fill="${dark}"/>
<g fill="#fff">${EYES[look.eyes]}</g>
<g transform="translate(214 272)"><circle r="19" fill="#fff"/><path transform="scale(1.15)" fill="${dark}" stroke="${dark}" stroke-width=".6" fill-rule="evenodd" d="${look.sign}"/></g>
</svg>`;
}
