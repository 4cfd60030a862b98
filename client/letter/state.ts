// The one letter of a page. It lives as long as the page does: closing its window changes nothing.
import { roomState } from '#page/state.ts';
import { emptyHistory } from './rules/history.ts';

export const state = roomState<'letter'>({
  letterTemplatePageImages: [],
  letterReservedPages: 1,
  activeLetterTemplateId: '',
  managedLetterTemplates: [],
  letterSignatureEvents: [],
  letterDocumentHistory: [{ action: 'Document created', at: new Date().toISOString() }],
  letterFilingKey: '',
  letterDocumentRevision: 0,
  letterQrDataUrl: '',
  letterCertificationCode: '',
  letterPdfBlobUrl: '',
  letterLastRenderedCanvases: [],
  letterPageJpegs: [],
  letterPageWords: [],
  letterSelectedRecipientId: '',
  letterRecipientAddressNodes: [],
  letterHistory: emptyHistory(),
  letterZoom: 1,
  letterZoomFit: true,
});
