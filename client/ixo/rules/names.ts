// What the assistant and the platform are called: names that people say in a command, and the site's own address.

/** The host under which the platform is known. */
export const SITE = 'zunt.example';
/** The exchange's own address. */
export const EXCHANGE_SITE = `${SITE}/exchange`;

/** In Arabic letters, folded as `ixoArabicText` folds a message. */
export const ARABIC_NAMES = {
  assistant: ['ايكسو', 'اكسو'],
  platform: 'زونت',
  publicName: 'زونت لاند',
  bank: ['ديزي زير', 'ديزيزير'],
};
