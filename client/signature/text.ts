// What somebody wrote into the preview, as plain text.

/** One line for each row that is seen. The rows are read from the markup, so that an element which is not on the screen has them too. */
export function blockText(element: Element): string {
  const broken = element.innerHTML.replace(/<br\s*\/?>|<\/?(?:div|p|li)\b[^>]*>/gi, '\n');
  const { body } = new DOMParser().parseFromString(`<pre>\n${broken}</pre>`, 'text/html');
  return tidy(body.textContent)
    .replace(/[ \t]*\n[ \t]*/g, '\n')
    .replace(/\n+/g, '\n')
    .trim();
}

const tidy = (text: string | null): string => (text ?? '').replaceAll('\u00a0', ' ');

export const plainText = (element: Element): string =>
  tidy(element.textContent)
    .replace(/\n{3,}/g, '\n\n')
    .trim();
