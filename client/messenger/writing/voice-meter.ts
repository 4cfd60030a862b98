// The bars that follow the voice while it is recorded.
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { levelsFor, voiceLevel } from '../rules/voice-note.ts';

const STEP_MS = 70;
const SAMPLES = 1024;

/** Follows a stream until the function returned is called. Begin it before the recorder: taking the microphone over later garbles some recordings. */
export function voiceMeter(stream: MediaStream): () => void {
  const meter = $('#chatRecordMeter');
  meter.replaceChildren();
  const sound = listenTo(stream);
  if (!sound) return () => {};
  const { graph, analyser } = sound;
  const samples = new Float32Array(SAMPLES);
  let levels: number[] = [];
  let steppedAt = 0;
  let frame = requestAnimationFrame(function step(now) {
    frame = requestAnimationFrame(step);
    if (now - steppedAt < STEP_MS) return;
    steppedAt = now;
    analyser.getFloatTimeDomainData(samples);
    levels = levelsFor(meter.clientWidth, [...levels, voiceLevel(samples)]);
    while (meter.childElementCount > levels.length) meter.firstElementChild!.remove();
    while (meter.childElementCount < levels.length) meter.prepend(h('i'));
    for (const [place, bar] of [...meter.children].entries()) (bar as HTMLElement).style.transform = `scaleY(${levels[place]!.toFixed(3)})`;
  });
  return () => {
    cancelAnimationFrame(frame);
    void graph.close().catch(() => {});
  };
}

function listenTo(stream: MediaStream): { graph: AudioContext; analyser: AnalyserNode } | undefined {
  let graph: AudioContext | undefined;
  try {
    // At the microphone's own rate: another one disturbs what is recorded.
    const sampleRate = stream.getAudioTracks()[0]?.getSettings().sampleRate;
    graph = new AudioContext(sampleRate ? { sampleRate } : {});
    const analyser = new AnalyserNode(graph, { fftSize: SAMPLES });
    graph.createMediaStreamSource(stream).connect(analyser);
    void graph.resume().catch(() => {});
    return { graph, analyser };
  } catch {
    void graph?.close().catch(() => {});
    return undefined;
  }
}
