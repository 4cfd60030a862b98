// Links that open a window of the site in place of a browser tab.

interface ServiceLink {
  name: string;
  address: URL;
}

const SERVICE_PAGES = ['/marketplace', '/exchange', '/press', '/ixo/helper', '/privacy'];
const NOT_SHOPS = ['asset', 'cart', 'checkout'];

/** PDF files that anybody may read: those of the press and of the shops. */
export function isPublicPdfPath(path: unknown): path is string {
  return (
    typeof path === 'string' &&
    /^\/(?:press\/media\/[a-z0-9_-]+|marketplace\/shop\/asset\/[a-z0-9_-]+\/[a-z0-9_-]+\/[a-z0-9_.-]+)\.pdf$/i.test(path)
  );
}

/** The window for a link to one of the site's service pages or public PDF files; undefined leaves the link to the browser. */
export function serviceLink(address: URL): ServiceLink | undefined {
  const { pathname: path, search, hash } = address;
  if (isPublicPdfPath(path) && !search && !hash) {
    const reader = new URL('/documents/read', address);
    reader.searchParams.set('file', path);
    return { name: 'document', address: reader };
  }
  const name = pageName(path);
  return name ? { name, address } : undefined;
}

function pageName(path: string): string | undefined {
  if (path === '/marketplace/hall/holvant/bank') return 'zunt-bank';
  if (path === '/admin/bank/holvant') return 'zunt-bank-back';
  const page = /^\/(?:marketplace\/(hall)|press\/(article))\/([a-z0-9_-]+)\/?$/i.exec(path);
  if (page) return `${(page[1] ?? page[2])!.toLowerCase()}-${page[3]}`;
  const product = /^\/marketplace\/shop\/([a-z0-9_-]+)(?:\/exposition)?\/([a-z0-9_-]+)\/?$/i.exec(path);
  if (product && !NOT_SHOPS.includes(product[1]!.toLowerCase())) return `product-${product[1]}-${product[2]}`;
  return SERVICE_PAGES.includes(path) ? path.slice(1).replace('/', '-') : undefined;
}

/** The name of the window for one of the two checkout pages; undefined for any other address. */
export function checkoutName({ pathname, searchParams }: URL): string | undefined {
  if (pathname === '/marketplace/shop/checkout') return 'dezezir-checkout-basket';
  if (pathname !== '/dezezir/checkout') return undefined;
  return `dezezir-checkout-${searchParams.get('programme') || 'industrial'}-${searchParams.get('milestone') || 'package'}`;
}
