import type { MailMessage } from '#mail/services.ts';
import { $ } from '#page/dom.ts';
import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { addWiring } from '#page/wiring.ts';
import { receivedAttachments } from './attachment-url.ts';

const gallery = onFirstUse(() => import('./gallery.ts'));
const inlineAttachments = onFirstUse(() => import('./inline-attachments.ts'));

/** What the reader shows. The page's own record may name the next message already. */
let shown: MailMessage | undefined;

services.attachments = {
  async renderAttachments(message) {
    shown = message;
    // Until its own are there, nothing of the last message stands below this one.
    $('#attachmentList').hidden = true;
    // Without its cards a message would look as if it had brought nothing.
    const { renderAttachments } = await gallery();
    if (shown === message) renderAttachments(message);
  },
  previewLocalAttachment: async (item) => (await import('./local-preview.ts')).previewLocalAttachment(item),
  previewCloudImage: async (...picture) => (await import('./local-preview.ts')).previewCloudImage(...picture),
};

window.zuntBindInlineAttachments = (document, attachments) => {
  if (!shown) return;
  const items = receivedAttachments(attachments, shown, state.profile);
  void inlineAttachments().then(({ bindInlineAttachments }) => bindInlineAttachments(document, items));
};

const preview = () => import('./file-preview.ts');
addWiring([
  { control: '#filePreviewClose', event: 'click', action: async () => (await preview()).closeFilePreview() },
  { control: '#filePreviewCopyLink', event: 'click', action: async () => (await preview()).copyFilePreviewLink() },
  {
    control: '#filePreviewDialog',
    event: 'cancel',
    async action(event) {
      event.preventDefault();
      (await preview()).closeFilePreview();
    },
  },
]);
