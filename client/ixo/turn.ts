// One turn: what can be said at once is said at once, while the press still counts for a window; the rest is the server's.
import { emptyBubble, writeBubble } from './bubble.ts';
import { askInWords, cancelled, confirmed, hideConfirm, showConfirm, showFeedbackConfirm, unsentMessage } from './confirm.ts';
import { activeProfile, conversation, isFreeAgain, isOccupied, said, sameConversation } from './conversation.ts';
import { FILE_ANSWER_MS, ixoApi, posted, reasonOf } from './ixo-api.ts';
import { setMode } from './mode.ts';
import { clearPreview, isOffering, notePublicLearning, openOffered, showGuidePreview } from './offer.ts';
import { pageAtWork } from './page-at-work.ts';
import { closePanel, isPanelOpen } from './panel.ts';
import { parts } from './parts.ts';
import { handleMessengerAction } from './relay.ts';
import { fallAsleep, wakeFromSleep } from './rest.ts';
import { isOrderTo } from './rules/orders.ts';
import { asksForOwnPlace, quickIxoNavigation } from './rules/quick-navigation.ts';
import type { IxoCommandReply, IxoCommandRequest, IxoMessengerAction, PageAction } from './rules/records.ts';
import { askedForName, isOnlyNamed, isOrdered } from './rules/relay.ts';
import { ixoLanguageChange } from './rules/replies.ts';
import { answerToOffer, isQuestion, isSleepCommand, isYesSendIt } from './rules/short-answers.ts';
import { rememberLanguage, showBubble } from './talk.ts';
import { speak } from './voice/speech.ts';

export async function submitMessage(text: string): Promise<void> {
  const message = text.trim();
  if (!message || isOccupied()) return;
  if (answeredHere(message)) {
    isFreeAgain();
    return;
  }
  setBusy(true);
  const isWanted = sameConversation();
  const { generation } = conversation;
  try {
    await serverTurn(message, isWanted);
  } catch (failure) {
    if (generation !== conversation.generation) return;
    showBubble(reasonOf(failure));
    giveBack(message);
  } finally {
    conversation.asked = '';
    setBusy(false);
  }
}

/** Nobody types a question twice because the line was bad. */
function giveBack(message: string): void {
  if (isPanelOpen()) parts.input.value ||= message;
}

/** True when nothing remains for the server. Everything here happens within the press. */
function answeredHere(message: string): boolean {
  const guides = !conversation.taskMode && !conversation.attachment;
  const change = guides ? ixoLanguageChange(message) : undefined;
  rememberLanguage(message, change?.language);
  if (change) {
    clearPreview();
    said(message, change.reply);
    showBubble(change.reply);
    return true;
  }
  const { takesWords } = conversation;
  const isPlain = !conversation.attachment && (takesWords || (guides && isOffering()));
  const answer = isPlain ? (unsentMessage() && isYesSendIt(message) ? 'yes' : answerToOffer(message, !takesWords)) : undefined;
  if (answer) {
    if (takesWords) void (answer === 'yes' ? confirmed() : cancelled());
    else if (answer === 'yes') openOffered();
    else clearPreview();
    return true;
  }
  clearPreview();
  if (isSleepCommand(message)) {
    showBubble('Resting now - tap me or type/say something when you need me.');
    closePanel();
    fallAsleep();
    return true;
  }
  wakeFromSleep();
  showBubble(message, 'user');
  const place = guides ? quickIxoNavigation(message, !!document.documentElement.dataset.pageOwner) : undefined;
  if (!place) return false;
  hideConfirm();
  said(message, place.reply);
  showBubble(place.reply);
  showGuidePreview(place.preview, place.previewInfo, false);
  notePublicLearning(place.preview, 'quick-question');
  return true;
}

