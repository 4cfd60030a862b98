// What the controls for certifying and handing out do.
import { addToPage } from '#page/add-to-page.ts';
import { click } from '#page/wiring.ts';
import { generateLetterQr } from '../certify/certification.ts';
import { closeLetterQr, insertGeneratedLetterQr, openLetterCloudPreview, openLetterQr, saveLetterDocument } from '../certify/qr-dialog.ts';
import { $ } from '../dom.ts';
import { downloadLetterPdf, revokeLetterPdf } from '../drawing/letter-pdf.ts';
import { letterPdfMade, openLetterPdfDialog, printLetterPdf } from './pdf-dialog.ts';
import { confirmSecondSignatureRecipient, openSecondSignatureRecipientPicker } from './second-signature.ts';
import { postLetterVia, sendShownPdf, writeLetterMail } from './send.ts';

addToPage({
  controls: [
    click('#letterSaveDraft', saveLetterDocument),
    click('#letterCertification', () => openLetterQr()),
    {
      control: '#letterQrForm',
      event: 'submit',
      action(event) {
        event.preventDefault();
        return generateLetterQr();
      },
    },
    click('#letterQrInsert', insertGeneratedLetterQr),
    click('#letterQrOpenCloud', openLetterCloudPreview),
    click('#letterQrPreview', openLetterCloudPreview),
    click('#letterFooterQr', openLetterCloudPreview),
    click('#letterQrClose', closeLetterQr),
    click('#letterPrint', () => openLetterPdfDialog()),
    click('#letterPdfDownload', () => letterPdfMade().then(downloadLetterPdf)),
    click('#letterPdfPrint', printLetterPdf),
    click('#letterPdfEmail', writeLetterMail),
    click('#letterPdfSignal', () => sendShownPdf('Signal')),
    click('#letterPdfWhatsApp', () => sendShownPdf('WhatsApp')),
    click('#letterPdfClose', () => $('#letterPdfDialog').close()),
    { control: '#letterPdfDialog', event: 'close', action: revokeLetterPdf },
    click('#letterToEmail', writeLetterMail),
    click('#letterToSignal', () => postLetterVia('Signal')),
    click('#letterToWhatsApp', () => postLetterVia('WhatsApp')),
    {
      control: '#letterSecondSignatureChannel',
      event: 'change',
      action(_, choice) {
        const { value } = choice as HTMLSelectElement;
        (choice as HTMLSelectElement).value = '';
        if (!value) return;
        // Closed first, it has the keyboard come back from the question to the button that opened it.
        const panel = $('#letterAbout');
        if (panel.matches(':popover-open')) panel.hidePopover();
        openSecondSignatureRecipientPicker(value);
      },
    },
    { control: '#letterSecondSignatureForm', event: 'submit', action: confirmSecondSignatureRecipient },
    click('#letterSecondSignatureClose', () => $('#letterSecondSignatureDialog').close()),
  ],
});
