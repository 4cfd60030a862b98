// The people whom a page listed for the assistant, as "…: Ann Lee (Lee & Co) <ann@x.example> [contactId: 5], Jo Li [contactId: 6]".

export interface ListedContact {
  id: string;
  name: string;
}

export function listedContacts(words: string): ListedContact[] {
  const [first = '', ...others] = words.split(' [contactId: ');
  let before = first;
  return others.flatMap((part) => {
    const end = part.indexOf(']');
    const name = before.slice(before.search(/: |, /) + 2);
    before = part.slice(end + 1);
    return end > 0 && name ? [{ id: part.slice(0, end), name }] : [];
  });
}
