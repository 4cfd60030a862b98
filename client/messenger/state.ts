import { roomState } from '#page/state.ts';

export const state = roomState<'messenger'>({
  messageDirectory: [],
  formerMembers: [],
  messageGroups: [],
  memberAvatars: [],
  ownFace: '',
  messageTarget: '',
  messageLatest: {},
  chatTicked: new Set(),
  messageAttachments: [],
  meetingInvitations: new Map(),
  ownStickers: [],
  make3d: false,
  makeAi: false,
  stickerResults: [],
  stickerKind: 'sticker',
  stickerEditing: false,
  stickerChosen: new Set(),
  stickerFinding: false,
  gifQuery: '',
});
