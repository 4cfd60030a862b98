import { state } from '../core/state.ts';
import { addWiring } from '../core/wiring/rows.ts';
import { services } from '../page/services.ts';
import { receivedAttachments } from './attachment-url.ts';

services.attachments = {
  async renderAttachments(message) {
    const { renderAttachments } = await import('./gallery.ts');
    if (state.selected?.id === message.id) renderAttachments(message);
  },
  previewLocalAttachment: async (item) => (await import('./local-preview.ts')).previewLocalAttachment(item),
  previewCloudImage: async (...picture) => (await import('./local-preview.ts')).previewCloudImage(...picture),
};

window.zuntBindInlineAttachments = (document, attachments) => {
  if (!state.selected) return;
  const items = receivedAttachments(attachments, state.selected, state.profile);
  void import('./inline-attachments.ts').then(({ bindInlineAttachments }) => bindInlineAttachments(document, items));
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
