// His head and eyes follow the pointer. Left alone he looks up and out every few seconds.
import { conversation } from './conversation.ts';
import { body, isBusyWith, isCalm } from './mode.ts';
import { parts } from './parts.ts';
import { type Gaze, gazeAt, idleGlance } from './rules/motion.ts';

const ALONE_MS = 2500;
let movedAt = 0;

function look({ turn, right, down }: Gaze): void {
  const { style } = parts.look;
  style.setProperty('--ixo-look-rotate', `${turn}deg`);
  style.setProperty('--ixo-eye-dx', `${right}px`);
  style.setProperty('--ixo-eye-dy', `${down}px`);
}

function glanceAgain(): void {
  setTimeout(
    () => {
      const isLeftAlone = performance.now() - movedAt > ALONE_MS && !conversation.busy && parts.panel.hidden;
      const isAwake = !document.hidden && !parts.character.matches('.is-dormant, .has-no-room');
      if (isLeftAlone && isAwake && !isBusyWith('is-walking') && !isCalm()) look(idleGlance());
      glanceAgain();
    },
    3200 + Math.random() * 2600,
  );
}

export function startLooking(): void {
  let last: MouseEvent | undefined;
  const follow = (): void => {
    const { left, top, width, height } = parts.character.getBoundingClientRect();
    const { clientX, clientY } = last!;
    last = undefined;
    look(gazeAt(clientX - left - width / 2, clientY - top - height * 0.35));
    body.avatar?.look(
      (clientX - left - width / 2) / Math.max(1, innerWidth / 2),
      (clientY - top - height / 2) / Math.max(1, innerHeight / 2),
    );
  };
  document.addEventListener(
    'pointermove',
    (move) => {
      movedAt = performance.now();
      // While a button is held, every frame belongs to what is dragged.
      if (move.pointerType === 'touch' || move.buttons) return;
      if (!last) requestAnimationFrame(follow);
      last = move;
    },
    { passive: true },
  );
  look(idleGlance());
  glanceAgain();
}
