// The other side of the dialog: a member's own pictures among their cloud files, or for a guest the link of a shared picture.
import { searchable } from '#page/rules/searchable.ts';
import { h } from '#ui/h.ts';
import { control } from './picker-parts.ts';
import { cloudPicture, pictureData, sharedPicture } from './pictures.ts';
import type { CloudPictureChoice, WallpaperStore } from './stores.ts';

interface CloudSurroundings {
  store: WallpaperStore;
  say(words: string): void;
  /** Makes the picture the background; false when it was not taken. */
  choose(photo: string, isHere: () => boolean): Promise<boolean>;
  /** Back to the cards. */
  leave(): void;
}

interface CloudView {
  element: HTMLElement;
  open(): void;
  /** Whatever is still awaited comes too late from now on. */
  drop(): void;
  empty(): void;
}

export function cloudView({ store, say, choose, leave }: CloudSurroundings): CloudView {
  let visit = 0;
  let choices: CloudPictureChoice[] = [];
  const back = control({ kind: 'is-back', text: 'Back', press: leave });
  const list = h('ul', { class: 'cards' });

  async function use(read: () => Promise<Blob>): Promise<void> {
    const [mine, owner] = [visit, store.owner()];
    const isHere = (): boolean => mine === visit && store.owner() === owner;
    try {
      const photo = await pictureData(await read());
      if (isHere() && (await choose(photo, isHere)) && isHere()) leave();
    } catch (failure) {
      if (mine === visit) say((failure as Error).message);
    }
  }

  const search = h('input', { type: 'search', placeholder: 'Search pictures', 'aria-label': 'Search DOROVarez pictures', oninput: draw });
  function draw(): void {
    const needle = searchable(search.value.trim());
    const found = choices.filter(({ label }) => searchable(label).includes(needle));
    list.replaceChildren(
      ...found.map(({ label, thumbnail, source }) =>
        h(
          'li',
          {},
          h(
            'button',
            { type: 'button', class: 'card', 'aria-label': label, title: label, onclick: () => void use(() => cloudPicture(source)) },
            h('img', { src: thumbnail, alt: '', loading: 'lazy' }),
          ),
        ),
      ),
    );
    say(found.length ? '' : choices.length ? 'No matching pictures.' : 'No pictures in your DOROVarez.');
  }

  const link = h('input', {
    type: 'url',
    placeholder: 'Shared DOROVarez image link',
    'aria-label': 'Shared DOROVarez image link',
    onkeydown: ({ key }) => void (key === 'Enter' && useLink()),
  });
  const useLink = (): Promise<void> => use(() => sharedPicture(link.value.trim()));

  const isMember = !!store.cloud;
  const element = h(
    'section',
    { class: 'cloud', 'aria-label': 'ZUNT Cloud', hidden: true },
    h(
      'div',
      { class: 'cloud-head' },
      back,
      isMember ? search : link,
      !isMember && control({ kind: 'is-primary', text: 'Use photo', press: useLink }),
    ),
    isMember && list,
  );

  async function loadPictures(): Promise<void> {
    const [mine, owner] = [visit, store.owner()];
    say('Loading DOROVarez…');
    try {
      const found = await store.cloud!();
      if (mine !== visit || store.owner() !== owner) return;
      choices = found;
      draw();
    } catch (failure) {
      if (mine === visit) say((failure as Error).message);
    }
  }

  return {
    element,
    open() {
      visit += 1;
      element.hidden = false;
      this.empty();
      if (isMember) {
        back.focus();
        void loadPictures();
      } else {
        say('');
        link.focus();
      }
    },
    drop() {
      visit += 1;
    },
    empty() {
      choices = [];
      search.value = '';
      link.value = '';
      list.replaceChildren();
    },
  };
}
