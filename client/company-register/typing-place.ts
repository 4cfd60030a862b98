// Where the keyboard is while a step is drawn anew, so that it goes on there.

/** Controls are told apart by their name and how many of that name stand before them; buttons by what they say. */
function sameIn(pane: HTMLElement, control: Element): () => HTMLElement | undefined {
  const name = control.getAttribute('name');
  const isLike = (other: Element): boolean =>
    other.localName === control.localName &&
    (name ? other.getAttribute('name') === name : (other.ariaLabel ?? other.textContent) === (control.ariaLabel ?? control.textContent));
  const alike = (): HTMLElement[] => [...pane.querySelectorAll<HTMLElement>(control.localName)].filter(isLike);
  const place = alike().indexOf(control as HTMLElement);
  return () => alike()[place];
}

const isText = (element: Element | undefined): element is HTMLInputElement | HTMLTextAreaElement =>
  element instanceof HTMLTextAreaElement || element instanceof HTMLInputElement;

export function keyboardPlace(pane: HTMLElement): () => void {
  const at = document.activeElement;
  if (!at || !pane.contains(at)) return () => {};
  const find = sameIn(pane, at);
  const selection = isText(at) ? ([at.selectionStart, at.selectionEnd] as const) : undefined;
  return () => {
    const same = find();
    same?.focus({ preventScroll: true });
    // Some kinds of field, such as an email's, tell of no selection.
    if (isText(same) && selection && selection[0] !== null) same.setSelectionRange(...selection);
  };
}
