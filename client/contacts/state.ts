import { roomState } from '#page/state.ts';

export const state = roomState<'contacts'>({ contacts: [], contactsRead: undefined, contactFaces: {}, facesByAddress: {} });
