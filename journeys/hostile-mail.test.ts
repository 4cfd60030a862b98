import type { Page, Request } from 'playwright';
import { beforeAll, expect, test } from 'vitest';
import { withOutsideIds } from '#mail/rules/outside-ids.ts';
import {
  FORWARDED_IMAGE_SRC_PATTERN,
  FORWARDED_MAX_BODY_CHARACTERS,
  FORWARDED_MAX_HTML_CHARACTERS,
  sanitizeRichText,
} from '#mail/rules/sanitise.ts';
import { HOSTILE_MAILS, OUTSIDE } from './hostile-mails.ts';
import { startPlatform } from './platform.ts';

/** The page's address, which is nobody else's business. */
const HERE = '/?here=1';

const DOT = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

const platform = await startPlatform();
let page: Page;
let loaded: string[] = [];

const summary = (id: number) => ({
  id: `hostile-${id}`,
  subject: HOSTILE_MAILS[id]![0],
  preview: '',
  from: { address: 'somebody@outside.example' },
  to: [],
  cc: [],
  bcc: [],
  receivedAt: '2026-05-04T10:00:00Z',
  sentAt: '',
  isRead: true,
  hasAttachments: false,
  importance: 'normal',
});

/** What a person writes may bring a film along, in a mail that is read none comes by itself. A late request says by its name whose it is. */
const [FILM, COMPOSED_FILM] = [`${OUTSIDE}/film`, `${OUTSIDE}/composed-film`];
const isNotComposed = (request: string): boolean => request !== `media ${COMPOSED_FILM}`;

const isPicture = (request: Request): boolean => ['image', 'font'].includes(request.resourceType());

// The page's own policy is taken away: what holds here is the mail's frame alone, and the sanitiser alone.
beforeAll(async () => {
  page = await platform.visit('member@zunt.example');
  await page.route('**/*', async (route) => {
    const request = route.request();
    const { origin, pathname, searchParams } = new URL(request.url());
    const id = /^\/api\/mail\/hostile-(\d+)$/.exec(pathname)?.[1];
    if (origin !== platform.address) {
      if (!isPicture(request)) loaded.push(`${request.resourceType()} ${request.url()}`);
      const { referer = '' } = await request.allHeaders();
      if (referer.includes(HERE)) loaded.push(`a picture that knows ${referer}`);
      return route.fulfill({ contentType: pathname.endsWith('.js') ? 'text/javascript' : 'text/html', body: '<script>top.ran=1</script>' });
    }
    if (request.isNavigationRequest() && request.frame() !== page.mainFrame()) loaded.push(`page ${request.url()}`);
    if (pathname === '/' && !searchParams.has('embed')) {
      const response = await route.fetch();
      const { 'content-security-policy': _, ...headers } = response.headers();
      return route.fulfill({ response, headers });
    }
    if (pathname === '/api/mail') return route.fulfill({ json: { messages: HOSTILE_MAILS.map((_, index) => summary(index)) } });
    if (!id) return route.continue();
    const body = { contentType: 'html', content: HOSTILE_MAILS[Number(id)]![1] };
    return route.fulfill({ json: { ...summary(Number(id)), body, inlineImages: { dot: DOT }, attachments: [] } });
  });
  await page.goto(HERE);
  await page.locator('.message-card').first().waitFor();
});

/**
 * Sets off all that a person or the browser could set off in a mail, in the reader's frame or, when markup is given, in the page
 * itself, and tells what came of it.
 */
const touch = (markup?: string) =>
  page.evaluate(async (markup) => {
    const region = document.querySelector('.toast-region');
    const frame = document.querySelector<HTMLIFrameElement>('.message-frame')!;
    const place = document.createElement('div');
    if (markup !== undefined) {
      document.body.append(place);
      place.innerHTML = markup;
    }
    // Asked of the prototypes: the mail may name its elements like what is asked for.
    const find = (selector: string): Element[] =>
      markup === undefined
        ? [...Document.prototype.querySelectorAll.call(frame.contentDocument, selector)]
        : [...place.querySelectorAll(selector)];
    const elements = find('*')
      .slice(0, 2000)
      .flatMap((element) => [element, ...(element.shadowRoot?.querySelectorAll('*') ?? [])]);
    for (const element of elements) {
      const listeners = Element.prototype.getAttributeNames.call(element).filter((name) => name.startsWith('on'));
      // Whole web addresses may be links; those open windows.
      const isWebLink = markup !== undefined && /^https?:/i.test((element as HTMLAnchorElement).protocol ?? '');
      for (const type of [...listeners.map((name) => name.slice(2)), ...(isWebLink ? [] : ['click'])])
        EventTarget.prototype.dispatchEvent.call(element, new MouseEvent(type, { bubbles: true, cancelable: true, composed: true }));
    }
    await Promise.all((find('img') as HTMLImageElement[]).map((picture) => picture.decode().catch(() => {})));
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    const result = {
      ran: 'ran' in window,
      address: location.pathname + location.search,
      mail: frame.contentWindow!.location.href,
      ours: document.getElementById('toastRegion') === region && !('zuntDesktop' in window),
      covers: markup !== undefined && elements.some((element) => !['static', 'relative'].includes(getComputedStyle(element).position)),
      links: markup === undefined ? [] : [...new Set((find('a[href]') as HTMLAnchorElement[]).map(({ protocol }) => protocol))],
    };
    place.remove();
    Reflect.deleteProperty(window, 'ran');
    return result;
  }, markup);

const harmless = { ran: false, address: HERE, mail: 'about:srcdoc', ours: true, covers: false };

test.each(HOSTILE_MAILS.map(([trick], index) => [trick, index] as const))('harmless: %s', async (_, index) => {
  loaded = [];
  const [trick, content] = HOSTILE_MAILS[index]!;
  await page.locator(`[data-message-id="hostile-${index}"]`).click();
  await page.locator(`.message-frame.shown[title="Message: ${trick}"]`).waitFor();
  expect(await touch()).toMatchObject(harmless);
  expect(loaded.filter(isNotComposed)).toEqual([]);

  const { html } = sanitizeRichText(content, '', {
    allowEmpty: true,
    maxHtmlCharacters: FORWARDED_MAX_HTML_CHARACTERS,
    maxBodyCharacters: FORWARDED_MAX_BODY_CHARACTERS * 20,
    imageSrcPattern: FORWARDED_IMAGE_SRC_PATTERN,
  });
  const { links, ...result } = await touch(withOutsideIds(html).replaceAll(FILM, COMPOSED_FILM));
  expect(result).toMatchObject(harmless);
  expect(links.filter((scheme) => !['http:', 'https:', 'mailto:', 'tel:'].includes(scheme))).toEqual([]);
  expect(loaded.filter(isNotComposed)).toEqual([]);
});

test('and none of them did anything later', async () => {
  expect([loaded.filter(isNotComposed), await page.evaluate(() => 'ran' in window), page.context().pages().length]).toEqual([[], false, 1]);
});
