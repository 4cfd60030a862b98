import { expect, test, vi } from 'vitest';
import { avatar, knownFaces, showFacesAgain } from './avatar.ts';

const FACE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

test('a face comes once it is known, for whoever has the address, and letters stand where it is missing', async () => {
  const faces: Record<string, string> = {};
  knownFaces.at = (address) => faces[address] ?? '';
  const [ann, bo] = [avatar({ name: 'Ann Lee', address: 'ann@x.example' }), avatar({ name: 'Bo', address: 'bo@x.example' })];
  document.body.append(ann, bo);
  const seen = () => [ann, bo].map((node) => node.querySelector('img')?.getAttribute('src') ?? node.textContent);
  expect(seen()).toEqual(['AL', 'B']);
  Object.assign(faces, { 'ann@x.example': FACE, 'bo@x.example': '/gone.svg' });
  showFacesAgain();
  await vi.waitUntil(() => bo.textContent === 'B');
  expect(seen()).toEqual([FACE, 'B']);
  // Whoever sent an address of elsewhere would learn who looks.
  expect(avatar({ name: 'Cy', face: 'https://elsewhere.example/who.png' }).innerHTML).toBe('C');
  expect(ann.dataset.tone).toBe(avatar('Ann Lee').dataset.tone);
});
