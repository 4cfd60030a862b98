// The view in which the assistant is told what to do in a few words.
import { askedForView, requestZuntDraft } from '#page/asking/zunt-draft.ts';
import { $$ } from '#page/dom.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';

export async function onZuntCommandSubmit(form: HTMLElement): Promise<void> {
  const prompt = $$<HTMLTextAreaElement>('#zuntCommand')[0]!.value.trim();
  if (!prompt) return;
  const button = form.querySelector<HTMLButtonElement>('[type="submit"]');
  setLoading(button, true, 'Z.U.N.T is working…');
  const isNewest = askedForView();
  try {
    const { paragraphs, notes = [] } = await requestZuntDraft({ action: 'draft', prompt });
    if (!isNewest()) return;
    const result = $$('#zuntResult')[0]!;
    result.textContent = [...paragraphs, ...notes].join('\n\n');
    result.hidden = false;
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    setLoading(button, false);
  }
}
