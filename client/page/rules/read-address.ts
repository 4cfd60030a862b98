/** An address as browsers read it, or null when it is none. */
export const readAddress = (address: string, base?: string): URL | null => (URL.canParse(address, base) ? new URL(address, base) : null);
