// What lies behind the chats of a member.
import type { MessengerServices } from '#messenger/services.ts';
import { whenThere } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { mountPicker, type Picker } from './picker.ts';
import { memberStore } from './stores.ts';

export function bindMemberAppearance(services: Pick<MessengerServices, '$' | 'api' | 'state'>): Picker {
  const { $ } = services;
  const shows = newest();
  const picker = mountPicker(memberStore(services), ({ key, tone, value }) => {
    const { dataset, style } = document.body;
    dataset.wallpaper = 'picture';
    dataset.wallpaperTone = tone ?? 'dark';
    style.setProperty('--chat-wall-colour', '#173434');
    const picture = key === 'photo' ? value : `${value}?bg=1`;
    const isShown = shows();
    whenThere(picture, () => isShown() && style.setProperty('--chat-wall-image', `url(${JSON.stringify(picture)})`));
  });
  const open = (): void => {
    $('#chatFaceClose').click();
    picker.open($('#chatMe'));
  };
  $('#chatFaceRemove').after(h('button', { type: 'button', class: 'button', 'aria-haspopup': 'dialog', onclick: open }, 'Backgrounds'));
  return picker;
}
