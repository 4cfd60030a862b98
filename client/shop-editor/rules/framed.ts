// Which links the device preview keeps in its frame.

const SHOP_PAGE = /^\/marketplace\/shop\/([^/]+)(?:\/page\/[^/]+|\/[^/]+)?\/?$/;

/** A shop's own pages stay in the frame; the basket, the checkout and the rest of the platform do not. */
export function staysInFrame(path: string): boolean {
  const [, shop] = SHOP_PAGE.exec(path) ?? [];
  if (!shop || shop === 'checkout') return false;
  return !/^\/marketplace\/shop\/cart\/?$/.test(path);
}

interface Device {
  name: string;
  width: number;
  height: number;
}
export const DEVICES: Record<'phone' | 'tablet', Device> = {
  phone: { name: 'Phone', width: 390, height: 844 },
  tablet: { name: 'Tablet', width: 820, height: 1180 },
};

export const turned = ({ name, width, height }: Device, isUpright: boolean): Device =>
  isUpright ? { name, width, height } : { name: `${name} on its side`, width: height, height: width };

export const deviceName = ({ name, width, height }: Device): string => `${name} · ${width} × ${height}`;
