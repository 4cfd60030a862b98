/** A wheel that turns over a sideways strip scrolls it, until it stands at its end. */
export function wheelSideways(strip: HTMLElement): void {
  strip.addEventListener(
    'wheel',
    (event) => {
      if (Math.abs(event.deltaX) > Math.abs(event.deltaY) || !matchMedia('(pointer: fine)').matches) return;
      const end = strip.scrollWidth - strip.clientWidth;
      if (event.deltaY < 0 ? strip.scrollLeft <= 0 : strip.scrollLeft >= end - 1) return;
      event.preventDefault();
      strip.scrollLeft += event.deltaY;
    },
    { passive: false },
  );
}
