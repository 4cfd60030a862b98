/** Whoever has opened a form writes on in it: on its button their words would be lost. A phone's keyboard would cover what has opened. */
export function beginIn(form: Element | null | undefined, field = 'input'): void {
  if (matchMedia('(pointer: fine)').matches) form?.querySelector<HTMLElement>(field)?.focus();
}
