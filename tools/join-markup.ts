// A page's markup stands in fragments:
// `<!-- part bar.html -->` is replaced by that file beside the one that names it, `<!-- part #mail/nav.html -->` by a room's;
// `<!-- rooms view.html -->` by the file of that name of every room that the page's script installs, in the script's order.

export interface Source {
  html: string;
  /** The file it came from, as a path in the project. */
  file: string;
}

type Read = (path: string) => string | undefined;

/** Joins a page with its fragments. `read` gives nothing for a file that is not there. */
export function joinMarkup(page: Source, read: Read): string {
  const script = /<script type="module" src="\/([^"]+)"/.exec(page.html)?.[1];
  const installs = (script && read(script))?.matchAll(/^import '#([\w-]+)\/(?:[\w-]+\/)*install\.ts';$/gm) ?? [];
  return joinParts(page, read, [...new Set([...installs].map(([, room]) => room!))]);
}

function joinParts({ html, file }: Source, read: Read, rooms: readonly string[]): string {
  const part = (path: string): string | undefined => {
    const inner = read(path);
    return inner === undefined ? undefined : joinParts({ html: inner, file: path }, read, rooms);
  };
  return html.replace(/<!-- (part|rooms) (\S+) -->\n?/g, (_, kind: string, name: string) => {
    if (kind === 'rooms') return rooms.map((room) => part(`client/${room}/${name}`) ?? '').join('');
    const path = name.startsWith('#') ? `client/${name.slice(1)}` : new URL(name, `file:///${file}`).pathname.slice(1);
    const found = part(path);
    if (found === undefined) throw new Error(`${file} names ${name}, which is not there.`);
    return found;
  });
}
