// Any picture can lie behind the chats, also a black or a white one of somebody's own. Words stand on a light ground over it.
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const tokens = readFileSync('client/ui/tokens.css', 'utf8');
const sheet = readFileSync('client/messenger/messages.css', 'utf8');

const ink = (name: string): number[] =>
  new RegExp(`--${name}: #(..)(..)(..)`)
    .exec(tokens)!
    .slice(1)
    .map((part) => Number.parseInt(part, 16));
const light = (name: string, text: string): number => Number(new RegExp(`--${name}: rgb\\(255 255 255 / ([\\d.]+)\\)`).exec(text)![1]);

function brightness(colour: number[]): number {
  const [red = 0, green = 0, blue = 0] = colour.map((part) => {
    const value = part / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

test.each([
  ['the chat list', light('chat-veil', sheet)],
  ['what floats over a conversation', light('glass-strong', tokens)],
])('every word of %s can be read on any picture', (_, part) => {
  for (const behind of [0, 255]) {
    const ground = brightness(Array(3).fill(255 * part + behind * (1 - part)));
    for (const name of ['ink', 'ink-soft', 'accent', 'error']) {
      const contrast = (ground + 0.05) / (brightness(ink(name)) + 0.05);
      expect(contrast, name).toBeGreaterThanOrEqual(4.5);
    }
  }
});
