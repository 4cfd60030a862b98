import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { entryList } from './entry-list.ts';

interface Named {
  id: string;
  name: string;
}

function listOf() {
  const list = entryList<Named>({
    ...{ label: 'People', one: 'person', look: 'person', page: 100 },
    read: async () => ({ entries: [], count: 0 }),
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
