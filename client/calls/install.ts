import { addToPage } from '#page/add-to-page.ts';
import { onFirstUse } from '#page/on-first-use.ts';
import { closeOwnWindowWhenDone } from '#page/own-windows/leave.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { $ } from './dom.ts';
import './load-tones.ts';
import { openConferenceDialog } from './open-conference.ts';
import { state } from './state.ts';

const camera = onFirstUse(() => import('./camera/camera.ts'));
services.calls = { openCamera: async (options) => (await camera()).openCamera(options) };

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
    {
      to: 'conference',
      asked: (query) => query.get('embed') === 'conference',
      open: () => services.calls?.leaveConference && openConferenceDialog(),
    },
  ],
  controls: [
    {
      control: '#conferenceDialog',
      event: 'wired',
      action: () => APP_EMBED === 'conference' && closeOwnWindowWhenDone($('#conferenceDialog')),
    },
  ],
});

addEventListener('beforeunload', () => {
  if (state.conference.participantId) void services.calls?.leaveConference?.();
});
