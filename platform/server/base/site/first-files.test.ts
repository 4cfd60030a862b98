import { expect, test } from 'vitest';
import { withFirstFiles } from './first-files.ts';

const LINK = '<link rel="stylesheet" crossorigin href="/assets/main-a1.css">';
const SCRIPT = '<script src="/assets/embed-bootstrap-b2.js" ></script>';
const files: Record<string, string> = { '/assets/main-a1.css': 'a{color:red}', '/assets/embed-bootstrap-b2.js': 'let a="$&</i>";' };
const read = async (path: string) => files[path]!;

test('the first files stand in the markup, the main page’s sheet only for who does not have it', async () => {
  const { short, whole } = await withFirstFiles(LINK + SCRIPT, true, read);
  expect(short).toBe(`${LINK}<script>let a="$&</i>";</script>`);
  expect(whole).toBe(
    '<style data-file="/assets/main-a1.css">a{color:red}</style><link rel="stylesheet" disabled href="/assets/main-a1.css"><script>let a="$&</i>";</script>',
  );
  expect((await withFirstFiles(LINK + SCRIPT, false, read)).whole).toBe(short);
});

test('a file that would end its own element stays a file', async () => {
  files['/assets/embed-bootstrap-b2.js'] = 'let a="</script>"';
  expect((await withFirstFiles(SCRIPT, false, read)).whole).toBe(SCRIPT);
});
