// The player of a voice message.

import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { secondTry } from '#windows/lost/lost-pictures.ts';
import { minutes } from '../rules/chat-times.ts';
import type { ChatAttachment } from '../rules/records.ts';

const RATES = [1, 1.5, 2] as const;
/** The line's parts. */
const WHOLE = 1000;
const LATE_MS = 8000;

/** Only one plays at a time. */
let playing: HTMLAudioElement | undefined;

export function voiceNode(address: string, { duration = 0 }: ChatAttachment): HTMLElement {
  const sound = h('audio', { src: address, preload: 'none' });
  const line = h('input', { type: 'range', min: 0, max: WHOLE, value: 0, 'aria-label': 'Voice message position' });
  const time = h('time', {}, minutes(duration));
  const speed = h(
    'button',
    { class: 'chat-voice-speed', type: 'button', title: 'Playback speed', 'aria-label': 'Playback speed 1×' },
    '1×',
  );
  const play = h('button', { class: 'icon-button chat-voice-play', type: 'button' });
  const player = h('div', { class: 'chat-voice' }, play, line, time, speed, sound);

  // Recordings often carry no length of their own.
  const length = (): number => (Number.isFinite(sound.duration) && sound.duration > 0 ? sound.duration : duration);
  const show = (seconds: number): void => {
    const part = length() ? Math.min(WHOLE, Math.round((WHOLE * sound.currentTime) / length())) : 0;
    line.value = String(sound.ended ? 0 : part);
    line.style.setProperty('--played', `${Number(line.value) / 10}%`);
    time.textContent = minutes(seconds);
  };
  const showState = (): void => {
    const isPlaying = !sound.paused;
    player.classList.toggle('is-playing', isPlaying);
    play.setAttribute('aria-label', isPlaying ? 'Pause' : 'Play');
    play.replaceChildren(icon(isPlaying ? 'i-pause' : 'i-play'));
  };
  showState();

  let pressedAt = 0;
  play.addEventListener('click', async () => {
    if (!sound.paused) {
      sound.pause();
      return;
    }
    if (playing !== sound) playing?.pause();
    playing = sound;
    pressedAt = performance.now();
    await start();
  });
  async function start(): Promise<void> {
    // A browser plays nothing any more that it has lost once on the line.
    if (sound.error) {
      const { playbackRate, currentTime } = sound;
      sound.load();
      Object.assign(sound, { playbackRate, currentTime });
    }
    try {
      await sound.play();
    } catch (failure) {
      // Paused before it began.
      if ((failure as Error).name !== 'AbortError') await lost();
    }
  }
  const lost = secondTry(() => address, {
    // Minutes later it would speak into whatever they do by then.
    again: () => void (playing === sound && performance.now() - pressedAt < LATE_MS && start()),
    failed: () => toast('This voice message could not be played here', 'error'),
  });
  for (const event of ['play', 'pause'] as const) sound.addEventListener(event, showState);
  sound.addEventListener('timeupdate', () => show(sound.currentTime));
  sound.addEventListener('ended', () => show(length()));
  line.addEventListener('input', () => {
    if (length()) sound.currentTime = (Number(line.value) / WHOLE) * length();
    line.style.setProperty('--played', `${Number(line.value) / 10}%`);
  });
  speed.addEventListener('click', () => {
    const next = RATES[RATES.indexOf(sound.playbackRate as 1) + 1] ?? 1;
    sound.playbackRate = next;
    speed.textContent = `${next}×`;
    speed.setAttribute('aria-label', `Playback speed ${next}×`);
  });
  return player;
}
