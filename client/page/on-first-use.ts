/**
 * Loads a module when it is first needed. Whatever is asked of it meanwhile happens in the order in which it was asked: with plain
 * `import()` the first call comes last.
 */
export function onFirstUse<Module>(load: () => Promise<Module>): () => Promise<Module> {
  let loading: Promise<Module> | undefined;
  return () => {
    loading ??= load().catch((failure: unknown) => {
      loading = undefined;
      throw failure;
    });
    return loading;
  };
}
