import { expect, test, vi } from 'vitest';
import type { PdfWindow } from '#files/pdf-window/bridge.ts';
import { pdfWindowReady } from './pdf-window.ts';

test('a window that opens late leaves the keyboard to whoever writes elsewhere by then', async () => {
  document.body.innerHTML = '<button>Open</button><input id="booking"><p tabindex="-1">Pages</p>';
  const [button, field, pages] = ['button', 'input', 'p'].map((name) => document.querySelector<HTMLElement>(name)!);
  const picture = vi.fn(() => pages!.focus());
  Object.assign(window, { ZuntPdfWindow: { picture, open: picture } as unknown as PdfWindow });
  const openAfter = async (meanwhile: () => void): Promise<Element | null> => {
    button!.focus();
    const ready = pdfWindowReady();
    meanwhile();
    (await ready).picture({ pictures: [] });
    return document.activeElement;
  };
  expect(await openAfter(() => {})).toBe(pages);
  expect(await openAfter(() => field!.focus())).toBe(field);
});
