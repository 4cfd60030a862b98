export interface Device {
  /** What the browser says of itself. */
  agent: string;
  platform: string;
  touchPoints: number;
  coarse: boolean;
  screen: { width: number; height: number };
}

/** A tablet, also one that gives itself out for a computer. */
export function isTablet({ agent, platform, touchPoints }: Device): boolean {
  return (
    /iPad|Tablet|PlayBook|Kindle|Silk/i.test(agent) ||
    (platform === 'MacIntel' && touchPoints > 1 && !/iPhone|iPod/.test(agent)) ||
    (/Android/.test(agent) && !/\bMobile\b/.test(agent))
  );
}

/** Panels fill the screen of a phone, whichever way it is held. */
export function isPhone(device: Device): boolean {
  const shorter = Math.min(device.screen.width, device.screen.height);
  return !isTablet(device) && device.coarse && shorter > 0 && shorter < 600;
}
