// What the one desk of this window knows. The modules of the desk share it; other pages reach the desk by its bridge.
import type { Panel } from '../bridges.ts';
import { isPhone } from '../rules/device.ts';
import type { Box, Size, Spot } from '../rules/geometry.ts';

export const desk: {
  /** Holds the panels; made when the first is needed. */
  layer?: HTMLElement;
  /** The z-index given last. */
  stack: number;
  /** The z-index given last before a window of the page itself was used. */
  usedBefore: number;
  /** The panel being moved or resized. */
  moving?: { panel: Panel; end(): void };
} = { stack: 20, usedBefore: 20 };

export const panels = (): Panel[] => [...(desk.layer?.children ?? [])] as Panel[];

export const view = (): Size => ({ width: innerWidth, height: innerHeight });

export function onPhone(): boolean {
  const { userAgent: agent, platform, maxTouchPoints: touchPoints } = navigator;
  return isPhone({ agent, platform, touchPoints, coarse: matchMedia('(pointer: coarse)').matches, screen });
}

export const frameOf = (panel: Panel): HTMLIFrameElement => panel.querySelector('iframe')!;
export const barOf = (panel: Panel): HTMLElement => panel.querySelector('.room-window-bar')!;
export const button = (panel: Panel, act: string): HTMLButtonElement => panel.querySelector(`[data-act="${act}"]`)!;
/** Out of sight, while its page ends something. */
export const isClosing = (panel: Panel): boolean => panel.dataset.closing === '1';
export const openPanels = (): Panel[] => panels().filter((panel) => !isClosing(panel));
/** The later a panel was used, the higher it lies. */
export const levelOf = ({ style }: Panel): number => Number(style.zIndex);

export const boxOf = (panel: Panel): Box => ({
  left: panel.offsetLeft,
  top: panel.offsetTop,
  width: panel.offsetWidth,
  height: panel.offsetHeight,
});

/** Writes only what is given and differs. */
export function put(panel: Panel, box: Partial<Spot & Size>): void {
  for (const [side, pixels] of Object.entries(box) as [keyof Box, number][]) {
    if (panel.style[side] !== `${pixels}px`) panel.style[side] = `${pixels}px`;
  }
}
