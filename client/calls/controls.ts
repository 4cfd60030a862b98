// What the controls of the conference dialog do.
import type { InvitationChannel } from '#messenger/rules/invitations.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { closeOwnWindowWhenDone } from '#page/own-windows/leave.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { $ } from './dom.ts';
import { state } from './state.ts';

type Conference = typeof import('./conference/conference.ts');

let loaded: Conference | undefined;
export const conference = onFirstUse(async () => {
  loaded = await import('./conference/conference.ts');
  return loaded;
});

const ROOM_KEY = 'zunt-conference-room';
const whose = (): string => `${state.identity?.id} `;

/** For the page that follows in this tab: whoever loads it again in a conference finds the room's name. */
export const rememberRoom = (): void => {
  const { room } = state.conference;
  rememberForTab(ROOM_KEY, room ? whose() + room : undefined);
};

function fillRoom(): void {
  const kept = recallForTab(ROOM_KEY);
  const field = $('#conferenceRoom');
  if (!field.value && kept?.startsWith(whose())) field.value = kept.slice(whose().length);
}

/** Opens the conference in a window of its own, else in the page. */
export async function openConferenceDialog(): Promise<void> {
  if (openOwnWindow('conference')) return;
  fillRoom();
  (await conference()).showConferenceDialog();
}

/** At once, for a page that closes. */
export const leaveConference = (): void => loaded?.leaveConference();

const does = (control: WiringRow['control'], work: (calls: Conference) => unknown): WiringRow =>
  click(control, async () => work(await conference()));

/** A conference goes on in the page whose window of it was closed. Its person sees that, and the way back. */
function showReturn(): void {
  $('#conferenceReturn').hidden = $('#conferenceDialog').open || !state.conference.participantId;
}

export const conferenceControls: readonly WiringRow[] = [
  {
    control: '#conferenceDialog',
    event: 'wired',
    action: () => APP_EMBED === 'conference' && closeOwnWindowWhenDone($('#conferenceDialog')),
  },
  click('#conferenceDialogClose', async () => {
    if (APP_EMBED === 'conference') {
      // With its window the conference ends.
      if (state.conference.participantId && !confirm('Leave this conference?')) return;
      // What was recorded of it is still to be saved.
      await loaded?.saveRecording();
    }
    $('#conferenceDialog').close();
  }),
  {
    control: '#conferenceDialog',
    event: 'close',
    action() {
      // Nobody comes in behind a window that they closed while it prepared their camera.
      if (!state.conference.participantId) leaveConference();
      showReturn();
    },
  },
  does('#conferenceReturn', ({ showConferenceDialog }) => showConferenceDialog()),
  does('#conferenceJoin', ({ joinConference }) => joinConference()),
  {
    control: '#conferenceRoom',
    event: 'keydown',
    action: (event) => (event as KeyboardEvent).key === 'Enter' && $('#conferenceJoin').click(),
  },
  does('#conferenceLeave', ({ leaveConference }) => leaveConference()),
  does('#conferenceCamera', ({ toggleConferenceMedia }) => toggleConferenceMedia('video')),
  does('#conferenceMicrophone', ({ toggleConferenceMedia }) => toggleConferenceMedia('audio')),
  does('#conferenceShare', ({ shareConferenceScreen }) => shareConferenceScreen()),
  does('#conferenceRecord', ({ toggleConferenceRecording }) => toggleConferenceRecording()),
  does('#conferenceFraming', ({ toggleConferenceFraming }) => toggleConferenceFraming()),
  does('#conferenceTracking', ({ togglePersonTracking }) => togglePersonTracking()),
  does('#conferenceBgToggle', ({ toggleConferenceBackgroundGallery }) => toggleConferenceBackgroundGallery()),
  {
    control: '.conference-bg-slot-select',
    event: 'click',
    async action(_, select) {
      const { selectConferenceBackgroundSlot, togglePersonTracking } = await conference();
      selectConferenceBackgroundSlot(select.parentElement!, togglePersonTracking);
    },
  },
  click('.conference-bg-slot-replace', (_, replace) => replace.parentElement!.querySelector('input')!.click()),
  {
    control: '.conference-bg-slot > input',
    event: 'change',
    async action(_, field) {
      const input = field as HTMLInputElement;
      const [file] = input.files ?? [];
      input.value = '';
      const { replaceConferenceBackgroundSlot, togglePersonTracking } = await conference();
      await replaceConferenceBackgroundSlot(file, input.parentElement!, togglePersonTracking);
    },
  },
  {
    control: '#conferenceChatForm',
    event: 'submit',
    async action(event) {
      event.preventDefault();
      await (await conference()).sendConferenceChat();
    },
  },
  click('[data-conference-invite]', async (_, button) => {
    (await conference()).sendConferenceInvitation(button.dataset.conferenceInvite as InvitationChannel);
  }),
  does('#inviteDirectSend', ({ sendConferenceLiveInvite }) => sendConferenceLiveInvite()),
  {
    control: '#inviteDirectEmail',
    event: 'keydown',
    async action(event) {
      if ((event as KeyboardEvent).key !== 'Enter') return;
      event.preventDefault();
      $('#inviteDirectSend').click();
    },
  },
];
