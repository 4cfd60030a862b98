// The chat window with much in it: a new message in a long conversation, and a key in the search among everybody.
import { wallpaperMotion } from '#backgrounds/scenes.ts';
import '#messenger/chat.ts';
import { installNewChat, newChat } from '#messenger/chat-list/new-chat.ts';
import { messenger, take } from '#messenger/given.ts';
import type { ChatMessage } from '#messenger/rules/records.ts';
import type { MessagesView } from '#messenger/services.ts';
import { messagesWindow } from '#messenger/the-view.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { h } from '#ui/h.ts';
import sheet from '../client/messenger/messages.css?inline';
import { type Comparison, middle, middleOf } from './timing.ts';

const MESSAGES = 2000;
const MEMBERS = 1000;
const CONTACTS = 5000;

const message = (index: number): ChatMessage => ({
  id: `m${index}`,
  senderId: index % 3 ? 'anna' : 'jonas',
  senderProfileId: index % 3 ? 'anna' : 'jonas',
  sender: 'Jonas Weber',
  body: 'The render is up. The light over the atrium is much better than it was last week.',
  sentAt: new Date(1_770_000_000_000 + index * 600_000).toISOString(),
});

let view: Promise<MessagesView> | undefined;

/** The view is installed once, on the page that both measurements use. */
function chatWindow(): Promise<MessagesView> {
  if (!view) {
    document.body.innerHTML = mainPage();
    document.body.className = 'embed-messages chat-open';
    document.body.replaceChildren($('#messagesView'), $('#toastRegion'), h('style', {}, sheet));
    Object.assign($('#messagesView'), { hidden: false }).style.height = '700px';
    $('#chatContacts').hidden = false;
    Object.assign(state, { profile: 'anna', messageTarget: 'direct:jonas' });
    view = messagesWindow();
  }
  return view;
}

async function newMessage(): Promise<Comparison> {
  const { renderConversation } = await chatWindow();
  const list = $('#teamMessageList');
  let messages = Array.from({ length: MESSAGES }, (_, index) => message(index));
  const draw = (): void => {
    renderConversation(messages);
    void list.scrollHeight;
  };
  const yardstick = middleOf(() => {
    state.messageTarget += 'x';
    messages = messages.map((one) => ({ ...one, id: `${one.id}x` }));
    draw();
  }, 3);
  let next = MESSAGES;
  const ours = middleOf(() => {
    messages = [...messages, message(next++)];
    draw();
  }, 21);
  return { name: `one new message in a chat of ${MESSAGES.toLocaleString('en')}`, ours, yardstick, against: 'drawing the whole chat' };
}

async function chatSearch(): Promise<Comparison> {
  const { renderChatList } = await chatWindow();
  const list = $('#chatContactList');
  state.messageDirectory = Array.from({ length: MEMBERS }, (_, index) => ({
    id: `p${index}`,
    name: `Anna Weber ${index}`,
    address: `member${index}@zunt.example`,
  }));
  state.contacts = Array.from({ length: CONTACTS }, (_, index) => ({
    id: `c${index}`,
    name: `Jonas Keller ${index}`,
    email: `contact${index}@people.example`,
  })) as typeof state.contacts;
  const words = ['w', 'we', 'web', 'k', 'ke', 'kell', 'keller 1', 'keller 12'];
  let typed = 0;
  take({ ...messenger, chatSearch: () => words[typed % words.length]! });
  const ours = middleOf(() => {
    renderChatList();
    void list.scrollHeight;
    typed += 1;
  }, 25);
  const yardstick = middleOf(() => {
    const wanted = words[typed++ % words.length]!;
    const found = [...state.messageDirectory, ...state.contacts].filter(({ name }) => name.toLowerCase().includes(wanted));
    list.replaceChildren(...found.map(({ name }) => h('li', {}, h('button', { class: 'row' }, h('span', { class: 'title' }, name)))));
    void list.scrollHeight;
  }, 5);
  return { name: 'a key in the chat search among 6,000', ours, yardstick, against: 'searching and drawing all anew' };
}

/** From the press until the first people stand there. */
async function newChatSheet(): Promise<Comparison> {
  await chatWindow();
  const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';
  state.messageDirectory = Array.from({ length: CONTACTS }, (_, index) => ({
    id: `n${index}`,
    name: `${letters[index % 26]}nna Weber ${index}`,
    address: `new${index}@zunt.example`,
  }));
  state.contacts = [];
  take({ ...messenger, chatSearch: () => '' });
  if (!document.querySelector('#chatNew')) installNewChat();
  const ours = middleOf(() => {
    newChat(true);
    void $('#chatContacts').scrollHeight;
    newChat(false);
  }, 15);
  const list = h('ol');
  $('#chatContacts').append(list);
  const yardstick = middleOf(() => {
    list.replaceChildren(
      ...state.messageDirectory.map(({ name }) => h('li', {}, h('button', { class: 'row' }, h('span', { class: 'title' }, name)))),
    );
    void list.scrollHeight;
  }, 5);
  list.remove();
  return { name: `New chat with ${CONTACTS.toLocaleString('en')} people`, ours, yardstick, against: 'a plain row for everybody' };
}

/** A key in its search until the next frame is ready, where most people stand under one letter. */
async function newChatKey(): Promise<Comparison> {
  await chatWindow();
  take({ ...messenger, chatSearch: () => '' });
  if (!document.querySelector('#chatNew')) installNewChat();
  const time = async (members: number): Promise<number> => {
    state.messageDirectory = Array.from({ length: members }, (_, index) => ({
      id: `k${index}`,
      name: `Member ${index}`,
      address: `key${index}@zunt.example`,
    }));
    newChat(true);
    const search = document.querySelector<HTMLInputElement>('.chat-new-find')!;
    const times: number[] = [];
    for (const typed of ['m', 'me', 'mem', 'memb', 'mem', 'me', 'm']) {
      await nextFrames(2);
      const began = performance.now();
      search.value = typed;
      search.dispatchEvent(new Event('input'));
      // What comes into sight is drawn before the frame after.
      await nextFrames(2);
      times.push(performance.now() - began);
    }
    newChat(false);
    return middle(times);
  };
  const yardstick = await time(15);
  return { name: 'a key in New chat among 1,500', ours: await time(1500), yardstick, against: 'among 15' };
}

async function nextFrames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame += 1) await new Promise(requestAnimationFrame);
}

/** Scrolling from the first to the last message, a step a frame, with and without falling snow behind them. */
async function snow(): Promise<Comparison> {
  const { renderConversation } = await chatWindow();
  renderConversation(Array.from({ length: MESSAGES }, (_, index) => message(index)));
  const { body } = document;
  body.dataset.wallpaper = 'picture';
  body.style.setProperty('--chat-wall-image', 'linear-gradient(#16284f, #f0c3b4)');
  const list = $('#teamMessageList');
  const frames = async (): Promise<number> => {
    const took: number[] = [];
    let last = await new Promise(requestAnimationFrame);
    for (let step = 0; step <= 150; step += 1) {
      list.scrollTop = (step / 150) * list.scrollHeight;
      const now = await new Promise(requestAnimationFrame);
      took.push(now - last);
      last = now;
    }
    return middle(took);
  };
  const moveScene = wallpaperMotion();
  await frames();
  const yardstick = await frames();
  moveScene('snow');
  const ours = await frames();
  moveScene();
  return {
    name: `a frame of scrolling ${MESSAGES.toLocaleString('en')} messages over falling snow`,
    ours,
    yardstick,
    against: 'without snow',
  };
}

export const chats = { newMessage, snow, chatSearch, newChatSheet, newChatKey };
