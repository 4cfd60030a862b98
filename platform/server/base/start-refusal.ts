/** Why the system does not start. Its words are all that whoever starts it needs. */
export class StartRefusal extends Error {
  override name = 'StartRefusal';
}

/** Runs a start, and ends with one line where it is refused. */
export async function sayRefusal(start: () => unknown): Promise<void> {
  try {
    await start();
  } catch (failure) {
    if (!(failure instanceof StartRefusal)) throw failure;
    console.error(failure.message);
    process.exit(1);
  }
}

/** A port that is taken, named by its setting. */
export function refusePort(failure: NodeJS.ErrnoException, setting: string, port: number): Error {
  if (failure.code !== 'EADDRINUSE') return failure;
  return new StartRefusal(`Port ${port} is in use already. Name another one in ${setting}, such as ${setting}=${port + 1}.`);
}
