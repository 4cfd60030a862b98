import { installWindows } from '#windows/install.ts';
import type { Comparison } from './timing.ts';

/** Until a panel stands in the page; what it shows loads by itself. */
export function tenthPanel(): Comparison {
  document.body.replaceChildren();
  installWindows();
  const desk = window.zuntWindows!;
  const rounds = Array.from({ length: 15 }, (_, round) => {
    const times = Array.from({ length: 10 }, (_, panel) => {
      const began = performance.now();
      desk.open(`panel-${panel}`, `/demo/parts?${round}-${panel}`);
      void desk.layer.offsetHeight;
      return performance.now() - began;
    });
    desk.layer.replaceChildren();
    return times;
  });
  const middle = (panel: number): number => rounds.map((times) => times[panel]!).sort((a, b) => a - b)[7]!;
  return { name: 'opening the tenth panel', ours: middle(9), yardstick: middle(0), against: 'opening the first' };
}
