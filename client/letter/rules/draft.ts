import type { ReceivedAttachment } from '#files/rules/attachment-url.ts';
import type { LetterDraft } from './records.ts';

const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.map((text: unknown) => (typeof text === 'string' ? text : '')) : [];

const isReceived = (value: unknown): value is ReceivedAttachment =>
  ['id', 'name', 'message', 'profile'].every((name) => typeof (value as Record<string, unknown> | undefined)?.[name] === 'string');

/** A stored draft; undefined when there is none that can be read. Drafts of earlier releases held one page as `html`. */
export function readLetterDraft(stored: string | null): LetterDraft | undefined {
  try {
    const { pages, placed, html, ...rest } = JSON.parse(stored ?? '{}') as Record<string, unknown>;
    if (!Array.isArray(pages) && typeof html !== 'string') return undefined;
    const text = (name: string): string => (typeof rest[name] === 'string' ? rest[name] : '');
    return {
      documentName: text('documentName'),
      pages: Array.isArray(pages) ? texts(pages) : [html as string],
      placed: texts(placed),
      templateId: text('templateId'),
      recipientId: text('recipientId'),
      filingKey: text('filingKey'),
      ...(text('lineSpacing') && { lineSpacing: text('lineSpacing') }),
      ...(text('instruction') && { instruction: text('instruction') }),
      ...(isReceived(rest.received) && { received: rest.received }),
      savedAt: text('savedAt'),
    };
  } catch {
    return undefined;
  }
}
