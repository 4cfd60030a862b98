// The document that tells of a project, as it is sent to the register.
import { fileBase64 } from '#page/files/file-data.ts';
import { h } from '#ui/h.ts';

const KINDS = '.pdf,.docx,.txt,application/pdf,text/plain';
const LARGEST = 5 * 1024 * 1024;

interface ProjectFile {
  fileName: string;
  contentBase64: string;
}

export const projectField = (label: string, isRequired: boolean): HTMLLabelElement =>
  h(
    'label',
    { class: 'field' },
    h('span', { class: isRequired ? 'is-required' : undefined }, label),
    h('input', { type: 'file', name: 'project', accept: KINDS, 'aria-required': isRequired && 'true' }),
  );

/** Reads the chosen file; nothing when there is none and none is needed. */
export async function projectFile(
  input: HTMLInputElement,
  isRequired: boolean,
  what = 'project document',
): Promise<ProjectFile | undefined> {
  const file = input.files?.[0];
  // The field may stand far above the button.
  const refusal = (words: string): Error => Object.assign(new Error(words), { payload: { field: input.name } });
  if (!file) {
    if (isRequired) throw refusal(`Upload the ${what}`);
    return undefined;
  }
  if (file.size > LARGEST) throw refusal(`The ${what} may be at most 5 MB`);
  return { fileName: file.name, contentBase64: await fileBase64(file) };
}
