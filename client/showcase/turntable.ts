// Every element that names a 3D model becomes a turntable once it comes near the view. Browsers keep few drawing contexts: whatever
// leaves the view gives its own back.
import type { Turntable } from './turntable-stage.ts';

const NEAR = '200px';

function watch(stage: HTMLElement, sight: IntersectionObserver): (isNear: boolean) => void {
  let table: Promise<Turntable> | undefined;
  let isNear = false;
  return (near) => {
    isNear = near;
    if (near && !table) {
      table = import('./turntable-stage.ts').then(({ turntable }) => turntable(stage));
      table.catch(() => {
        stage.dataset.state = 'failed';
      });
    }
    table?.then(
      (made) => {
        if (!stage.isConnected) sight.unobserve(stage);
        if (isNear) made.run();
        else made.rest();
      },
      () => {},
    );
  };
}

export function startTurntables(): void {
  const watched = new WeakMap<Element, (isNear: boolean) => void>();
  const sight = new IntersectionObserver(
    (reports) => {
      for (const { target, isIntersecting } of reports) watched.get(target)?.(isIntersecting);
    },
    { rootMargin: NEAR },
  );
  for (const stage of document.querySelectorAll<HTMLElement>('[data-model-src]')) {
    watched.set(stage, watch(stage, sight));
    sight.observe(stage);
  }
}
