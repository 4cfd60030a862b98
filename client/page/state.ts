// The one record that the subsystems of the main page share. Each field belongs to the room that changes it: its `services.ts` declares
// the field in `RoomStates`, its `state.ts` gives the first value and lets the room write it. Everybody else reads.

/** By room, what it writes. */
export interface RoomStates {}

type Together<Each> = (Each extends unknown ? (each: Each) => void : never) extends (all: infer All) => void ? All : never;
type Shown<Value> =
  Value extends ReadonlyMap<infer Key, infer Item>
    ? ReadonlyMap<Key, Item>
    : Value extends ReadonlySet<infer Item>
      ? ReadonlySet<Item>
      : Value extends readonly (infer Item)[]
        ? readonly Item[]
        : Value extends object
          ? Readonly<Value>
          : Value;
type Read<Fields> = { readonly [Name in keyof Fields]: Shown<Fields[Name]> };

export type AllFields = Together<RoomStates[keyof RoomStates]>;
export type State = Read<AllFields>;

const shared: object = {};
export const state = shared as State;

/** The shared record with a room's own fields open to it: `export const state = roomState<'mail'>({ folder: 'inbox', … });` */
export function roomState<Room extends keyof RoomStates>(first: RoomStates[Room]): Omit<State, keyof RoomStates[Room]> & RoomStates[Room] {
  return Object.assign(shared, first) as Omit<State, keyof RoomStates[Room]> & RoomStates[Room];
}
