/**
 * Disables a control while its work runs. The function it gives enables it again, and hands back the focus that the browser took
 * from it meanwhile.
 */
export function holdControl(control: HTMLButtonElement | null): () => void {
  const focused = document.activeElement === control;
  if (control) control.disabled = true;
  return () => {
    if (!control) return;
    control.disabled = false;
    if (focused && document.activeElement === document.body) control.focus();
  };
}
