// What makes the chat window a phone messenger: the ten places under the chats, room for a phone's own bars, one button for all that can be added.
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { installAddMenu } from './add-menu.ts';
import { installGlassBar } from './glass-bar.ts';
import { installScreenEdges } from './screen-edges.ts';
import './phone-shell.css';

export function installPhone(): void {
  installScreenEdges();
  installGlassBar();
  // How many other chats wait. The list writes it.
  $('#chatBack').append(h('span', { id: 'chatBackCount', class: 'chat-back-count' }));
  installAddMenu();
}
