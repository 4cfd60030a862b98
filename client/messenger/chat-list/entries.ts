import { chatEntriesOf, type People } from '../rules/entries.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';

/** The office desk knows no address book, and calls are answered there too. */
const NOBODY: People = { members: [], former: [], groups: [], contacts: [], faces: {}, language: navigator.language || 'en' };
let from: People | undefined;
let entries: readonly ChatEntry[] = [];

/** Everybody who can be written to. The list stays the same one until the directory, the groups, the contacts or the faces change. */
export function chatEntries(): readonly ChatEntry[] {
  const {
    messageDirectory: members,
    formerMembers: former,
    messageGroups: groups,
    contacts = NOBODY.contacts,
    contactFaces: faces = NOBODY.faces,
  } = state;
  if (from?.members !== members || from.former !== former || from.groups !== groups || from.contacts !== contacts || from.faces !== faces) {
    from = { ...NOBODY, members, former, groups, contacts, faces };
    entries = chatEntriesOf(from);
  }
  return entries;
}
