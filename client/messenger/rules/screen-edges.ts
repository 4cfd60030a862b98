// Whether a frame touches the edges of a phone's screen.

interface Box {
  top: number;
  bottom: number;
  left: number;
  right: number;
  width: number;
}

/** The device's insets count only where the frame reaches the window's own edge. */
export const insetsAt = (
  { top, bottom }: Box,
  height: number,
  inset: { top: string; bottom: string },
): { top: string; bottom: string } => ({
  top: top <= 1 ? inset.top : '0px',
  bottom: bottom >= height - 1 ? inset.bottom : '0px',
});

const HANDSET = 600;

export const fillsPhone = ({ left, top, right, width: own }: Box, width: number, screen: { width: number; height: number }): boolean =>
  Math.min(screen.width, screen.height) < HANDSET && own > 0 && left <= 1 && top <= 1 && right >= width - 1;
