// A name that is written where it stands: Enter or leaving the field keeps it, Escape leaves the old one. What stands around it is not
// drawn meanwhile.

interface Writing {
  /** Called once; undefined when the name stays as it is. */
  done(name: string | undefined): void;
}

export function writeInPlace(control: HTMLInputElement | HTMLTextAreaElement, { done }: Writing): void {
  control.dataset.writing = '';
  const writing = new AbortController();
  let isDone = false;
  const finish = (isKept: boolean): void => {
    if (isDone) return;
    isDone = true;
    writing.abort();
    delete control.dataset.writing;
    // On a slow line it stands there until the answer, and would take words that go nowhere.
    control.readOnly = true;
    done(isKept ? control.value : undefined);
  };
  (control as HTMLElement).addEventListener('keydown', (event) => {
    if ((event.key !== 'Enter' && event.key !== 'Escape') || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    finish(event.key === 'Enter');
  });
  control.addEventListener('blur', () => finish(true));
  // Who presses twice on what opened the field does not leave it.
  const stay = (press: MouseEvent): void => {
    if (press.detail > 1 && press.target !== control) press.preventDefault();
  };
  document.addEventListener('mousedown', stay, { signal: writing.signal });
}

/** Whether a name is being written in there. */
export const isWriting = (part: ParentNode): boolean => !!part.querySelector('[data-writing]');
