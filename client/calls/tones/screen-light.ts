/** A glow around the window that lets every press through. The function it gives ends it. */
export function screenLight(): () => void {
  const light = document.createElement('div');
  light.setAttribute('aria-hidden', 'true');
  Object.assign(light.style, {
    position: 'fixed',
    inset: '0',
    zIndex: '2147483647',
    pointerEvents: 'none',
    borderRadius: '12px',
    boxShadow: 'inset 0 0 0 5px #9aeee3, inset 0 0 28px 8px #8fdbca',
  });
  document.body.append(light);
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const pulse = isStill
    ? undefined
    : light.animate?.({ opacity: [0.4, 0.95, 0.4] }, { duration: 2800, iterations: Number.POSITIVE_INFINITY });
  return () => {
    pulse?.cancel();
    light.remove();
  };
}
