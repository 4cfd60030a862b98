/** What the server knew for this request: the page's one JSON block. */
export function pageData<Data>(): Data {
  const block = document.getElementById('pageData');
  if (!block) throw new Error('This page carries no data.');
  return JSON.parse(block.textContent ?? '') as Data;
}
