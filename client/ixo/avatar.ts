// The figure in space takes the drawing's place when a model is approved and can be shown. In every other case the drawing stays.
import { h } from '#ui/h.ts';
import { ixoApi } from './ixo-api.ts';
import { type Avatar, body, isCalm } from './mode.ts';
import { parts } from './parts.ts';
import { lineNowSounding } from './voice/speech.ts';

declare global {
  interface Window {
    ZuntRiggedAvatar?: {
      create(canvas: HTMLCanvasElement, model: string, callbacks: { onFrame(): void; onError(): void }): Avatar;
    };
  }
}

const MODEL = /^\/ixo\/avatar3d\/[0-9a-f]{64}\.glb$/;
const RUNTIME = '/ixo/avatar3d/runtime';

const loaded = (script: HTMLScriptElement): Promise<unknown> =>
  new Promise((resolve, reject) => {
    script.addEventListener('load', resolve);
    script.addEventListener('error', reject);
    document.head.append(script);
  });

let isOver = false;

async function show(nonce: string): Promise<void> {
  const { model } = await ixoApi<{ model?: unknown }>('/ixo/avatar3d/manifest.json', { cache: 'no-store' });
  if (isOver || typeof model !== 'string' || !MODEL.test(model)) return;
  if (!window.ZuntRiggedAvatar) await loaded(Object.assign(document.createElement('script'), { src: RUNTIME, nonce }));
  if (isOver || !window.ZuntRiggedAvatar) return;
  const { character, figure } = parts;
  const canvas = h('canvas', { class: 'ixo-avatar3d', 'aria-hidden': 'true' });
  figure.append(canvas);
  const away = (): void => {
    character.classList.remove('has-3d-avatar');
    canvas.remove();
    body.avatar = undefined;
  };
  try {
    const avatar = window.ZuntRiggedAvatar.create(canvas, model, {
      onFrame: () => character.classList.add('has-3d-avatar'),
      onError: away,
    });
    avatar.setState(body.state);
    avatar.orbit(body.angle);
    const line = lineNowSounding();
    if (line) avatar.speakStart(line);
    body.avatar = avatar;
  } catch {
    away();
  }
}

export function initAvatar(nonce: string): void {
  if (isCalm()) return;
  addEventListener('pagehide', ({ persisted }) => {
    if (persisted) return;
    isOver = true;
    body.avatar?.dispose();
    body.avatar = undefined;
  });
  show(nonce).catch(() => {});
}
