/** Makes sure that a sheet of the site is in the page, then goes on; without the sheet too, when it cannot be had. */
export function phoneLook(href: string, then: () => void): void {
  const present = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')].find(
    (link) => link.getAttribute('href') === href,
  );
  if (present?.sheet) {
    then();
    return;
  }
  const link = present ?? document.createElement('link');
  link.addEventListener('load', then, { once: true });
  link.addEventListener(
    'error',
    () => {
      link.remove();
      then();
    },
    { once: true },
  );
  if (!present) document.head.append(Object.assign(link, { rel: 'stylesheet', href }));
}
