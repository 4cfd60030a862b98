/** Milliseconds that a picture may take before it should be coarser. */
const SLOW = 45;
const LOOKED_AT = 6;

/** Is told the time between each two pictures in a row, and says when several of them were slow. */
export function slowPictures(): (milliseconds: number) => boolean {
  let slow = 0;
  return (milliseconds) => {
    slow = milliseconds > SLOW ? slow + 1 : 0;
    if (slow < LOOKED_AT) return false;
    slow = 0;
    return true;
  };
}
