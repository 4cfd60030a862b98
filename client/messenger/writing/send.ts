// The ways to send from the writing form: what stands in it, files, what the camera took, and what somebody said. Where it goes is settled
// at the press; the chat, the mailbox and the box may change meanwhile.
import { openCameraFor } from '#page/device/camera.ts';
import { announce } from '#page/drawing/announce.ts';
import { toast } from '#page/drawing/toast.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { newId } from '#page/rules/new-id.ts';
import { services } from '#page/services.ts';
import { $ } from '../dom.ts';
import { type ChatPlace, chatPlace } from '../place.ts';
import type { ChatDraft } from '../rules/records.ts';
import { contentOf, MOST_WORDS } from '../rules/written.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';
import { firstGuestWay, sendToGuest } from './guest.ts';
import { send } from './leaving.ts';
import { isPosDemo, offerPosDemo } from './pos-demo.ts';
import { addFiles, newFileId, waitingFiles } from './staged-files.ts';
import { stageFiles } from './staging.ts';
import { boxAsNow, endReply, takeWords } from './writing-box.ts';

/** Sends what stands in the writing form; shows its own failure. */
export async function onTeamMessageSubmit(): Promise<void> {
  void services.mail?.connectMessageAlerts({ ask: true }).catch(() => {});
  const place = chatPlace();
  const isGuest = state.chatEntry?.kind === 'contact';
  const isEdit = !!state.messageDraft?.editing;
  const purpose = isPosDemo(place.target) ? 'pos-demo-invitation' : undefined;
  if (purpose) {
    const isInItsPlace = state.messageSealed && place.target && state.posDemoInvitationTarget === place.target;
    if (!isInItsPlace || isGuest || isEdit) {
      toast('Keep this POS invitation encrypted in its selected ZUNT conversation.', 'error');
      return;
    }
  }
  if (isGuest) {
    const way = firstGuestWay();
    if (way) await sendToGuest(way);
    return;
  }
  const files = isEdit ? [] : waitingFiles(place.key);
  if (!$('#teamMessageBody').value.trim() && files.length === 0) return;
  if (!place.target) {
    toast('Choose a conversation first', 'error');
    return;
  }
  const { length } = $('#teamMessageBody').value.trim();
  if (length > MOST_WORDS) {
    toast(
      `This message has ${length.toLocaleString('en-US')} characters. There is room for ${MOST_WORDS.toLocaleString('en-US')}.`,
      'error',
    );
    return;
  }
  const words = takeWords();
  if (purpose) offerPosDemo(undefined);
  const draft = purpose ? undefined : words.draft;
  const id = words.tried?.content === contentOf({ ...words, draft }, files) ? words.tried.id : newId();
  await send({ ...words, draft, id, place, files, sealed: !!purpose || !!state.messageSealed, purpose });
}

/** Takes files for the next message. In the chat window they leave at once, with what stands in the writing box. */
export async function stageTeamMessageFiles(chosen: readonly File[] | Promise<readonly File[]>, { replace = false } = {}): Promise<void> {
  const from = pressedIn();
  await takeFiles(await chosen, from, replace);
}

/** What was taken belongs to the chat in which the camera was opened. */
export async function photographForTeam(): Promise<void> {
  const from = pressedIn();
  const { nickname, name } = state.chatEntry ?? {};
  await openCameraFor((file) => void takeFiles([file], from), { recipient: nickname || name });
}

const pressedIn = () => ({
  place: chatPlace(),
  isGuest: state.chatEntry?.kind === 'contact',
  isBoxAsThen: boxAsNow(),
});

async function takeFiles(
  chosen: readonly File[],
  { place, isGuest, isBoxAsThen }: ReturnType<typeof pressedIn>,
  replace = false,
): Promise<void> {
  if (isGuest) return;
  const files = await stageFiles(chosen, place, { replace });
  if (files.length > 0) announce(`Attached: ${files.map(({ name }) => name).join(', ')}`);
  if (!CHAT_WINDOW || files.length === 0) return;
  // Others may look at what is sent before it goes, and do so at the form. An edit, and what somebody is writing, stays there while the
  // files go by themselves.
  if (place.isOpen() && isBoxAsThen() && !state.messageDraft?.editing) $('#teamMessageForm').requestSubmit();
  else await send({ id: newId(), place, files, sealed: place.sealed || !!state.messageSealed, text: '' });
}

/** Sends what somebody said to the chat in which they began. */
export async function sendVoiceNote(
  file: File,
  duration: number,
  { place, reply, sealed }: { place: ChatPlace; reply?: ChatDraft; sealed: boolean },
): Promise<void> {
  const { name, size, type } = file;
  const staged: StagedFile = { id: newFileId(), chat: place.key, name, size, type, file, duration, isSealed: sealed };
  addFiles([staged]);
  if (reply?.replyTo) endReply(place.key, reply.replyTo);
  await send({ id: newId(), place, files: [staged], sealed, text: '', draft: reply });
}
