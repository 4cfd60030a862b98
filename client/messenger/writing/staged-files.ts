// The files of the chats' next messages, those on their way among them. Each belongs to the chat that it was chosen in. The device keeps
// it until it has gone, unless it goes out encrypted.
import { deviceFiles } from '#page/device/device-files.ts';
import { newId } from '#page/rules/new-id.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';
import { notedFiles } from './unsent.ts';

const FORGOTTEN_MS = 3 * 24 * 3_600_000;

/** In their private windows some browsers keep bytes, but no files. */
interface KeptFile extends StagedFile {
  bytes?: ArrayBuffer;
}
const MOST_BYTES = 16_000_000;

const device = deviceFiles<KeptFile>('zunt-chat-files', 'files');
/** Files that are being read from the device, with the chats that they belong to. */
const returning = new Map<string, string>();

/** The ids of later files sort after those of earlier ones. */
export const newFileId = (): string => `${Date.now()}-${newId()}`;

/** Those that wait in a chat for its next message. */
export const waitingFiles = (chat: string): StagedFile[] =>
  state.messageAttachments.filter((file) => file.chat === chat && !file.isLeaving);

export const waitingIds = (chat: string): string[] => [
  ...waitingFiles(chat).map(({ id }) => id),
  ...[...returning].flatMap(([id, its]) => (its === chat ? id : [])),
];

export function addFiles(files: readonly StagedFile[]): void {
  state.messageAttachments = [...state.messageAttachments, ...files];
  for (const file of files) if (!file.isKept && !file.isSealed) keeping.set(file, keep(file));
}

const keeping = new WeakMap<StagedFile, Promise<void>>();
/** Waits until the device has taken each file or refused it. */
export const filesKept = (files: readonly StagedFile[]): Promise<unknown> => Promise.all(files.map((file) => keeping.get(file)));

async function keep(file: StagedFile): Promise<void> {
  try {
    void forgetOld().catch(() => {});
    const kept: KeptFile = { ...file, isLeaving: false };
    await device.keep(file.id, kept).catch(async (failure) => {
      if (!file.file || file.size > MOST_BYTES) throw failure;
      await device.keep(file.id, { ...kept, file: undefined, bytes: await file.file.arrayBuffer() });
    });
    file.isKept = true;
    // The one that was dropped can be gone from its folder before it has arrived, as pictures of the screen are.
    file.file = (await device.read(file.id))?.file ?? file.file;
    // It went, or was taken back, in the meantime.
    if (!state.messageAttachments.includes(file)) await device.forget(file.id);
  } catch {
    // The page holds it alone, and says so before it ends.
  }
}

/** What somebody chose once and never sent. A message that still waits keeps its files. */
async function forgetOld(): Promise<void> {
  const needed = notedFiles();
  const old = (await device.names()).filter((name) => name < String(Date.now() - FORGOTTEN_MS) && !needed.has(name));
  await Promise.all(old.map((name) => device.forget(name)));
}

/** Takes files out of this page alone; their message waits on the device with them. */
export function leaveOnDevice(files: readonly StagedFile[]): void {
  state.messageAttachments = state.messageAttachments.filter((file) => !files.includes(file));
}

export const forgetFiles = (ids: readonly string[]): void => {
  for (const id of ids) void device.forget(id).catch(() => {});
};

export function dropFiles(gone: readonly StagedFile[]): void {
  state.messageAttachments = state.messageAttachments.filter((file) => !gone.includes(file));
  forgetFiles(gone.flatMap(({ id, isKept }) => (isKept ? id : [])));
}

/** Brings files back that the device kept; gives those that are still there. */
export async function bringBack(ids: readonly string[], chat: string): Promise<StagedFile[]> {
  const missing = ids.filter((id) => !returning.has(id) && !state.messageAttachments.some((file) => file.id === id));
  for (const id of missing) returning.set(id, chat);
  const read = await Promise.all(missing.map((id) => device.read(id).catch(() => undefined)));
  for (const id of missing) returning.delete(id);
  const files = read.flatMap((kept): StagedFile[] => {
    if (!kept) return [];
    const { bytes, ...file } = kept;
    return [{ ...file, chat, isKept: true, file: bytes ? new File([bytes], file.name, { type: file.type }) : file.file }];
  });
  addFiles(files);
  return files;
}
