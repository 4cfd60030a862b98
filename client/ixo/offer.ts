// Places that he opens or offers. Only ids of the table of routes count; whatever else an answer names leads nowhere.
import { announce } from '#page/drawing/announce.ts';
import { sayOnce } from './bubble.ts';
import { ixoApi, posted } from './ixo-api.ts';
import { leaveKeyboardHere, leaveScreen, openPanel } from './panel.ts';
import { parts } from './parts.ts';
import { languageOf } from './rules/languages.ts';
import type { IxoLearning, IxoPreviewInfo } from './rules/records.ts';
import { ixoLocalizedReply } from './rules/replies.ts';
import { ixoPreviewDestination } from './rules/routes.ts';
import { voice } from './voice/voice.ts';
import { forgetWriting } from './writing-place.ts';

let offered: { id: string; info: IxoPreviewInfo } | undefined;

export const isOffering = (): boolean => !!offered;

/** Tells which public places people ask for; what is a member's own is not told. */
export function notePublicLearning(topic: string, event: IxoLearning['event']): void {
  if (topic.startsWith('authorised:')) return;
  ixoApi('/api/ixo/learning', posted({ topic, event } satisfies IxoLearning)).catch(() => {});
}

/** Opens a place in a window of its own; false when none opened. */
export function openIxoPreview(id: string, host: Window = window, label?: unknown): boolean {
  const route = ixoPreviewDestination(id);
  if (!route || typeof host.zuntDesktopWindow !== 'function') return false;
  const title = (typeof label === 'string' && label.trim() ? label : route.title).slice(0, 80);
  const options = { name: `ixo-preview-${id}`, title, width: 980, height: 850, separate: true, ixoUserNavigation: true };
  try {
    return !!host.zuntDesktopWindow(route.path, options);
  } catch {
    return false;
  }
}

export function clearPreview(): void {
  offered = undefined;
  leaveKeyboardHere(parts.preview);
  parts.preview.hidden = true;
}

/** Opens a place, or offers it where the person hasn't asked for it or no window opens. */
export function showGuidePreview(id: unknown, info: IxoPreviewInfo | undefined, confirm: boolean): void {
  const route = ixoPreviewDestination(id);
  if (!route || typeof id !== 'string') return;
  const title = typeof info?.title === 'string' ? info.title.slice(0, 200) : route.title;
  const summary = typeof info?.summary === 'string' ? info.summary.slice(0, 600) : '';
  if (!confirm && openIxoPreview(id, window, title)) {
    forgetWriting();
    notePublicLearning(id, 'open');
    clearPreview();
    leaveScreen();
    return;
  }
  offered = { id, info: { title, summary } };
  parts.previewTitle.textContent = title;
  parts.previewSummary.textContent = summary;
  parts.previewSummary.hidden = !confirm || !summary;
  parts.previewOpen.textContent = `${ixoLocalizedReply('retry', 'Open', languageOf(voice.locale))} ${title}`;
  parts.preview.hidden = false;
  openPanel({ isLate: true });
  sayOnce();
  // The button stands before the field, where the keyboard is.
  announce(`${parts.previewOpen.textContent}?`);
}

/** The person agreed. */
export function openOffered(): void {
  if (!offered) return;
  const { id, info } = offered;
  showGuidePreview(id, info, false);
  // After a yes in words the keyboard stays in the field.
  if (!offered) announce(`${info.title} is open`);
}
