// Files and other large things that this device keeps for the site. Every operation rejects where the browser keeps nothing.

interface DeviceFiles<Kept> {
  read(key: string): Promise<Kept | undefined>;
  keep(key: string, kept: Kept): Promise<unknown>;
  forget(keys: string | IDBKeyRange): Promise<unknown>;
  names(): Promise<string[]>;
}

export function deviceFiles<Kept>(database: string, store: string): DeviceFiles<Kept> {
  function open(): Promise<IDBDatabase> {
    return new Promise((resolve, reject) => {
      const opening = indexedDB.open(database, 1);
      opening.onupgradeneeded = () => opening.result.createObjectStore(store);
      opening.onsuccess = () => resolve(opening.result);
      opening.onerror = () => reject(opening.error);
    });
  }

  async function use<Result>(mode: IDBTransactionMode, work: (place: IDBObjectStore) => IDBRequest<Result>): Promise<Result> {
    const opened = await open();
    try {
      return await new Promise((resolve, reject) => {
        const transaction = opened.transaction(store, mode);
        const request = work(transaction.objectStore(store));
        transaction.oncomplete = () => resolve(request.result);
        transaction.onabort = () => reject(transaction.error);
      });
    } finally {
      opened.close();
    }
  }

  return {
    read: (key) => use('readonly', (place) => place.get(key) as IDBRequest<Kept | undefined>),
    keep: (key, kept) => use('readwrite', (place) => place.put(kept, key)),
    forget: (keys) => use('readwrite', (place) => place.delete(keys)),
    names: () => use('readonly', (place) => place.getAllKeys() as IDBRequest<string[]>),
  };
}
