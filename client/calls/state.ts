import { stunServers } from '#page/page-settings.ts';
import { roomState } from '#page/state.ts';

export const state = roomState<'calls'>({
  conference: {
    room: '',
    participantId: '',
    tracking: false,
    iceServers: [{ urls: stunServers }],
  },
});
