// What takes a tone's place when a call comes: a sound of one's own, the device's, a light on the screen, vibration.

import { newId } from '#page/rules/new-id.ts';
import { nativeApp } from '#windows/apps/native-app.ts';
import type { AlertMode } from '../rules/tones.ts';
import { readPersonalSound } from './personal-sound.ts';
import { screenLight } from './screen-light.ts';

/** The phone app's own alerts. */
interface CallAlertPlugin {
  capabilities(): Promise<{ vibration?: boolean }>;
  authorize(): Promise<{ granted?: boolean }>;
  play(alert: { mode: 'device' | 'vibrate'; session: string; duration: number; preview: boolean }): Promise<unknown>;
  stop(alert: { session: string }): Promise<unknown>;
}
declare module '#windows/apps/app-bridges.ts' {
  interface PhonePlugins {
    ChatIXOAlerts?: CallAlertPlugin;
  }
}

export const alertPlugin = (): CallAlertPlugin | undefined => nativeApp()?.ChatIXOAlerts;
export const canVibrate = (): boolean => typeof navigator.vibrate === 'function';
const mayNotify = (): boolean => 'Notification' in window && Notification.permission === 'granted';

interface Alert {
  preview: boolean;
  /** Milliseconds since 1970. */
  deadline: number;
  owner: string;
  callId: string;
}

const LONGEST = 60_000;
const LONGEST_PREVIEW = 4500;
const VIBRATION = [220, 140, 220];
const VIBRATE_EVERY = 2400;

/** Begins an alert. The function it gives ends it; called again, it does nothing. */
export function specialAlert(mode: AlertMode, { preview, deadline, owner, callId }: Alert): () => void {
  const duration = Math.max(1, Math.min(deadline - Date.now(), preview ? LONGEST_PREVIEW : LONGEST));
  const session = newId();
  const tag = callId && !preview ? `call-${callId}` : `chatixo-local-${session}`;
  const endings: (() => void)[] = [];
  let isOver = false;
  const isRunning = (): boolean => !isOver;

  function stop(): void {
    if (isOver) return;
    isOver = true;
    for (const end of endings) end();
  }
  const timer = setTimeout(stop, duration);
  addEventListener('pagehide', stop);
  endings.push(() => {
    clearTimeout(timer);
    removeEventListener('pagehide', stop);
  });

  const plugin = mode === 'device' || mode === 'vibrate' ? alertPlugin() : undefined;
  if (plugin && (mode === 'device' || mode === 'vibrate')) {
    const end = () => void plugin.stop({ session }).catch(() => {});
    endings.push(end);
    // It may begin only after the alert was over.
    void plugin
      .play({ mode, session, duration, preview })
      .then(() => isOver && end())
      .catch(() => {});
  } else if (mode === 'vibrate' && canVibrate()) endings.push(vibrate(preview));
  else if (mode === 'personal') void playOwnSound(owner, preview, { isRunning, stop, endings });
  else if (mode === 'device' && mayNotify()) void notify(tag, preview, { isRunning, stop, endings });
  // Nobody may miss a call because the device can no longer do what was chosen.
  else endings.push(screenLight());
  return stop;
}

interface Running {
  isRunning(): boolean;
  stop(): void;
  endings: (() => void)[];
}

function vibrate(preview: boolean): () => void {
  const once = () => void navigator.vibrate(VIBRATION);
  once();
  const repeating = preview ? undefined : setInterval(once, VIBRATE_EVERY);
  return () => {
    clearInterval(repeating);
    navigator.vibrate(0);
  };
}

async function playOwnSound(owner: string, preview: boolean, { isRunning, stop, endings }: Running): Promise<void> {
  try {
    const file = await readPersonalSound(owner);
    if (!file || !isRunning()) return;
    const address = URL.createObjectURL(file);
    const player = new Audio(address);
    endings.push(() => {
      player.pause();
      player.removeAttribute('src');
      URL.revokeObjectURL(address);
    });
    player.loop = !preview;
    player.onended = stop;
    player.onerror = stop;
    await player.play();
  } catch {
    stop();
  }
}

async function notify(tag: string, preview: boolean, { isRunning, stop, endings }: Running): Promise<void> {
  const title = preview ? 'ChatIXO · Call sound preview' : 'Incoming ChatIXO call';
  const options = { tag, icon: '/favicon-180.png', data: { url: '/chatixo/open' } };
  try {
    const worker = await navigator.serviceWorker?.getRegistration();
    if (!isRunning()) return;
    if (!worker) {
      const notification = new Notification(title, options);
      endings.push(() => notification.close());
      return;
    }
    const closeAll = async () => {
      for (const notification of await worker.getNotifications({ tag })) notification.close();
    };
    endings.push(() => void closeAll().catch(() => {}));
    if ((await worker.getNotifications({ tag })).length === 0 && isRunning()) await worker.showNotification(title, options);
    if (!isRunning()) await closeAll();
  } catch {
    stop();
  }
}
