// Forms that were filled in before somebody wrote on them: the mail has the empty ones.

const FORMS = 'forms';

function database(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open('zunt-letter-documents', 1);
    opening.onupgradeneeded = () => void opening.result.createObjectStore(FORMS);
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });
}

async function ask<Answer>(mode: IDBTransactionMode, question: (forms: IDBObjectStore) => IDBRequest<Answer>): Promise<Answer | undefined> {
  try {
    const open = await database();
    return (await new Promise((resolve, reject) => {
      const work = open.transaction(FORMS, mode);
      const request = question(work.objectStore(FORMS));
      work.oncomplete = () => resolve(request.result);
      work.onabort = () => reject(work.error);
    }).finally(() => open.close())) as Answer;
  } catch {
    // A device that keeps nothing shows the document as it came.
    return undefined;
  }
}

export const keepDocument = (place: string, bytes: Uint8Array): Promise<unknown> => ask('readwrite', (forms) => forms.put(bytes, place));

export const keptDocument = (place: string): Promise<Uint8Array<ArrayBuffer> | undefined> =>
  ask<Uint8Array<ArrayBuffer> | undefined>('readonly', (forms) => forms.get(place));

export const dropDocument = (place: string): Promise<unknown> => ask('readwrite', (forms) => forms.delete(place));
