// Files dropped near a file field go into it, as if they had been chosen there. Whoever takes a drop before keeps it.
import { carriesFiles } from '#page/files/dropped-files.ts';
import { fileList } from '#page/files/file-data.ts';
import { accepts } from './rules/accepted-files.ts';

declare global {
  interface Window {
    /** Set once the page takes dropped files. */
    zuntDropFiles?: boolean;
  }
}

const HIGHEST = 8;
const OUTLINE = '2px solid #9b1c20';

interface Target {
  field: HTMLInputElement;
  /** What is outlined while files are over it. */
  zone: HTMLElement;
}

const isFileField = (element: Element | null): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.type === 'file';
const usable = (element: Element | null): HTMLInputElement | undefined => (isFileField(element) && !element.disabled ? element : undefined);

const elementAt = ({ target }: Event): HTMLElement | null =>
  target instanceof HTMLElement ? target : target instanceof Node ? target.parentElement : null;

/** What people see of a field: its label, the field itself, or, where only a button opens it, what both stand in. */
const shownPartOf = (field: HTMLInputElement): HTMLElement =>
  field.closest('label') ?? (field.checkVisibility() ? field : field.parentElement!);

/** A field in a closed tab, further down the page or in a window beside which something is dropped isn't meant. */
function isInSight(field: HTMLInputElement, start: Element | null): boolean {
  const shown = shownPartOf(field);
  const { top, bottom, left, right } = shown.getBoundingClientRect();
  const isOnScreen = bottom > 0 && right > 0 && top < innerHeight && left < innerWidth;
  return isOnScreen && shown.checkVisibility({ visibilityProperty: true }) && (field.closest(WINDOW)?.contains(start) ?? true);
}
const WINDOW = 'dialog, [role="dialog"]';

function fieldAt(start: HTMLElement | null): Target | undefined {
  let element = start;
  for (let step = 0; element && element !== document.documentElement && step < HIGHEST; step += 1, element = element.parentElement) {
    if (element.dataset.dropFor !== undefined) return target(usable(document.getElementById(element.dataset.dropFor)), element);
    if (isFileField(element)) return target(usable(element), element.closest('label') ?? element);
    const fields = [...element.querySelectorAll<HTMLInputElement>('input[type="file"]')].filter(
      (field) => usable(field) && isInSight(field, start),
    );
    if (fields.length === 0) continue;
    const plain = fields.filter((field) => !field.hasAttribute('capture'));
    const preferred = plain.length > 0 ? plain : fields;
    // Among several nobody can tell which was meant.
    return target(preferred.length === 1 ? preferred[0] : undefined, element);
  }
  return undefined;
}

/** An outline around the whole window is seen by nobody. */
function target(field: HTMLInputElement | undefined, zone: HTMLElement): Target | undefined {
  const { top, left, right, bottom } = zone.getBoundingClientRect();
  const fillsWindow = top <= 0 && left <= 0 && right >= innerWidth && bottom >= innerHeight;
  return field && { field, zone: fillsWindow ? shownPartOf(field) : zone };
}

const isText = (element: HTMLElement | null): boolean =>
  !!element?.closest('[contenteditable=""], [contenteditable="true"], textarea, input:not([type="file"])');

export function installPageDrop(): void {
  if (window.zuntDropFiles) return;
  window.zuntDropFiles = true;
  let marked: HTMLElement | undefined;
  const mark = (zone?: HTMLElement): void => {
    if (marked === zone) return;
    if (marked) {
      marked.style.outline = marked.dataset.dropOutline ?? '';
      marked.style.outlineOffset = '';
      delete marked.dataset.dropOutline;
    }
    marked = zone;
    if (!zone) return;
    zone.dataset.dropOutline = zone.style.outline;
    zone.style.outline = OUTLINE;
    zone.style.outlineOffset = '3px';
  };
  const concerns = (event: DragEvent): boolean => !event.defaultPrevented && carriesFiles(event);

  document.addEventListener('dragover', (event) => {
    // Whoever takes it there marks the place.
    if (!concerns(event)) return mark();
    const over = elementAt(event);
    const found = fieldAt(over);
    mark(found?.zone);
    if (!found && isText(over)) return;
    event.preventDefault();
    event.dataTransfer!.dropEffect = found ? 'copy' : 'none';
  });
  document.addEventListener('dragleave', ({ relatedTarget }) => {
    if (!relatedTarget) mark();
  });
  document.addEventListener('drop', (event) => {
    mark();
    if (!concerns(event)) return;
    const over = elementAt(event);
    const found = fieldAt(over);
    if (!found && isText(over)) return;
    event.preventDefault();
    if (found) give(found.field, [...event.dataTransfer!.files]);
  });
}

function give(field: HTMLInputElement, files: readonly File[]): void {
  const taken = files.filter((file) => accepts(field.accept, file));
  if (taken.length === 0) return;
  field.files = fileList(field.multiple ? taken : taken.slice(0, 1));
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
}
