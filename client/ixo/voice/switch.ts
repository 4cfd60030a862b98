// The badge at his feet turns his ear and his voice on, and a finished phrase becomes a turn like a typed one.
import { isOccupied, whenFree } from '../conversation.ts';
import { parts } from '../parts.ts';
import { wakeFromSleep } from '../rest.ts';
import { submitMessage } from '../turn.ts';
import { hush, keepHeard, nextHeard } from './hush.ts';
import { listenAtOnce, updateMicBadge, whenHeard } from './listening.ts';
import { voice } from './voice.ts';

function setVoiceActive(active: boolean): void {
  voice.active = active;
  if (active) listenAtOnce();
  else hush();
  updateMicBadge();
}

function handleHeardText(text: string): void {
  wakeFromSleep();
  if (isOccupied()) keepHeard(text);
  else void submitMessage(text);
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
  updateMicBadge();
}
