// Somebody in a call speaks elsewhere now, in another call, a voice message or to the assistant: the others in this one hear nothing of it.
// They don't see them in another call either, nor that call on a screen that is shared.

const ELSEWHERE = { call: 'you are in another call', other: 'you speak elsewhere' };

/** Whether these words were said of that. They are no longer true once it has ended. */
export const saysElsewhere = (words: string | null): boolean => Object.values(ELSEWHERE).some((end) => words?.endsWith(end));

/** For what comes after it: nobody is heard again before they mean it. */
export const STILL_OFF = 'Your microphone is off - press its button to speak';

interface Shown {
  streams: readonly (MediaStream | undefined)[];
  /** The shared screen. */
  display?: MediaStream;
  /** Who has the microphone now. */
  taker: string;
  where: string;
}

/** Gives the words for it; none where everything was off before. */
export function switchOff({ streams, display, taker, where }: Shown): string {
  const isInCall = taker === 'taken by a call';
  const on = streams
    .flatMap((stream) => stream?.getTracks() ?? [])
    .filter(({ kind, enabled, readyState }) => enabled && readyState === 'live' && (kind === 'audio' || isInCall));
  for (const track of on) track.enabled = false;
  if (isInCall && display) endDisplay(display);
  const what = on.some(({ kind }) => kind === 'video')
    ? 'Camera and microphone are'
    : on.length > 0
      ? 'Your microphone is'
      : isInCall && display && 'Your screen is';
  return what ? `${what} off ${where} - ${ELSEWHERE[isInCall ? 'call' : 'other']}` : '';
}

/** As its person does in the browser, which tells of no other end. */
export function endDisplay(display: MediaStream): void {
  for (const track of display.getTracks()) {
    track.stop();
    track.dispatchEvent(new Event('ended'));
  }
}
