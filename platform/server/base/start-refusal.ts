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

/** A port or an address that can't be had, named by its setting. */
export function refusePort(failure: NodeJS.ErrnoException, setting: string, port: number): Error {
  if (failure.code === 'EADDRINUSE')
    return new StartRefusal(`Port ${port} is in use already. Name another one in ${setting}, such as ${setting}=${port + 1}.`);
  if (failure.code === 'EACCES')
    return new StartRefusal(
      `Port ${port} is closed to whoever starts the system. Name one from 1024 on in ${setting}, such as ${setting}=8080.`,
    );
  if (failure.code === 'EADDRNOTAVAIL' || failure.code === 'ENOTFOUND')
    return new StartRefusal('HOST is no address of this machine. Name one that it has, or 0.0.0.0 for all of them.');
  return failure;
}

/** Opens the data folder. One that can't be written is mostly a copy that belongs to another user. */
export function opened<Result>(folder: string, open: () => Result): Result {
  try {
    return open();
  } catch (failure) {
    const { message, code } = failure as NodeJS.ErrnoException;
    // The database's driver names a file that it can't open by its number alone.
    const cause = code || (/: 14"\)$/.test(message) ? 'SQLITE_CANTOPEN' : '');
    if (/^(?:SQLITE_FULL|ENOSPC|EDQUOT)$/.test(cause)) throw new StartRefusal(`There is no room left for ${folder}.`);
    if (/^(?:EACCES|EPERM|EROFS|SQLITE_READONLY\w*|SQLITE_CANTOPEN\w*)$/.test(cause))
      throw new StartRefusal(
        `${folder} can't be written by whoever starts the system. Give it to them with all that it holds, or name another folder in DATA_DIR.`,
      );
    throw failure;
  }
}
