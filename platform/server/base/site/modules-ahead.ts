// Some windows show what the page's own script loads on first need. Its files are named in their markup, so that they come together with
// that script instead of after it: on a slow line each turn costs a quarter of a second.

/** What the build wrote of a page: each module's file, and what that file needs. */
type Manifest = Record<string, { file: string; imports?: string[]; css?: string[] }>;

const PAGE = 'pages/main/index.html';
const CHATS = ['client/messenger/chat.ts', 'client/messenger/view.ts'];
/** By the feature that a window of the main page shows, or by the page in whose frame it does. */
const SHOWN_FIRST: Record<string, string[]> = { messages: CHATS, office: [PAGE, ...CHATS] };
export const isShownAhead = (name: string): boolean => Object.hasOwn(SHOWN_FIRST, name);

function neededBy(manifest: Manifest, names: readonly string[], known: ReadonlySet<string> = new Set()): Set<string> {
  const needed = new Set(names.filter((name) => manifest[name]));
  for (const name of needed) for (const other of manifest[name]!.imports ?? []) if (!known.has(other)) needed.add(other);
  return needed;
}

/** The links for such a page's markup. */
export function linksAhead(manifest: Manifest, name: string): string {
  const wanted = SHOWN_FIRST[name] ?? [];
  // A window of the main page names that page's script by itself, and its sheet comes with it.
  const needed = neededBy(manifest, wanted, wanted.includes(PAGE) ? undefined : neededBy(manifest, [PAGE]));
  const files = [...needed].map((one) => manifest[one]!);
  const sheets = new Set(files.flatMap(({ css }, place) => (wanted[place] === PAGE ? [] : (css ?? []))));
  return [
    ...files.map(({ file }) => `<link rel="modulepreload" crossorigin href="/${file}">`),
    ...[...sheets].map((sheet) => `<link rel="preload" as="style" crossorigin href="/${sheet}">`),
  ].join('');
}
