import { stunServers } from '#page/page-settings.ts';
import { roomState } from '#page/state.ts';

export const state = roomState<'calls'>({
  conference: {
    room: '',
    participantId: '',
    peers: new Map(),
    tracking: false,
    backgroundSlots: new Map(),
    recordingParts: [],
    iceServers: [{ urls: stunServers }],
  },
});
