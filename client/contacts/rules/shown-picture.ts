const HERE = 'https://here.invalid';
const HELD = /^data:image\/(?:png|jpeg|gif|webp);/i;

/**
 * The picture of a card that somebody else wrote, when it can be shown: one of this site, or one that the card holds itself. Any other
 * address would tell its owner who looks at the card, and when.
 */
export function shownPicture(address = ''): string {
  if (HELD.test(address)) return address;
  return address.startsWith('/') && URL.canParse(address, HERE) && new URL(address, HERE).origin === HERE ? address : '';
}
