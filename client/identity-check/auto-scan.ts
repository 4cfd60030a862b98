// The button that opens the document camera, for the kinds of document that it knows.
import { toast } from '#page/drawing/toast.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { $ } from './dom.ts';
import { SCANNED_SIDES } from './rules/document-scan.ts';
import type { KycStatus } from './rules/kyc-status.ts';

const documentCamera = onFirstUse(() => import('./document-camera.ts'));

let closePanel = (): void => {};
/** Every tap, change of kind and drawing makes what was asked for before it stale. */
let turn = 0;

function end(): void {
  turn += 1;
  closePanel();
  closePanel = () => {};
}

function show(): void {
  const isKnown = Object.hasOwn(SCANNED_SIDES, $('#kycIdType').value);
  $('#kycSmartPhoto').hidden = !navigator.mediaDevices?.getUserMedia || !isOpen || !isKnown;
}

let isOpen = false;

/** Called with every drawing of the panel. An answer that comes late takes no camera away from a document that is still wanted. */
export function mountDocumentCamera({ open }: KycStatus): void {
  if (!open.id) end();
  isOpen = open.id;
  show();
}

/** Called once. */
export function bindAutoScan(submit: (files: File[]) => Promise<unknown>): void {
  const button = $('#kycSmartPhoto');
  $('#kycIdType').addEventListener('change', () => {
    end();
    show();
  });
  button.addEventListener('click', async () => {
    end();
    const mine = turn;
    const type = $('#kycIdType').value;
    button.disabled = true;
    try {
      const { startCameraPanel } = await documentCamera();
      if (mine === turn && button.checkVisibility()) closePanel = startCameraPanel({ host: $('#kycIdSend'), type, submit });
    } catch (failure) {
      if (mine === turn) toast((failure as Error).message, 'error');
    } finally {
      button.disabled = false;
    }
  });
}
