import type { MemberAvatar } from '#messenger/rules/records.ts';

/** The drawn faces that people can choose, for themselves or for somebody in their address book. They lie in `pictures/avatars/`. */
export const AVATARS: readonly MemberAvatar[] = [
  ['bun', 'Bun'],
  ['curls', 'Curls'],
  ['long-hair', 'Long hair'],
  ['bob', 'Bob'],
  ['headscarf', 'Headscarf'],
  ['silver', 'Silver hair'],
  ['short-hair', 'Short hair'],
  ['beard', 'Beard'],
  ['glasses', 'Glasses'],
  ['cap', 'Cap'],
  ['bald', 'Bald'],
  ['moustache', 'Moustache'],
].map(([key, label]) => ({ key: key!, label: label!, image: `/avatars/${key}.svg` }));
