import { selfRecording } from '../link/self-recording.ts';
import { call } from './call.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';

export const { toggle: toggleRecording, save: saveRecording } = selfRecording({
  stream: () => call.stream,
  room: () => call.room,
  say: notice,
  show(isOn) {
    const button = $('#record');
    button.querySelector('span')!.textContent = isOn ? 'Stop recording' : 'Start recording';
    button.classList.toggle('recording', isOn);
    button.setAttribute('aria-pressed', String(isOn));
  },
});
