// The composer for pages and scripts outside the main client.

import { restrictedMarkup } from '#page/drawing/restricted-markup.ts';
import { createSignatureComposer, normalize } from './composer.ts';
import { signatureHtml } from './rules/block.ts';
import type { SignatureDraft } from './rules/draft.ts';

export { createSignatureComposer };

const bridge = {
  create: createSignatureComposer,
  html: (draft: SignatureDraft) => signatureHtml(draft),
  emailHtml: (draft: SignatureDraft) => signatureHtml(draft, true),
  normalize,
  sanitize: restrictedMarkup,
};

declare global {
  interface Window {
    ZuntSignatureComposer?: typeof bridge;
  }
}
window.ZuntSignatureComposer ??= bridge;
