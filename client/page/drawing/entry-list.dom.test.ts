import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { afterSave } from '../rules/entry-edits.ts';
import { entryList } from './entry-list.ts';

interface Named {
  id: string;
  name: string;
}

function listOf(found: Named[] = []) {
  const list = entryList<Named>({
    ...{ label: 'People', one: 'person', look: 'person', page: 100 },
    read: async () => ({ entries: found, count: found.length }),
    make() {
      const name = h('input', { 'aria-label': 'Name' });
      const show = (now: Named): void => {
        if (name.value !== now.name) name.value = now.name;
      };
      return { fields: [name], show, read: (seen) => ({ ...seen, name: name.value }) };
    },
    empty: (id) => ({ id, name: '' }),
  });
  document.body.replaceChildren(list.node);
  const names = () => [...list.node.querySelectorAll<HTMLInputElement>('.person input')].map(({ value }) => value);
  return { list, names };
}
const ANNA = { id: 'anna', name: 'Anna' };

test('whoever was written as new and is in the list by now stands there once, and whoever writes there goes on', async () => {
  const { list, names } = listOf();
  list.show(1, [ANNA], false);
  list.add();
  await userEvent.keyboard('Marta');
  const [marta] = Object.values(list.edits()).map(({ now }) => now!);
  // The save's answer is still on its way, and the list was read meanwhile.
  await userEvent.keyboard(' K');
  list.show(2, [ANNA, marta!], false);
  await userEvent.keyboard('eller');
  expect(names()).toEqual(['Anna', 'Marta Keller']);
  expect(Object.values(list.edits())).toEqual([{ was: marta, now: { ...marta, name: 'Marta Keller' } }]);

  // Also in a form that is built anew and takes up what was written.
  const next = listOf();
  next.list.show(2, [ANNA, marta!], false);
  next.list.take({ [marta!.id]: { now: marta! }, otto: { now: { id: 'otto', name: 'Otto' } } });
  expect([next.names(), Object.keys(next.list.edits())]).toEqual([['Anna', 'Marta', 'Otto'], ['otto']]);
});

test.each([' Lind', ''])('whoever writes on in a new entry of a long list stays in it after its save (%s)', async (during) => {
  const first = Array.from({ length: 100 }, (_, at) => ({ id: `p${at}`, name: `P ${at}` }));
  const found: Named[] = [];
  const { list, names } = listOf(found);
  list.show(150, first, false);
  list.add();
  await userEvent.keyboard('Mar');
  const sent = list.edits();
  if (during) await userEvent.keyboard(during);
  list.show(151, first, false);
  list.take(afterSave(list.edits(), sent, (one) => one));
  await userEvent.keyboard('ta');
  expect((document.activeElement as HTMLInputElement).value).toBe(`Mar${during}ta`);
  expect(Object.values(list.edits()).map(({ was, now }) => [was?.name, now?.name])).toEqual([['Mar', `Mar${during}ta`]]);
  list.show(151, first, false);
  expect((document.activeElement as HTMLInputElement).value).toBe(`Mar${during}ta`);
  // Found, it stands there once.
  found.push(Object.values(list.edits())[0]!.was!);
  await userEvent.fill(list.node.querySelector('[type="search"]')!, 'Mar');
  await expect.poll(names).toEqual([`Mar${during}ta`]);
});

test('a new entry that is taken out again is gone', async () => {
  const { list, names } = listOf();
  list.add();
  await userEvent.keyboard('Marta');
  await userEvent.click(list.node.querySelector('.person button')!);
  expect(names()).toEqual([]);
});
