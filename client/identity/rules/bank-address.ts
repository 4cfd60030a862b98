/** Where the bank desk takes a person in, when the server's answer leads there and nowhere else. */
export function bankAddress(redirectUrl: unknown, bankOrigin: string): string {
  const address = String(redirectUrl);
  if (URL.canParse(address)) {
    const { origin, pathname, href } = new URL(address);
    if (origin === bankOrigin && pathname === '/access/complete') return href;
  }
  throw new Error('Please start the bank connection again.');
}
