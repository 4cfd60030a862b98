// Recording a voice message. It belongs to the chat in which it began, whatever is open when it ends.
import { leaveMicrophone, takeMicrophone } from '#page/device/microphone.ts';
import { toast } from '#page/drawing/toast.ts';
import { whenSignedOut } from '#windows/channel.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { isKeyboardElsewhere } from '#windows/keyboard/keyboard.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { $ } from '../dom.ts';
import { type ChatPlace, chatPlace } from '../place.ts';
import { minutes } from '../rules/chat-times.ts';
import type { ChatDraft } from '../rules/records.ts';
import { LONGEST_VOICE, SHORTEST_VOICE, VOICE_BITS, VOICE_FORMATS, voiceFile } from '../rules/voice-note.ts';
import { state } from '../state.ts';
import { goOnWriting } from './go-on-writing.ts';
import { sendVoiceNote } from './send.ts';
import { voiceMeter } from './voice-meter.ts';

const SLICE_MS = 1000;
const CLOCK_MS = 250;

interface Recording {
  recorder: MediaRecorder;
  slices: Blob[];
  startedAt: number;
  /** Where it goes, and as what. */
  place: ChatPlace;
  /** Whom it is for. */
  name: string;
  reply?: ChatDraft;
  sealed: boolean;
  /** Seconds, once it was ended to be sent. */
  duration?: number;
  /** It was ended here. */
  isEnded?: boolean;
  /** The microphone went away by itself, then. */
  lostAt?: number;
  /** A call has it, or somebody dictates. */
  isTaken?: boolean;
  clock: ReturnType<typeof setInterval>;
  /** Lets the microphone go. */
  release(): void;
}

let recording: Recording | undefined;
let isStarting = false;

// Whoever has let it go is asked nothing more.
unfinished({ isAtRisk: () => !!recording && (!recording.isEnded || !!recording.duration) });
// A window of the desk closes without the browser's question.
document.addEventListener('zunt:before-close', (event) => {
  if (!recording) return;
  if (confirm('Your voice message is not sent. Close all the same?')) stopRecording(false);
  else event.preventDefault();
});
// Nobody is heard who has gone. What they said waits for them with the page.
whenSignedOut(endByItself);

/** What was said until now can still be sent. */
function endByItself(): void {
  if (recording?.recorder.state === 'recording') recording.recorder.stop();
}

/** `place` is that of the press: this module may come later. */
export async function startRecording(place = chatPlace()): Promise<void> {
  if (recording || isStarting || !('MediaRecorder' in window) || !navigator.mediaDevices?.getUserMedia) return;
  if (!place.target || !place.isOpen()) return;
  const { messageDraft: draft, messageSealed = false, chatEntry } = state;
  const name = chatEntry?.nickname || chatEntry?.name || '';
  isStarting = true;
  // A microphone can take a while to open. Whoever writes by then, or has opened another chat, no longer means to speak.
  const isMeant = (): boolean => place.isOpen() && !$('#teamMessageBody').value.trim() && !writesOn();
  let isTaken = false;
  const letGo = (): void => {
    isTaken = true;
    if (recording) recording.isTaken = true;
    endByItself();
  };
  takeMicrophone(letGo);
  try {
    const stream = await navigator.mediaDevices
      .getUserMedia({ audio: { echoCancellation: true, noiseSuppression: true } })
      .catch(() => undefined);
    if (isTaken || (stream && !isMeant())) for (const track of stream?.getTracks() ?? []) track.stop();
    else if (stream) record(stream, letGo, { place, name, reply: draft?.replyTo ? draft : undefined, sealed: messageSealed });
    else toast('Allow the microphone for ZUNT Land to record a voice message', 'error');
  } finally {
    isStarting = false;
    if (!recording) leaveMicrophone(letGo);
  }
}

function record(stream: MediaStream, letGo: () => void, whereTo: Pick<Recording, 'place' | 'name' | 'reply' | 'sealed'>): void {
  const mimeType = VOICE_FORMATS.find((format) => MediaRecorder.isTypeSupported(format));
  const stopMeter = voiceMeter(stream);
  const startedAt = Date.now();
  const release = (): void => {
    for (const track of stream.getTracks()) track.stop();
    stopMeter();
    leaveMicrophone(letGo);
  };
  try {
    const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: VOICE_BITS });
    const slices: Blob[] = [];
    recorder.addEventListener('dataavailable', ({ data }) => data.size > 0 && slices.push(data));
    recorder.addEventListener('stop', () => finishRecording(recorder));
    recorder.start(SLICE_MS);
    recording = { recorder, slices, startedAt, clock: setInterval(showTime, CLOCK_MS), release, ...whereTo };
  } catch (failure) {
    release();
    throw failure;
  }
  showTime();
  showStrip(true);
  $('#chatRecordSend').focus({ preventScroll: true });
}

const secondsOf = ({ startedAt, lostAt = Date.now() }: Recording): number => (lostAt - startedAt) / 1000;

function showTime(): void {
  if (!recording) return;
  const seconds = secondsOf(recording);
  $('#chatRecordTime').textContent = minutes(Math.floor(seconds));
  // Another chat may be open by now, or none.
  $('#chatRecordFor').textContent = isInSight(recording) ? '' : `For ${recording.name}`;
  if (seconds >= LONGEST_VOICE) stopRecording(true);
}

const isInSight = ({ place, name }: Recording): boolean => !name || (place.isOpen() && $('#teamMessageList').checkVisibility());

function showStrip(isShown: boolean): void {
  $('#chatRecording').hidden = !isShown;
  $('#chatRecording').classList.remove('is-lost');
  $('#teamMessageForm').classList.toggle('is-recording', isShown);
}

export function stopRecording(send: boolean): void {
  if (!recording || recording.isEnded) return;
  recording.isEnded = true;
  if (send) recording.duration = secondsOf(recording);
  const { recorder, release } = recording;
  // The recorder hands over its last words before the microphone goes.
  if (recorder.state === 'inactive') finishRecording(recorder);
  else recorder.stop();
  release();
}

function finishRecording(recorder: MediaRecorder): void {
  if (recording?.recorder !== recorder) return;
  if (!recording.isEnded) {
    keepWhatWasSaid(recording);
    return;
  }
  const { slices, duration, clock, ...whereTo } = recording;
  recording = undefined;
  clearInterval(clock);
  const strip = $('#chatRecording');
  const hadFocus = strip.contains(document.activeElement) && !isKeyboardElsewhere(strip);
  showStrip(false);
  if (hadFocus && !goOnWriting()) $('#chatVoice').focus({ preventScroll: true });
  if (duration === undefined || duration < SHORTEST_VOICE || slices.length === 0) return;
  const { name, type } = voiceFile(recorder.mimeType || slices[0]!.type);
  void sendVoiceNote(new File(slices, name, { type }), Math.round(duration * 10) / 10, whereTo);
}

/** A headset that runs empty must not take with it what was said for minutes: the person still sends it, or lets it go. */
function keepWhatWasSaid(lost: Recording): void {
  lost.lostAt = Date.now();
  lost.release();
  const isWorthSending = secondsOf(lost) >= SHORTEST_VOICE && lost.slices.length > 0;
  if (!isWorthSending) stopRecording(false);
  $('#chatRecording').classList.toggle('is-lost', isWorthSending);
  toast(
    `${lost.isTaken ? 'The microphone is in use elsewhere now' : 'The microphone went away'}. ${isWorthSending ? 'What was said until then can still be sent.' : 'Nothing was sent.'}`,
    'error',
  );
}
