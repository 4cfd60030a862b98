/**
 * For what lies open at a place of the page: `place` finds it again when the page became higher or lower, and `close` is called when it got
 * another width. On a phone the keyboard that comes or goes changes the height alone, and nobody who then types wants to lose their list.
 */
export function keepPlaced(place: () => void, close: () => void, until?: { signal: AbortSignal }): void {
  let width = innerWidth;
  addEventListener(
    'resize',
    () => {
      const isTurned = innerWidth !== width;
      width = innerWidth;
      if (isTurned) close();
      else place();
    },
    until,
  );
}
