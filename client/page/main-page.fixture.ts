const fragments = import.meta.glob<string>('/pages/main/*.html', { query: '?raw', import: 'default', eager: true });

const joined = (name: string): string =>
  fragments[`/pages/main/${name}`]!.replace(/<!-- part (\S+) -->/g, (_, part: string) => joined(part));

/** The main page's markup, for tests. */
export const mainPage = (): string => joined('shell.html');
