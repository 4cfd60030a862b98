// The order in which the call page comes to life.
import { copyField } from '#page/forms/copy-field.ts';
import { whenSignedOut } from '#windows/channel.ts';
import { askAround } from '#windows/closing/unfinished.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { forgetArrival } from './arrival.ts';
import { call, inputs, earlierStay as stay } from './call.ts';
import { endCalling, forgetTime, showCalling } from './calling.ts';
import { tellChat } from './channel.ts';
import { installChat } from './chat-lines.ts';
import { bindWantedDevices, flipCamera, toggleDevice, wantDevices } from './devices.ts';
import { $ } from './dom.ts';
import { installFloating } from './floating.ts';
import { installFullScreen } from './full-screen.ts';
import { join, prepareJoin, startAnswered } from './join.ts';
import { endOwnCall, hangUp, leave, leaveWithPage } from './leave.ts';
import { notice, showNoticeOfLast } from './notice.ts';
import { installPanels } from './panels.ts';
import { toggleRecording } from './recording.ts';
import { ringOff, startRingback } from './ringback.ts';
import { installRinging } from './ringing.ts';
import { comesBack, share } from './share.ts';
import { installSignUp } from './sign-up.ts';
import { keepArranged, toggleFraming } from './tiles.ts';
import { installWall } from './wall.ts';

export function startCallPage(): void {
  // Whom they talked with may have gone meanwhile: nobody rings any more.
  if (stay?.hasMet) {
    call.hasMet = true;
    ringOff();
    endCalling();
  } else {
    forgetTime();
    showCalling();
  }
  bindWantedDevices();
  addEventListener('pagehide', () => comesBack() || leaveWithPage());
  // The desk says so before it takes the window away: nobody loads it again.
  addEventListener('message', ({ origin, source, data }: MessageEvent<{ source?: string; type?: string } | null>) => {
    if (origin === location.origin && source === parent && data?.source === 'zunt-room' && data.type === 'close') void hangUp();
  });
  addEventListener('pageshow', ({ persisted }) => persisted && forgetArrival());
  askAround(() => !!call.mesh);
  // Whoever comes to this device next is neither seen nor heard. A guest's call is nobody's who signs out.
  whenSignedOut(() => document.documentElement.dataset.pageOwner && leave());
  bindControls();
  showNoticeOfLast();
  prepareJoin();
  installChat({ goesOn: !!stay });
  installPanels();
  keepArranged();
  installSignUp();
  if (!stay) installRinging();
  if (inputs.isFromChat) startRingback(endOwnCall);
  if (stay) tellChat('back');
  installFullScreen();
  if (inputs.isWall) installWall({ join, leave });
  if (inputs.name && !$('#guestName').value) $('#guestName').value = inputs.name;
  if (!stay && !$('#guestName').value && mayTakeKeyboard() && matchMedia('(pointer: fine)').matches) $('#guestName').focus();
  if (!stay) void startAnswered();
  else {
    wantDevices(stay);
    $('#guestName').value = stay.name;
    void join();
  }
}

function bindControls(): void {
  const on = (button: HTMLElement, press: () => unknown): void => button.addEventListener('click', () => void press());
  const endsWindow = inputs.isOwnWindow || inputs.isPrivateChat;
  on($('#join'), join);
  $('#guestName').addEventListener('keydown', ({ key }) => key === 'Enter' && !$('#join').disabled && void join());
  on($('#leave'), () => (inputs.isOwnWindow ? endOwnCall() : leave()));
  on($('#ownClose'), endOwnCall);
  $('#ownClose').hidden = !endsWindow;
  on($('#copyLink'), async () => {
    const isCopied = await copyField($('#chatLink'));
    if (isCopied) notice('Link copied');
  });
  on($('#microphone'), () => toggleDevice('audio'));
  on($('#camera'), () => toggleDevice('video'));
  on($('#flip'), flipCamera);
  for (const button of [$('#share'), $('#shareMore')]) {
    button.disabled = !navigator.mediaDevices?.getDisplayMedia;
    on(button, share);
  }
  on($('#record'), toggleRecording);
  on($('#framing'), toggleFraming);
  installFloating();
}
