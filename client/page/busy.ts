/** Holds the window's close while a save, send or upload runs, and lets it go on success and failure. */
export async function busy<Result>(work: () => Promise<Result>): Promise<Result> {
  const end = window.zuntWindowClose?.begin();
  try {
    return await work();
  } finally {
    end?.();
  }
}
