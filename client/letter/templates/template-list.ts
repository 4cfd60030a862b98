// The letterheads of the mailbox at hand, as the server lists them, and which of them is in use.
import { api } from '#page/asking/api.ts';
import { newest } from '#ui/newest.ts';
import { letterProfile } from '../owner.ts';
import type { LetterTemplate, LetterTemplatesAnswer } from '../rules/templates.ts';
import { state } from '../state.ts';

/** The listed letterhead in use; one that is not listed has no file. */
export const activeLetterTemplate = (): LetterTemplate =>
  state.managedLetterTemplates.find(({ id }) => id === state.activeLetterTemplateId) ?? {
    id: state.activeLetterTemplateId,
    name: state.activeLetterTemplateId,
  };

const lists = newest();
/** Whose letterheads are listed. */
let listed = '';

/** False when the person has moved on meanwhile. */
export async function readLetterTemplates(): Promise<boolean> {
  const profile = letterProfile();
  if (!profile) return false;
  const wanted = lists();
  const { templates = [] } = await api<LetterTemplatesAnswer>(`/api/letter-templates?profile=${encodeURIComponent(profile)}`);
  if (!wanted() || letterProfile() !== profile) return false;
  state.managedLetterTemplates = templates;
  listed = profile;
  return true;
}

/** Whether a letterhead has no paper, or was deleted, only the list can tell. */
export const isPaperKnown = (template: LetterTemplate): boolean =>
  !template.id || listed === letterProfile() || state.managedLetterTemplates.includes(template);
