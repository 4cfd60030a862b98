import { LostModule } from './bring-files.ts';
import { pause } from './pause.ts';
import { retry } from './retry.ts';

/**
 * Loads a module when it is first needed; on a bad line it comes as soon as it can. Whatever is asked of it meanwhile happens in the
 * order in which it was asked: with plain `import()` the first call comes last.
 */
export function onFirstUse<Module>(load: () => Promise<Module>): () => Promise<Module> {
  let loading: Promise<Module> | undefined;
  // A sheet that did not come fails in other words than a script, and passes as well.
  const loadOnce = (): Promise<Module> =>
    load().catch((cause: unknown) => {
      if (cause instanceof LostModule) throw cause;
      throw new TypeError('A part of this page could not be loaded. Check your connection and try again.', { cause });
    });
  return () => {
    loading ??= retry(loadOnce).catch((failure: unknown) => {
      loading = undefined;
      throw failure;
    });
    return loading;
  };
}

const MEANT_MS = 8000;

/** For what opens a microphone or a camera: later after the press, it would hear and see what nobody meant for it. */
export const whileMeant = <Module>(loading: Promise<Module>): Promise<Module> =>
  Promise.race([
    loading,
    pause(MEANT_MS).then(() => {
      throw new TypeError('It came too late');
    }),
  ]);
