/** The first that a browser's own description contains; an iPhone's also names the Mac system. */
const LABELS = [
  ['iPhone', 'iPhone'],
  ['iPad', 'iPad'],
  ['Android', 'Android'],
  ['Mac', 'Mac'],
  ['Windows', 'Windows PC'],
] as const;

export const deviceLabel = (userAgent: string): string => LABELS.find(([sign]) => userAgent.includes(sign))?.[1] ?? 'This device';
