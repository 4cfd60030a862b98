// What stands for somebody who has no picture: the same letters in the same tone, wherever the name stands.

const TONES = 6;

export function initials(value: string | undefined): string {
  return (value || 'A')
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => [...word][0])
    .join('')
    .toUpperCase();
}

/** Which of the six tones somebody has. */
export function avatarTone(name: string): string {
  let value = 1;
  for (const character of name.toLowerCase()) value = (value * 131 + character.codePointAt(0)!) % 65_521;
  return String(value % TONES);
}
