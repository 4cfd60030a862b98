// The sound files that people chose for their calls. They stay on the device.
import { toneKey } from './choice.ts';

const DATABASE = 'chatixo-personal-tone';
const SOUNDS = 'sounds';

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open(DATABASE, 1);
    opening.onupgradeneeded = () => opening.result.createObjectStore(SOUNDS);
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });
}

async function use<Result>(mode: IDBTransactionMode, work: (sounds: IDBObjectStore) => IDBRequest<Result>): Promise<Result> {
  const database = await open();
  try {
    return await new Promise((resolve, reject) => {
      const transaction = database.transaction(SOUNDS, mode);
      const request = work(transaction.objectStore(SOUNDS));
      transaction.oncomplete = () => resolve(request.result);
      transaction.onabort = () => reject(transaction.error);
    });
  } finally {
    database.close();
  }
}

export const readPersonalSound = (owner: string): Promise<Blob | undefined> =>
  use('readonly', (sounds) => sounds.get(toneKey(owner)) as IDBRequest<Blob | undefined>);

export const keepPersonalSound = (owner: string, sound: Blob): Promise<unknown> =>
  use('readwrite', (sounds) => sounds.put(sound, toneKey(owner)));
