import { roomState } from '#page/state.ts';

export const state = roomState<'messenger'>({
  messageDirectory: [],
  messageGroups: [],
  memberAvatars: [],
  ownFace: '',
  messageTarget: '',
  messageLatest: {},
  messageAttachments: [],
  meetingInvitations: new Map(),
});
