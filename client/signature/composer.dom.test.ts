import { beforeEach, expect, test, vi } from 'vitest';
import { mainPage } from '#page/main-page.fixture.ts';
import { createSignatureComposer } from './composer.ts';
import type { SignatureDraft, SignatureHost } from './services.ts';

const SAVED = { name: 'Anna Berg', occupation: 'Director\nBerg PLC', scaleVersion: 6 };
let root: HTMLElement;
const field = <Found extends HTMLElement = HTMLInputElement>(name: string, at = 0): Found =>
  root.querySelectorAll<Found>(`.signature-${name}`)[at]!;
const toasts = (): string => document.querySelector('#toastRegion')!.textContent;

beforeEach(() => {
  document.body.innerHTML = mainPage();
  root = document.querySelector('#signatureComposerRoot')!;
  document.querySelector<HTMLDialogElement>('#signatureDialog')!.show();
});

const open = (host: Partial<SignatureHost> = {}) =>
  createSignatureComposer({ root, signature: SAVED, account: { email: 'anna@x.example' }, save: async () => undefined, ...host });

function type(element: HTMLElement, text: string): void {
  element.focus();
  if (element instanceof HTMLInputElement) element.value = text;
  else element.innerHTML = text;
  element.dispatchEvent(new InputEvent('input', { bubbles: true }));
}

test('preview and fields say the same, whichever somebody writes in', () => {
  const preview = vi.fn();
  const composer = open({ preview });
  expect([0, 1, 2].map((at) => field('row-position', at).value)).toEqual(['Director', 'Berg PLC', '']);
  type(field('row-position', 2), 'Vienna ');
  expect(field('row-position', 2).value).toBe('Vienna ');
  expect(field('text-editor').innerHTML).toBe('<div>Director</div><div>Berg PLC</div><div>Vienna</div>');
  type(field('text-editor'), '<div>One<br>two</div><p onclick="x()">three</p><script>x()</script><table><td>four</td></table>');
  expect(composer.value()).toMatchObject({ occupation: expect.stringMatching(/^One\ntwo\nthree\n/), email: 'anna@x.example' });
  expect(composer.value().textHtml).not.toMatch(/onclick|<script|<table/);
  expect(field('row-position').value).toBe('One');
  type(field('row-phone'), '+43 1');
  expect(preview).toHaveBeenLastCalledWith(expect.objectContaining({ phone: '+43 1' }));
  type(field('display-name'), 'Anna Berg\nNotary');
  expect(field('row-name').value).toBe('Anna Berg Notary');
  expect(composer.html()).toContain('>Anna Berg<br>Notary<');
  type(field('phone'), '+43 1\n+43 2');
  expect(field('row-phone').value).toBe('+43 1 +43 2');
  expect(composer.html()).toMatch(/"tel:\+431".*"tel:\+432"/);
});

test('a refused save leaves everything as it was; words written during a save are saved too', async () => {
  const close = vi.fn();
  const sent: SignatureDraft[] = [];
  let answer = (): void => {};
  const composer = open({
    close,
    save(draft) {
      sent.push(draft);
      return new Promise((resolve, reject) => {
        answer = () => (sent.length === 1 ? reject(new Error('Too large')) : resolve(draft));
      });
    },
  });
  type(field('row-name'), '');
  await expect(composer.save(false)).rejects.toThrow('Complete the signature name, name and position');
  type(field('row-name'), 'Anna');
  field('apply').click();
  answer();
  await vi.waitFor(() => expect(toasts()).toContain('Too large'));
  expect([field('row-name').value, close.mock.calls.length]).toEqual(['Anna', 0]);
  await vi.waitFor(() => expect(field<HTMLButtonElement>('apply').disabled).toBe(false));
  field('apply').click();
  type(field('row-name'), 'Anna B');
  answer();
  await vi.waitFor(() => expect(sent.map(({ name }) => name)).toEqual(['Anna', 'Anna', 'Anna B']));
  answer();
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
});

test('what was asked for one mailbox does not reach the signature of the next', async () => {
  const answers: (() => void)[] = [];
  const later = <Value>(value: Value) => new Promise<Value>((resolve) => answers.push(() => resolve(value)));
  const save = vi.fn(() => later(undefined));
  const close = vi.fn();
  const composer = open({ close, save, pickCloudImage: () => later('data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=') });
  type(field('row-name'), 'Anna');
  const source = field<HTMLSelectElement>('select');
  source.value = 'cloud';
  source.dispatchEvent(new Event('change'));
  const saved = composer.save(true);
  composer.open({ ...SAVED, name: 'Office' }, { email: 'office@x.example' });
  expect(field('row-name').value).toBe('Office');
  for (const answer of answers) answer();
  await saved;
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(composer.value()).toMatchObject({ name: 'Office', email: 'office@x.example', image: '' });
  expect([save.mock.calls.length, close.mock.calls.length]).toEqual([1, 0]);
});

test('a position that is emptied to be written anew leaves the others where they are', () => {
  const composer = open();
  composer.load({ ...SAVED, textHtml: ['One', 'Two', 'Three', 'Four', 'Five'].map((line) => `<div>${line}</div>`).join('') });
  type(field('row-position', 0), '');
  field('row-position', 1).focus();
  expect([0, 1, 2, 3].map((at) => field('row-position', at).value)).toEqual(['', 'Two', 'Three', 'Four']);
  type(field('row-position', 0), 'First');
  expect(composer.value().occupation).toBe('First\nTwo\nThree\nFour\nFive');
});

test('each line that somebody begins in the positions is one', () => {
  const composer = open();
  const html = 'Managing Director<div>BERG PLC</div><div>Vienna<br></div><p>Berlin</p>';
  type(document.querySelector<HTMLElement>('.signature-text-editor')!, html);
  expect(composer.value().occupation).toBe('Managing Director\nBERG PLC\nVienna\nBerlin');
});

test('a large picture becomes small enough to travel, and keeps its shape', async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 900 });
  const drawing = canvas.getContext('2d')!;
  for (let at = 0; at < 200; at++) {
    drawing.fillStyle = `hsl(${(at * 47) % 360} 80% 50%)`;
    drawing.fillRect((at * 131) % 1200, (at * 71) % 900, 40, 30);
  }
  const picture = await new Promise<Blob>((resolve) => canvas.toBlob((blob) => resolve(blob!)));
  const composer = open();
  const choose = (file: File): void => {
    const files = new DataTransfer();
    files.items.add(file);
    field('image-input').files = files.files;
    field('image-input').dispatchEvent(new Event('change'));
  };
  choose(new File([picture], 'logo.png', { type: 'image/png' }));
  await vi.waitFor(() => expect(composer.value().image).toMatch(/^data:image\/webp/));
  expect(composer.value().image.length).toBeLessThanOrEqual(95_000);
  expect(composer.value().imageAspect).toBe(0.75);
  choose(new File(['x'], 'logo.png', { type: 'image/png' }));
  await vi.waitFor(() => expect(toasts()).toContain('The selected image is invalid'));
});
