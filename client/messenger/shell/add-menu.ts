// A phone's writing box has one button for all that can be added.
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from '../dom.ts';

export function installAddMenu(): void {
  const button = h(
    'button',
    { class: 'chat-plus', type: 'button', title: 'Add', 'aria-label': 'Add', 'aria-haspopup': 'menu' },
    icon('i-plus'),
  );
  const menu = h('div', { class: 'menu chat-plus-menu', role: 'menu', 'aria-label': 'Add', popover: 'auto' });
  button.popoverTargetElement = menu;
  $('#chatAttach').closest('.writing')!.prepend(button);
  document.body.append(menu);

  /** Offered only while the page's own button can be pressed. */
  const offer = (id: '#chatAttach' | '#chatStickers', label: string): HTMLElement[] => {
    const own = $(id);
    if (own.hidden || own.disabled) return [];
    const press = (): void => {
      menu.hidePopover();
      own.click();
    };
    return [h('button', { type: 'button', role: 'menuitem', onclick: press }, label)];
  };
  const reach = arrowControls(menu, 'button');
  menu.addEventListener('beforetoggle', ({ newState }) => {
    if (newState !== 'open') return;
    menu.replaceChildren(...offer('#chatAttach', 'Photos and files'), ...offer('#chatStickers', 'Stickers'));
    const { left, top } = button.getBoundingClientRect();
    menu.style.setProperty('--beside', `${left}px`);
    menu.style.setProperty('--below', `${innerHeight - top + 8}px`);
    reach();
  });
}
