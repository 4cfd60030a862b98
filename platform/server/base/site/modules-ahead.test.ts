import { expect, test } from 'vitest';
import { linksAhead } from './modules-ahead.ts';

const manifest = {
  'pages/main/index.html': { file: 'main.js', imports: ['_shared.js'], css: ['main.css'] },
  '_shared.js': { file: 'shared.js' },
  'client/messenger/chat.ts': { file: 'chat.js', imports: ['_shared.js', '_send.js'], css: ['chat.css'] },
  'client/messenger/view.ts': { file: 'view.js', imports: ['pages/main/index.html', '_send.js'] },
  '_send.js': { file: 'send.js' },
};
const named = (shown: string): string[] => [...linksAhead(manifest, shown).matchAll(/href="\/([^"]+)"/g)].map(([, file]) => file!);

test('a page names once what it shows first, and leaves out what comes with it anyway', () => {
  expect(named('messages')).toEqual(['chat.js', 'view.js', 'send.js', 'chat.css']);
  expect(named('office').toSorted()).toEqual(['chat.css', 'chat.js', 'main.js', 'send.js', 'shared.js', 'view.js']);
  expect(named('letter')).toEqual([]);
});