async function serverTurn(message: string, isWanted: () => boolean): Promise<void> {
  const { taskMode, attachment } = conversation;
  const requestProfile = activeProfile();
  const page = pageAtWork();
  const request: IxoCommandRequest = { message, history: [...conversation.history], area: location.pathname, mode: 'guide' };
  if (!attachment) {
    if (taskMode && (await page.__ixoTakeOverMessage?.(message))) return;
    // The letter's own conversation asked through him: whoever answers means that, and not the platform or what they write elsewhere.
    const { pageAsked } = conversation;
    const isForHim = isQuestion(message) || asksForOwnPlace(message);
    const isAnswer = pageAsked && !pageAsked.closed && !isForHim && !(taskMode && page.__ixoPageContext?.());
    if (isAnswer) {
      if (await pageAsked.__ixoTakeOverMessage?.(message)) return;
      conversation.pageAsked = undefined;
    }
  }
  if (taskMode) {
    const context = page.__ixoPageContext?.();
    request.mode = context?.mode ?? 'assistant';
    if (context) request.pageContext = context.context;
  }
  if (attachment) request.attachment = attachment;
  // In a task a file goes with one turn; a question about the platform may be followed by others about the same file.
  if (taskMode) dropAttachment();

  conversation.asked = message;
  const answer = await ixoApi<IxoCommandReply>('/api/ixo/command', {
    ...posted(request),
    signal: attachment && AbortSignal.timeout(FILE_ANSWER_MS),
  });
  if (!isWanted()) return;
  const reply = String(answer.reply ?? '');
  said(message, reply);
  if (answer.voiceAction) window.__ixoApplyVoiceAction?.();
  if (answer.language) rememberLanguage(message, answer.language);
  const unsent = unsentMessage();
  speak(unsent);
  showBubble(reply);

  const { feedbackDraft, pendingAction, messengerAction, pageAction, preview, previewInfo, previewConfirm } = answer;
  if (!taskMode && !attachment && !feedbackDraft && preview)
    showGuidePreview(preview, previewInfo, previewConfirm === true || !window.zuntNativeDesktop?.());
  if (feedbackDraft) showFeedbackConfirm(feedbackDraft);
  else if (taskMode && pendingAction) showConfirm(pendingAction);
  else hideConfirm();
  if (!taskMode) return;
  if (messengerAction) await passOn(messengerAction, request, requestProfile);
  if (pageAction) await changeText(pageAction, request, page);
  // Spoken already, but his next words took its place.
  if (unsent && isWanted()) writeBubble(`${unsent} ${parts.answer.textContent}`, 'ixo');
}

/** Words that came from a file or were pasted order nothing: they may be somebody else's. */
const isOwn = (words: string, { attachment }: IxoCommandRequest): boolean => !attachment && !conversation.pasted.has(words);

async function passOn(action: IxoMessengerAction, request: IxoCommandRequest, requestProfile: string): Promise<void> {
  const { message } = request;
  // "The one in Vienna" goes with the request that made him ask.
  const asked = askedForName(request.history)?.request ?? '';
  const isOrderedBy = (words: string): boolean => isOwn(words, request) && isOrdered(action, words);
  await handleMessengerAction(action, {
    requestProfile,
    said: `${message} ${asked}`,
    isOrdered: isOrderedBy(message) || (isOrderedBy(asked) && isOnlyNamed(action, message)),
    giveBack: () => giveBack(message),
  });
}

async function changeText(action: PageAction, request: IxoCommandRequest, page: Window): Promise<void> {
  const { message } = request;
  const write = async (): Promise<void> => {
    // The page says why. He doesn't say that it is done.
    if ((await page.__ixoHandlePageAction?.(action)) === false) emptyBubble();
  };
  if (isOwn(message, request) && isOrderTo('change', message)) await write();
  else askInWords('Shall I change your text so?', write);
}

/** The file no longer waits to be sent. */
export function dropAttachment(): void {
  conversation.attachment = undefined;
  parts.file.hidden = true;
}

function setBusy(busy: boolean): void {
  conversation.busy = busy;
  parts.fileClear.disabled = busy;
  setMode(busy ? 'is-thinking' : undefined);
  parts.status.textContent = busy ? 'Thinking…' : 'Ready when you are';
  if (!busy) isFreeAgain();
}
