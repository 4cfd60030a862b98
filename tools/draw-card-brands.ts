// Draws a small card for each brand that the card terminal offers: its letters on a ground of its own, and no company's artwork.
// Run it after a change here: `node --import tsx tools/draw-card-brands.ts`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { brandPicture, posBrands } from '#bank/rules/pos-terminal.ts';

const GROUNDS = ['#2f4470', '#7a4521', '#2b5f63', '#6b4a12', '#55407a', '#7f172a', '#3b6138'];

for (const [place, brand] of posBrands.entries()) {
  const address = brandPicture(brand);
  if (!address.endsWith('.svg')) continue;
  const mark =
    brand === 'Other'
      ? '<path d="M0 7h36v5H0z" fill="#fff" fill-opacity=".55"/><path d="M5 17h9" stroke="#fff" stroke-width="2" stroke-linecap="round"/>'
      : `<text x="18" y="16.500" fill="#fff" font-family="system-ui, sans-serif" font-size="12" font-weight="700" text-anchor="middle">${brand.replace(/[^A-Z]/g, '') || brand[0]}</text>`;
  const ground = brand === 'Other' ? '#6c6166' : GROUNDS[place % GROUNDS.length];
  const file = `pictures${address}`;
  mkdirSync(file.slice(0, file.lastIndexOf('/')), { recursive: true });
  writeFileSync(
    file,
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 36 24"><rect width="36" height="24" rx="4" fill="${ground}"/>${mark}</svg>\n`,
  );
}
