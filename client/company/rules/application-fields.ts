// What an application says of its company: some fields of the register's own form. They follow the company once it is formed.

export const APPLICATION_KEYS = ['issuer', 'issuerShort', 'legalForm', 'isic', 'description'] as const;
export const CAPITAL_KEYS = ['currency', 'shares', 'nominal', 'shareType'] as const;

/** A field that nobody has filled in is an empty one. */
export const picked = <Key extends string>(data: Readonly<Record<string, string>>, keys: readonly Key[]): Record<Key, string> =>
  Object.fromEntries(keys.map((key) => [key, data[key] ?? ''])) as Record<Key, string>;
