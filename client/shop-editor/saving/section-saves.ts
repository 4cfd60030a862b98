// Each section of the panel has a save button of its own, for whoever wants to be sure.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from '../dom.ts';
import { say } from '../status.ts';
import { save } from './saving.ts';

async function saveSection(button: HTMLButtonElement, section: string): Promise<void> {
  button.disabled = true;
  button.setAttribute('aria-busy', 'true');
  say(`Saving ${section}…`);
  try {
    if (await save()) say(`${section} saved · draft only`);
  } finally {
    button.disabled = false;
    button.removeAttribute('aria-busy');
  }
}

/** The heading of a section, with its save button. */
export function sectionHeading(title: string): HTMLHeadingElement {
  const label = `Save ${title} section`;
  const button = h(
    'button',
    { class: 'pe-save icon-button', type: 'button', title: label, 'aria-label': label, onclick: () => void saveSection(button, title) },
    icon('i-save'),
  );
  return h('h2', { class: 'pe-head' }, title, button);
}

export function bindSectionSaves(): void {
  for (const button of $('#pe').querySelectorAll<HTMLButtonElement>('[data-pe-save]'))
    button.addEventListener('click', () => void saveSection(button, button.dataset.peSave!));
}
