/** What the server knew for this request: the page's one JSON block, or nothing on a page without one. */
export function pageData<Data>(): Partial<Data> {
  return JSON.parse(document.getElementById('pageData')?.textContent || '{}') as Partial<Data>;
}
