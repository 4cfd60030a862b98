import { addToPage } from '#page/add-to-page.ts';
import { closeOwnWindow } from '#page/own-windows/leave.ts';
import { services } from '#page/services.ts';
import { onFirstUse, whileMeant } from '#page/waiting/on-first-use.ts';
import { whenSignedOut } from '#windows/channel.ts';
import { askAround } from '#windows/closing/unfinished.ts';
import { conference, conferenceControls, leaveConference, openConferenceDialog, rememberRoom } from './controls.ts';
import { $ } from './dom.ts';
import { state } from './state.ts';
import './load-tones.ts';

const camera = onFirstUse(() => import('./camera/camera.ts'));
services.calls = {
  openCamera: async (options) => (await whileMeant(camera())).openCamera(options),
  openConferenceDialog,
  leaveConference,
  fillConferenceInvitees: async () => (await conference()).fillConferenceInvitees(),
};

addToPage({
  launch: [
    {
      to: 'conference room',
      when: 'any page',
      asked: (query) => query.get('view') === 'messages' && query.has('room'),
      open(query) {
        $('#conferenceRoom').value = query.get('room')!.slice(0, 32).toUpperCase();
      },
    },
    { to: 'conference', asked: (query) => query.get('embed') === 'conference', open: openConferenceDialog },
  ],
  endWindow: {
    async conference() {
      await (await conference()).saveRecording();
      closeOwnWindow();
    },
  },
  controls: conferenceControls,
});

// Whoever closes the page is gone for the others at once, and no light stays on.
addEventListener('pagehide', () => {
  rememberRoom();
  leaveConference();
});
whenSignedOut(leaveConference);
askAround(() => !!state.conference.participantId);
