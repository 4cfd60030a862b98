// What a page leaves behind in the midst of a call: the one loaded after it takes its place there by itself, with the same devices on.
import { rememberStay as remember } from './arrival.ts';
import { call, inputs } from './call.ts';
import { keepChat } from './chat-lines.ts';
import { $ } from './dom.ts';

export function rememberStay(): void {
  const isOn = (kind: string): boolean => call.stream.getTracks().some((track) => track.kind === kind && track.enabled);
  remember({
    token: inputs.token,
    at: Date.now(),
    name: $('#guestName').value,
    video: isOn('video'),
    audio: isOn('audio'),
    hasMet: call.hasMet,
  });
  keepChat();
}
