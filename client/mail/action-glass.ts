// The highlight that follows the pointer over the mail's action buttons. The sheet draws it; this says where it is.

const KEY = 'mailGlassKey';
const SELECTOR = '[data-mail-glass-key]';

export function markMailGlassKeys(container: Element, selector: string): void {
  for (const button of container.querySelectorAll<HTMLElement>(selector)) button.dataset[KEY] = '';
}

/** Binds the highlight to a group of marked buttons. The function returned puts it out, everywhere or inside one element. */
export function bindMailActionGlass(group: HTMLElement): (inside?: Element) => void {
  const calm = matchMedia('(prefers-reduced-motion: reduce)');
  let lit: HTMLElement | undefined;
  let held: { key: HTMLElement; pointer: number } | undefined;

  const keyAt = ({ target }: Event): HTMLElement | undefined => {
    const key = calm.matches ? null : (target as Element).closest<HTMLElement>(SELECTOR);
    if (!key || !group.contains(key) || key.hidden || key.matches(':disabled, [aria-disabled="true"]')) return undefined;
    return key;
  };
  const darken = (): void => {
    lit?.style.removeProperty('--mail-glass-x');
    lit?.style.removeProperty('--mail-glass-y');
    lit = undefined;
  };
  const light = (key: HTMLElement | undefined, { clientX, clientY }: PointerEvent): void => {
    if (lit !== key) darken();
    if (!key) return;
    const { left, top } = key.getBoundingClientRect();
    key.style.setProperty('--mail-glass-x', `${clientX - left}px`);
    key.style.setProperty('--mail-glass-y', `${clientY - top}px`);
    lit = key;
  };
  const release = (): void => {
    delete held?.key.dataset.mailGlassPressed;
    held = undefined;
  };
  const reset = (inside?: Element): void => {
    if (lit && (!inside || inside.contains(lit))) darken();
    if (held && (!inside || inside.contains(held.key))) release();
  };
  const listen = (
    type: 'pointermove' | 'pointerdown' | 'pointerout' | 'pointerup' | 'pointercancel' | 'lostpointercapture',
    heard: (event: PointerEvent) => void,
  ) => group.addEventListener(type, heard, { passive: true });

  listen('pointermove', (event) => {
    if (event.isPrimary && event.pointerType !== 'touch') light(keyAt(event), event);
  });
  listen('pointerdown', (event) => {
    const key = event.isPrimary && event.button === 0 ? keyAt(event) : undefined;
    if (!key) return;
    release();
    held = { key, pointer: event.pointerId };
    key.dataset.mailGlassPressed = '';
    light(key, event);
  });
  listen('pointerout', (event) => {
    if (!event.isPrimary || event.pointerType === 'touch') return;
    const to = event.relatedTarget as Node | null;
    if (lit && !lit.contains(to)) darken();
    if (held?.pointer === event.pointerId && !held.key.contains(to)) release();
  });
  for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) {
    listen(type, (event) => {
      if (held?.pointer === event.pointerId) release();
      if (type === 'pointercancel' || (event.isPrimary && event.pointerType === 'touch')) darken();
    });
  }
  addEventListener('blur', () => reset());
  calm.addEventListener('change', () => reset());
  return reset;
}

const COMPOSER_KEYS = 'header button, #composeCopyToggle, #composeResize, #composeToolbar button, footer button';

/** Gives the composer's buttons the same highlight. */
export function bindComposerActionGlass(dialog: HTMLElement): void {
  const toolbar = dialog.querySelector('#composeToolbar');
  if (!toolbar) return;
  markMailGlassKeys(dialog, COMPOSER_KEYS);
  const reset = bindMailActionGlass(dialog);
  new MutationObserver(() => {
    markMailGlassKeys(dialog, COMPOSER_KEYS);
    if (!toolbar.matches('.is-listed, .is-floating')) reset(toolbar);
  }).observe(toolbar, { childList: true, subtree: true, attributeFilter: ['class'] });
  dialog.addEventListener('close', () => reset());
}
