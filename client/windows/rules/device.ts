export interface Device {
  /** What the browser says of itself. */
  agent: string;
  platform: string;
  touchPoints: number;
  coarse: boolean;
  screen: { width: number; height: number };
}

/** A tablet that gives itself out for a Mac. */
export const isTouchMac = (platform: string, touchPoints: number): boolean => platform === 'MacIntel' && touchPoints > 1;

/** A phone or tablet, by what it says of itself: there every window of the browser is a tab. */
export const isHandheld = (agent: string, platform: string, touchPoints: number): boolean =>
  /iPad|iPhone|iPod|Android/i.test(agent) || isTouchMac(platform, touchPoints);

/** A phone's screen, whichever way it is held. */
export const isSmallScreen = ({ width, height }: Device['screen']): boolean => Math.min(width, height) < 600;

/** A tablet, also one that gives itself out for a computer. */
function isTablet({ agent, platform, touchPoints }: Device): boolean {
  return (
    /iPad|Tablet|PlayBook|Kindle|Silk/i.test(agent) ||
    (isTouchMac(platform, touchPoints) && !/iPhone|iPod/.test(agent)) ||
    (/Android/.test(agent) && !/\bMobile\b/.test(agent))
  );
}

/** Panels fill the screen of a phone. */
export function isPhone(device: Device): boolean {
  return !isTablet(device) && device.coarse && device.screen.width > 0 && isSmallScreen(device.screen);
}
