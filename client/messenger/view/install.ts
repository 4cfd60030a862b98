// The messenger's drawing half.
import { h } from '#ui/h.ts';
import type { InstallMessagesWindow, UploadItem } from '../services.ts';

export const installMessagesWindow: InstallMessagesWindow = ({
  $,
  state,
  chatEntries,
  chatEntryMatches,
  chatSearch,
  selectChat,
  chooseMessage,
}) => {
  const list = $('#teamMessageList');
  return {
    renderConversation(latest) {
      list.replaceChildren(
        ...latest.map((message) => {
          const isOwn = message.senderProfileId === state.profile;
          const files = message.attachments?.map(({ name }) => h('b', {}, name));
          return h(
            'article',
            { class: isOwn ? 'own' : '', dataset: { messageId: message.id }, onclick: () => chooseMessage(message) },
            h('p', {}, message.body),
            files,
          );
        }),
      );
      list.scrollTop = list.scrollHeight;
    },
    showStatus(page) {
      $('#chatHeadStatus').textContent = page?.typing?.length ? 'typing…' : page?.presence?.online ? 'online' : '';
    },
    renderChatList() {
      const needle = chatSearch().trim().toLowerCase();
      const shown = chatEntries().filter((entry) => (needle ? chatEntryMatches(entry, needle) : state.messageLatest[entry.key]));
      $('#chatContactList').replaceChildren(
        ...shown.map((entry) =>
          h(
            'button',
            {
              class: 'chat-contact',
              dataset: { chatKey: entry.key },
              type: 'button',
              'aria-current': state.chatEntry?.key === entry.key,
              onclick: () => void selectChat(entry),
            },
            entry.nickname || entry.name,
          ),
        ),
      );
    },
    showActions() {},
    showDraft() {},
    composerState() {},
    replaceMessage() {},
    upload: (items, where) => Promise.all(items.map((item) => uploadOne(item, where!))),
  };
};

async function uploadOne({ name, file, contentBase64 = '', type = '' }: UploadItem, where: { profile: string; target: string }) {
  const body = file ?? Uint8Array.from(atob(contentBase64), (sign) => sign.charCodeAt(0));
  const answer = await fetch(`/api/messages/media?${new URLSearchParams({ ...where, name })}`, {
    method: 'POST',
    headers: { 'Content-Type': type },
    body,
  });
  const { media, error } = (await answer.json()) as { media: string; error?: string };
  if (!answer.ok) throw Object.assign(new Error(error ?? 'The file could not be sent'), { status: answer.status });
  return { media, name };
}
