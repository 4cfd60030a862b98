import { roomState } from '#page/state.ts';

export const state = roomState<'mail'>({ folder: 'inbox', messages: [], selectedIds: new Set(), threadRequest: 0, businessCards: [] });
