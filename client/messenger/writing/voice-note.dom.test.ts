import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import { closeChat, selectChat } from '../chat.ts';
import { chatEntries } from '../chat-list/entries.ts';
import { message, posted, server, showChats } from '../messenger.fixture.ts';
import { chatPlace } from '../place.ts';
import { startRecording, stopRecording } from './voice-note.ts';

vi.mock(import('#page/page-flags.ts'), async (original) => ({ ...(await original()), CHAT_WINDOW: true }));
vi.mock(import('../view.ts'), async () => {
  const { view } = await import('../messenger.fixture.ts');
  return { installMessagesWindow: () => view };
});

const open = (id: string): Promise<void> => selectChat(chatEntries().find(({ key }) => key.endsWith(id))!);

let recorder: Recorder;
/** Records as it is told. */
class Recorder extends EventTarget {
  static isTypeSupported = (): boolean => true;
  state = 'recording';
  mimeType = 'audio/webm';
  start(): void {
    recorder = this;
  }
  say(words: string): void {
    this.dispatchEvent(new BlobEvent('dataavailable', { data: new Blob([words]) }));
  }
  stop(): void {
    this.state = 'inactive';
    queueMicrotask(() => this.dispatchEvent(new Event('stop')));
  }
}

beforeEach(() => {
  showChats();
  vi.stubGlobal('MediaRecorder', Recorder);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(new MediaStream());
});
afterEach(() => {
  closeChat();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a microphone that opens after its person began to write, or in another chat, records nothing', async () => {
  await open('jonas');
  const starting = startRecording();
  $('#teamMessageBody').value = 'I write instead';
  await starting;
  expect([$('#chatRecording').hidden, $('#teamMessageBody').value]).toEqual([true, 'I write instead']);
  $('#teamMessageBody').value = '';

  const pressedAt = chatPlace();
  await open('marta');
  await startRecording(pressedAt);
  expect($('#chatRecording').hidden).toBe(true);
});

test('what was said until the microphone went away can still be sent, and the strip tells to whom', async () => {
  server.answer = ({ method }) => (method === 'POST' ? { message: message('sent') } : {});
  await open('jonas');
  await startRecording();
  recorder.say('The lease is');
  await expect.poll(() => $('#chatRecordTime').textContent).toBe('0:01');
  // Whoever closes the window around the chats is asked.
  vi.spyOn(window, 'confirm').mockReturnValue(false);
  expect(document.dispatchEvent(new Event('zunt:before-close', { cancelable: true }))).toBe(false);
  recorder.stop();
  expect([$('#chatRecording').hidden, posted()]).toEqual([false, []]);
  await open('marta');
  await expect.poll(() => $('#chatRecordFor').textContent).toBe('For jonas');
  stopRecording(true);
  await expect.poll(posted).toEqual(['direct:jonas: ']);
  expect($('#chatRecording').hidden).toBe(true);
  // Whoever lets it go is asked once, and not again by the browser.
  const mayLeave = (): boolean => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await expect.poll(mayLeave).toBe(true);
  await startRecording();
  vi.mocked(confirm).mockReturnValue(true);
  document.dispatchEvent(new Event('zunt:before-close', { cancelable: true }));
  expect(mayLeave()).toBe(true);
});
