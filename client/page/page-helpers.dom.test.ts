import { expect, test } from 'vitest';
import { deskDialogRoots } from '#windows/floating/lifted-dialog.ts';
import { $$ } from './dom.ts';
import { setLoading } from './drawing/set-loading.ts';
import { bringsWords, carriesFiles } from './files/dropped-files.ts';
import { attachmentPreviewUrl, base64Blob, fileBase64, revokeAttachmentPreviews } from './files/file-data.ts';
import { $ } from './main-page.fixture.ts';
import { pageFlags } from './page-flags.ts';

test('a dialog that stands in the page around is found, but not within a scope', () => {
  document.body.innerHTML = '<p class="mark">here</p><div id="scope"></div>';
  const away = document.createElement('div').attachShadow({ mode: 'open' });
  away.innerHTML = '<dialog id="cardWindow"><p class="mark">away</p></dialog>';
  deskDialogRoots.set(away.firstElementChild!, away);
  expect($('#cardWindow')).toBe(away.firstElementChild);
  expect($$('.mark').map((mark) => mark.textContent)).toEqual(['here', 'away']);
  expect($('.mark', document.querySelector('#scope')!)).toBeNull();
  deskDialogRoots.clear();
});

test('a file travels as text and back, and its preview keeps one address until it is let go', async () => {
  const file = new File([new Uint8Array([0, 255, 128])], 'a.bin');
  const item = { contentBase64: await fileBase64(file) };
  expect([item.contentBase64, base64Blob(item).type]).toEqual(['AP+A', 'application/octet-stream']);
  expect([...new Uint8Array(await base64Blob(item).arrayBuffer())]).toEqual([0, 255, 128]);
  const address = attachmentPreviewUrl(item);
  expect(attachmentPreviewUrl(item)).toBe(address);
  revokeAttachmentPreviews([item]);
  await expect(fetch(address)).rejects.toThrow();
  expect(attachmentPreviewUrl(item)).not.toBe(address);
});

test('a button comes back as it was, however often it was busy', () => {
  const button = document.createElement('button');
  button.innerHTML = '<b>Send</b>';
  setLoading(button, true, '<i>Sending</i>');
  expect([button.disabled, button.textContent]).toEqual([true, '<i>Sending</i>']);
  setLoading(button, true, 'Still sending');
  setLoading(button, false);
  expect([button.disabled, button.innerHTML]).toEqual([false, '<b>Send</b>']);
});

test.each([
  ['embed=messages&window=1&float=1', true, ['chatWindow', 'inPage', 'chatFloating', 'ownFrame']],
  ['embed=messages&window=1&float=1&room=1', true, ['chatWindow', 'inPage', 'chatFloating', 'ownFrame', 'chatMeetingInPage']],
  ['embed=messages&window=1&desk=1&cockpit=one', true, ['chatWindow', 'inPage', 'ownFrame', 'onDesk', 'cockpitPart', 'chatMeetingInPage']],
  ['embed=messages&window=1&desk=1&cockpit=one&float=1', false, ['chatWindow', 'ownFrame']],
  ['window=1&desk=1', true, ['ownFrame', 'onDesk']],
])('"?%s" (framed: %s) makes the page %j', (query, framed, expected) => {
  const { embed: _, ...flags } = pageFlags(new URLSearchParams(query), framed);
  expect(
    Object.keys(flags)
      .filter((flag) => flags[flag as keyof typeof flags])
      .sort(),
  ).toEqual(expected.sort());
});

test('a picture that is moved within the page is no file, one from outside is, and words that bring a picture stay words', () => {
  const field = document.createElement('textarea');
  document.body.append(field);
  const drag = (type: string, dataTransfer: DataTransfer) => {
    const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
    field.dispatchEvent(event);
    return event;
  };
  const withFile = (): DataTransfer => {
    const data = new DataTransfer();
    data.items.add(new File(['a'], 'photo.png', { type: 'image/png' }));
    return data;
  };
  expect(carriesFiles(drag('dragover', withFile()))).toBe(true);
  const own = withFile();
  drag('dragstart', own);
  const [moved, dropped] = [drag('drop', own), drag('drop', withFile())];
  expect([carriesFiles(moved), carriesFiles(dropped)]).toEqual([false, true]);
  // Its address stays out of what is written.
  expect([moved.defaultPrevented, dropped.defaultPrevented]).toEqual([true, false]);
  const words = new DataTransfer();
  drag('dragstart', words);
  expect(words.types).toEqual([]);

  const copied = withFile();
  copied.setData('text/html', '<img src="photo.png" alt="Photo">');
  expect(bringsWords(copied)).toBe(false);
  copied.setData('text/html', '<table><tr><td>120</td></tr></table><img src="photo.png">');
  expect(bringsWords(copied)).toBe(true);
});
