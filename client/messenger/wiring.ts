// What the controls of the messages view do. What a press or a drop brings along is taken at once; the rest may still be loading.
import { bringsWords, carriesFiles, filesDropped } from '#page/files/dropped-files.ts';
import { writesIn } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { whileMeant } from '#page/waiting/on-first-use.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { $ } from './dom.ts';
import { chat, facePanel, incomingCalls, voiceNotes } from './load.ts';
import { chatPlace } from './place.ts';
import type { InvitationChannel } from './rules/invitations.ts';
import { state } from './state.ts';
import { showStickerPanel, stickerSheetIsUp } from './stickers/open-sheet.ts';
import { goOnWriting } from './writing/go-on-writing.ts';

async function take(event: Event, files: readonly File[] | Promise<readonly File[]>): Promise<void> {
  event.preventDefault();
  await (await chat()).stageTeamMessageFiles(files);
}

export const messengerWiring: readonly WiringRow[] = [
  click('#messageRefresh', async () => (await chat()).loadTeamMessages()),
  {
    control: '#messageRecipient',
    event: 'change',
    async action() {
      const { openConversation, loadTeamMessages } = await chat();
      openConversation($('#messageRecipient').value);
      await loadTeamMessages();
    },
  },
  click('#chatConference', () => services.calls?.openConferenceDialog()),
  click('#messageGroupCreate', async () => (await chat()).createMessageGroup()),
  {
    control: '#teamMessageForm',
    event: 'submit',
    async action(event) {
      event.preventDefault();
      await (await chat()).onTeamMessageSubmit();
    },
  },
  // Before the button does its work: a camera takes the keyboard, and gives it back to whoever had it. The sticker sheet closes for whoever
  // writes, and stays for a press on the lock.
  {
    control: '.chat-write, .chat-send-ways, .chat-actions, #chatFullscreen',
    event: 'mousedown',
    action: (event) => (event.target as Element).closest('button') && (stickerSheetIsUp() || goOnWriting()) && event.preventDefault(),
  },
  // In the list of chats, where the next blank would open another one, the keyboard stays in its field.
  {
    control: '#chatContactList',
    event: 'mousedown',
    action(event) {
      const { button, target } = event as MouseEvent;
      if ((button === 2 || (target as Element).closest('.chat-row-pin')) && fieldInUse()) event.preventDefault();
    },
  },
  {
    control: '#teamMessageFiles',
    event: 'change',
    async action() {
      const field = $('#teamMessageFiles');
      const files = [...(field.files ?? [])];
      // The same file can be chosen again.
      field.value = '';
      await (await chat()).stageTeamMessageFiles(files, { replace: true });
    },
  },
  {
    control: '.team-chat',
    event: 'dragover',
    action(event, area) {
      const drag = event as DragEvent;
      if (!carriesFiles(drag)) return;
      drag.preventDefault();
      drag.dataTransfer!.dropEffect = 'copy';
      area.classList.add('is-file-drop');
    },
  },
  {
    control: '.team-chat',
    event: 'dragleave',
    action: (event, area) =>
      void (area.contains((event as DragEvent).relatedTarget as Node | null) || area.classList.remove('is-file-drop')),
  },
  {
    control: '.team-chat',
    event: 'drop',
    action(event, area) {
      const drop = event as DragEvent;
      area.classList.remove('is-file-drop');
      return carriesFiles(drop) ? take(drop, filesDropped(drop.dataTransfer!)) : undefined;
    },
  },
  { control: '#messagesView', event: 'focusin', action: () => writesIn('team-message') },
  {
    control: '#teamMessageBody',
    event: 'paste',
    action(event) {
      const data = (event as ClipboardEvent).clipboardData;
      const files = [...(data?.files ?? [])];
      return files.length > 0 && !bringsWords(data!) ? take(event, files) : undefined;
    },
  },
  click('#teamMessageCaptureButton', async () => (await chat()).photographForTeam()),
  click('#chatStickers', () => showStickerPanel(!stickerSheetIsUp())),
  { control: '#teamMessageBody', event: 'focus', action: () => showStickerPanel(false) },
  // Where the box has kept the keyboard.
  click('#teamMessageBody', () => showStickerPanel(false)),
  click('#chatMe', async () => (await facePanel()).toggleFacePanel()),
  click('#chatFaceClose', async () => (await facePanel()).showFacePanel(false)),
  click('#chatFacePhoto', () => $('#chatFaceFile').click()),
  click('#chatFaceAdjust', async () => {
    if (state.ownFace) await window.zuntPictureTool?.(state.ownFace);
    else $('#chatFaceFile').click();
  }),
  click('#chatFaceRemove', async () => (await facePanel()).saveOwnFace()),
  {
    control: '#chatFaceFile',
    event: 'change',
    async action() {
      const field = $('#chatFaceFile');
      const [file] = field.files ?? [];
      // The same file can be chosen again.
      field.value = '';
      await (await facePanel()).chooseFacePhoto(file);
    },
  },
  {
    control: '#chatFaceSearch',
    event: 'submit',
    async action(event) {
      event.preventDefault();
      const words = $('#chatFaceQuery').value.trim();
      if (!words) return;
      (await facePanel()).showFacePanel(false);
      await services.chatIxo?.search(words);
    },
  },
  click('#chatVoice', async () => {
    const place = chatPlace();
    await (await whileMeant(voiceNotes())).startRecording(place);
  }),
  click('#chatRecordCancel', async () => (await voiceNotes()).stopRecording(false)),
  click('#chatRecordSend', async () => (await voiceNotes()).stopRecording(true)),
  click('#chatCall', async () => (await chat()).startChatCall()),
  click('#chatVoiceCall', async () => (await chat()).startChatCall(true)),
  click('#chatCallJoin', async () => (await chat()).joinChatCall()),
  click('#chatCallEnd', async () => (await chat()).endFromBar()),
  click('#chatInvite', async () => (await chat()).toggleChatInvite()),
  click('#chatInvitePanel', async ({ target }) => {
    const channel = (target as Element).closest<HTMLElement>('[data-invite-channel]')?.dataset.inviteChannel;
    if (channel) await (await chat()).sendChatInvitation(channel as InvitationChannel);
  }),
  click('#incomingCallAccept', async () => (await incomingCalls()).answerIncomingCall('accept')),
  click('#incomingCallDecline', async () => (await incomingCalls()).answerIncomingCall('decline')),
  click('#chatSendWays', async ({ target }) => {
    const way = (target as Element).closest<HTMLElement>('[data-send-way]')?.dataset.sendWay;
    if (way) await (await chat()).sendToGuest(way);
  }),
];
