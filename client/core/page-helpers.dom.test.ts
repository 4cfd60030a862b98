import { afterEach, expect, test, vi } from 'vitest';
import { $, $$, deskDialogRoots } from './dom.ts';
import { attachmentPreviewUrl, base64Blob, fileBase64, revokeAttachmentPreviews } from './file-data.ts';
import { pageFlags } from './page-flags.ts';
import { setLoading } from './set-loading.ts';
import { reportSlowFirstLook } from './start/client-errors.ts';
import { openInAppWanted } from './start/small-start.ts';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('a dialog that stands in the page around is found, but not within a scope', () => {
  document.body.innerHTML = '<p class="mark">here</p><div id="scope"></div>';
  const away = document.createElement('div');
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

test.each([
  ['Mozilla/5.0 (iPad)', 'iPad', 5, true],
  ['Mozilla/5.0 (Macintosh)', 'MacIntel', 5, true],
  ['Mozilla/5.0 (Macintosh)', 'MacIntel', 0, false],
  ['Mozilla/5.0 (iPhone)', 'iPhone', 5, false],
  ['Mozilla/5.0 (iPad) ZUNTLandApp', 'iPad', 5, false],
])('%s on %s with %i touch points is offered the app: %s', (userAgent, platform, maxTouchPoints, offered) =>
  expect(openInAppWanted({ userAgent, platform, maxTouchPoints })).toBe(offered),
);

test('a first look of eight seconds is reported with what is known, a quicker one is not', () => {
  const sent = vi.fn(async () => new Response());
  vi.stubGlobal('fetch', sent);
  vi.stubGlobal('navigator', { hardwareConcurrency: 8 });
  const visit = { loadEventEnd: 7999, transferSize: 1_000_000 };
  vi.spyOn(performance, 'getEntriesByType').mockImplementation(
    (type) => (type === 'navigation' ? [visit] : [{ transferSize: 500_000 }, {}]) as never,
  );
  reportSlowFirstLook();
  expect(sent).not.toHaveBeenCalled();
  visit.loadEventEnd = 12_333;
  reportSlowFirstLook();
  expect(sent).toHaveBeenCalledExactlyOnceWith(
    '/api/client-errors',
    expect.objectContaining({
      body: expect.stringContaining('"slow first look: 12.3 s, 1465 kB, line unknown, 8 cores","where":"speed"'),
      keepalive: true,
    }),
  );
});
