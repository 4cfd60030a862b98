// The two steps in which papers are sent: their kind, the chosen files, and the way to the server.
import { openCameraInto } from '#page/device/camera.ts';
import { toast } from '#page/drawing/toast.ts';
import { fileBase64, fileList } from '#page/files/file-data.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { busy } from '#page/sending/busy.ts';
import { requestIds } from '#page/sending/request-ids.ts';
import { sendFile } from '#page/sending/send-file.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { bindAutoScan } from './auto-scan.ts';
import { $ } from './dom.ts';
import { LEGAL_DETAILS } from './profile.ts';
import {
  DOCUMENT_STEPS,
  type DocumentStep,
  FILE_TOO_LARGE,
  KYC_FILE_LIMIT,
  KYC_MOST_FILES,
  type KycStatus,
  type SentStep,
  TOO_MANY_FILES,
} from './rules/kyc-status.ts';
import { smaller } from './smaller.ts';

interface StepElements {
  type: HTMLSelectElement;
  files: HTMLInputElement;
  list: HTMLElement;
  choose: HTMLButtonElement;
  photo: HTMLButtonElement;
  upload: HTMLButtonElement;
  progress: HTMLProgressElement;
}

const elements: Record<DocumentStep, StepElements> = {
  id: {
    type: $('#kycIdType'),
    files: $('#kycIdFiles'),
    list: $('#kycIdList'),
    choose: $('#kycIdChoose'),
    photo: $('#kycIdPhoto'),
    upload: $('#kycIdUpload'),
    progress: $('#kycIdProgress'),
  },
  address: {
    type: $('#kycAddressType'),
    files: $('#kycAddressFiles'),
    list: $('#kycAddressList'),
    choose: $('#kycAddressChoose'),
    photo: $('#kycAddressPhoto'),
    upload: $('#kycAddressUpload'),
    progress: $('#kycAddressProgress'),
  },
};

export const kindChoice = (kind: DocumentStep): HTMLSelectElement => elements[kind].type;

export interface Ways {
  /** Sends something, and draws the panel from the answer. */
  change(request: () => Promise<KycStatus>): Promise<void>;
  /** Whether a step arrived although its answer was lost. */
  hasArrived(step: SentStep): Promise<boolean>;
}

/** Called once. */
export function bindDocuments(ways: Ways): void {
  for (const kind of DOCUMENT_STEPS) {
    const { files, choose, photo, upload } = elements[kind];
    choose.addEventListener('click', () => files.click());
    files.addEventListener('change', () => keepOnly(kind, withMore(shown[kind], files.files ?? [])));
    photo.addEventListener('click', () => void takeKycPhoto(kind));
    upload.addEventListener('click', () => void busy(() => uploadKycDocuments(kind, ways)));
  }
  bindAutoScan((files) => {
    keepOnly('id', files);
    return busy(() => uploadKycDocuments('id', ways));
  });
}

/** What a field's list shows. */
const shown: Record<DocumentStep, readonly File[]> = { id: [], address: [] };

/** A browser puts what is chosen next in place of the rest. Yet the two sides of a card are photographed one after the other. */
function withMore(before: readonly File[], chosen: Iterable<File>): File[] {
  const isThere = ({ name, size, lastModified }: File): boolean =>
    before.some((one) => one.name === name && one.size === size && one.lastModified === lastModified);
  return [...before, ...[...chosen].filter((file) => !isThere(file))];
}

function keepOnly(kind: DocumentStep, files: readonly File[]): void {
  elements[kind].files.files = fileList(files);
  showKycChosen(kind);
}

function showKycChosen(kind: DocumentStep): void {
  const { files, list, choose } = elements[kind];
  const chosen = [...(files.files ?? [])];
  shown[kind] = chosen;
  const without = (file: File): void => {
    // These are on their way.
    if (choose.disabled) return;
    keepOnly(
      kind,
      chosen.filter((one) => one !== file),
    );
    choose.focus();
  };
  list.hidden = chosen.length === 0;
  list.replaceChildren(
    ...chosen.map((file) =>
      h(
        'li',
        {},
        h('span', { class: 'tile' }, icon(file.type === 'application/pdf' ? 'i-file-text' : 'i-image')),
        h('span', {}, `${file.name} · ${Math.max(1, Math.round(file.size / 1024))} KB`),
        h(
          'button',
          { class: 'icon-button', type: 'button', title: 'Remove', 'aria-label': `Remove ${file.name}`, onclick: () => without(file) },
          icon('i-x'),
        ),
      ),
    ),
  );
}

async function takeKycPhoto(kind: DocumentStep): Promise<void> {
  const { files } = elements[kind];
  if ((files.files?.length ?? 0) >= KYC_MOST_FILES) return toast(TOO_MANY_FILES, 'error');
  await openCameraInto(files, { photoOnly: true });
}

/** A browser sends a request again by itself when its connection breaks off. */
const ids = requestIds();

const WAY = { method: 'POST', type: 'application/json', lost: 'The connection was lost. Try again.' } as const;

async function uploadKycDocuments(kind: DocumentStep, { change, hasArrived }: Ways): Promise<void> {
  const { type, files, upload, progress } = elements[kind];
  const chosen = [...(files.files ?? [])];
  if (!type.value) return toast('Choose the kind of document first', 'error');
  if (chosen.length === 0) return toast('Choose the pictures or the PDF first', 'error');
  if (chosen.length > KYC_MOST_FILES) return toast(TOO_MANY_FILES, 'error');
  const wish = [kind, type.value, ...chosen.map(({ name, size, lastModified }) => [name, size, lastModified])];
  const done = (): void => {
    ids.taken(wish);
    files.value = '';
    showKycChosen(kind);
    toast('Uploaded');
  };
  // What is chosen or dropped while these are on their way would be taken for sent.
  const controls = [type, files, elements[kind].choose, elements[kind].photo, upload];
  for (const control of controls) control.disabled = true;
  progress.value = 0;
  progress.hidden = false;
  // When all has gone, the bar waits for the server.
  const showPart = (part: number): void => {
    if (part < 1) progress.value = part;
    else progress.removeAttribute('value');
  };
  try {
    if (!(await isWrittenSaved(LEGAL_DETAILS))) return;
    const small = await Promise.all(chosen.map(smaller));
    if (small.some(({ size }) => size > KYC_FILE_LIMIT)) throw new Error(FILE_TOO_LARGE);
    const body = { type: type.value, files: await Promise.all(small.map(asSent)), requestId: ids.of(wish) };
    const papers = new Blob([JSON.stringify(body)]);
    await change(() => sendFile<KycStatus>(`/kyc/api/documents/${kind}`, papers, { ...WAY, progress: showPart }));
    done();
  } catch (failure) {
    if (failure instanceof TypeError && (await hasArrived(kind))) done();
    else toast((failure as Error).message, 'error');
  } finally {
    for (const control of controls) control.disabled = false;
    progress.hidden = true;
  }
}

async function asSent(file: File): Promise<{ name: string; contentBase64: string }> {
  const contentBase64 = await fileBase64(file).catch(() => {
    throw new Error(`${file.name} could not be read`);
  });
  return { name: file.name, contentBase64 };
}
