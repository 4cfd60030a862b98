/** Whoever has opened a form writes on in it: on its button their words would be lost. A phone's keyboard would cover what has opened. */
export function beginIn(form: Element | null | undefined, field = 'input'): void {
  if (!matchMedia('(pointer: fine)').matches) return;
  const first = form?.querySelector<HTMLInputElement>(field);
  first?.focus();
  // Something else is looked for than the last time.
  if (first?.type === 'search') first.select();
}
