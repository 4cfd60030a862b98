// Ways out of the client: pages and apps beside it.

const WIDTH = 420;
const HEIGHT = 680;

/** Opens a page in a small window at the right edge of this one. A page of another site learns nothing of the client. */
export function openFloatingPopup(address: string, name: string, width = WIDTH, height = HEIGHT): unknown {
  const isOurs = URL.canParse(address, location.href) && new URL(address, location.href).origin === location.origin;
  if (window.zuntDesktopWindow && isOurs) return window.zuntDesktopWindow(address, { name, width, height });
  const left = Math.max(0, Math.round(screenX + outerWidth - width - 24));
  const top = Math.max(0, Math.round(screenY + 80));
  const features = `width=${width},height=${height},left=${left},top=${top},noopener,noreferrer,resizable=yes`;
  const popup = window.open(address, name, features);
  popup?.focus();
  return popup;
}

/** Follows a link to somebody: a web page in a small window, anything else to the app that knows it. */
export function openWay(link: string): void {
  if (link.startsWith('https:')) openFloatingPopup(link, 'zunt-messenger-popup');
  else if (link) Object.assign(document.createElement('a'), { href: link }).click();
}
