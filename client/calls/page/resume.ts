// A page that is loaded again in the midst of a call takes its place there by itself, with the same devices switched on.
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { call, inputs } from './call.ts';
import { keepChat } from './chat-lines.ts';
import { $ } from './dom.ts';

const RESUME_KEY = 'zunt-call-resume';
/** A slow device needs a while; whoever opens the call's link later in this tab is asked again. */
const LONGEST_MS = 30_000;

interface Resumed {
  token: string;
  at: number;
  name: string;
  video: boolean;
  audio: boolean;
  /** Somebody else was there. */
  hasMet: boolean;
}

export function rememberStay(): void {
  const isOn = (kind: string): boolean => call.stream.getTracks().some((track) => track.kind === kind && track.enabled);
  const as: Resumed = {
    token: inputs.token,
    at: Date.now(),
    name: $('#guestName').value,
    video: isOn('video'),
    audio: isOn('audio'),
    hasMet: call.hasMet,
  };
  rememberForTab(RESUME_KEY, JSON.stringify(as));
  keepChat();
}

/** The stay that goes on after the page was loaded again; given once. */
export function resumed(): Resumed | undefined {
  const kept = JSON.parse(recallForTab(RESUME_KEY) ?? 'null') as Resumed | null;
  rememberForTab(RESUME_KEY, undefined);
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return kept?.token === inputs.token && visit?.type === 'reload' && Date.now() - kept.at < LONGEST_MS ? kept : undefined;
}
