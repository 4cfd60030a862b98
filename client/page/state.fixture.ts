// For tests: the shared record with its first values, and every field open.
import './room-states.ts';
import { type AllFields, state as shared } from './state.ts';

export const state = shared as AllFields;
