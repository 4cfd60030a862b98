import { roomState } from '#page/state.ts';

export const state = roomState<'contacts'>({ contacts: [], contactFaces: {}, facesByAddress: {} });
