// The badge at his feet turns his ear and his voice on, in one window at a time, and a finished phrase becomes a turn like a typed one.
import { leaveMicrophone, takeMicrophone } from '#page/device/microphone.ts';
import { unlockVoice } from '#page/device/unlock-voice.ts';
import { noteWish } from '#windows/keyboard/writing-on.ts';
import { isOccupied, whenFree } from '../conversation.ts';
import { parts } from '../parts.ts';
import { wakeFromSleep } from '../rest.ts';
import { isPlainYes } from '../rules/orders.ts';
import { submitMessage } from '../turn.ts';
import { hush, keepHeard, nextHeard } from './hush.ts';
import { listenAtOnce, listenInSight, updateMicBadge, whenHeard } from './listening.ts';
import { voice } from './voice.ts';

function setVoiceActive(active: boolean): void {
  voice.active = active;
  if (active) {
    // Another window of his, a call, a voice message, somebody who dictates.
    takeMicrophone(switchOff);
    unlockVoice();
    listenAtOnce();
  } else {
    leaveMicrophone(switchOff);
    hush();
  }
  updateMicBadge();
}

const switchOff = (): void => {
  if (voice.active) setVoiceActive(false);
};

function handleHeardText(text: string): void {
  wakeFromSleep();
  noteWish();
  if (isOccupied()) {
    // A yes that was said before he asked answers nothing.
    if (!isPlainYes(text)) keepHeard(text);
  } else void submitMessage(text);
}

export function startVoice(): void {
  whenHeard(handleHeardText);
  whenFree(() => {
    const next = nextHeard();
    if (next) void submitMessage(next);
  });
  parts.micBadge.addEventListener('click', (press) => {
    press.stopPropagation();
    setVoiceActive(!voice.active);
  });
  // Browsers speak a line to its end, whatever page has come.
  addEventListener('pagehide', switchOff);
  document.addEventListener('visibilitychange', listenInSight);
  updateMicBadge();
}
