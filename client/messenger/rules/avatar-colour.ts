const AVATAR_COLOURS = ['#1b9aaa', '#2f6fb5', '#d4a017', '#e4685d', '#7d5bc4', '#2f9e6e', '#3aa6d8', '#c95a8a'];

/** The same letters have the same colour wherever they stand. */
export function avatarColour(letters: string): string {
  let value = 7;
  for (const letter of letters) value = (value * 31 + letter.charCodeAt(0)) % 2 ** 32;
  return AVATAR_COLOURS[value % AVATAR_COLOURS.length]!;
}
