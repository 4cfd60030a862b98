// Markup of the live pages. Texts come in as text: only what `element` itself wrote is markup.
import { escapeText } from '../../base/pages.ts';

export interface Markup {
  readonly markup: string;
}
type Child = Markup | string | number | false | undefined;
/** Without a value, or with `false`, an attribute is left out; a picture that says nothing says so. */
type Attributes = Record<string, string | number | boolean | undefined>;

const EMPTY = new Set(['img', 'path']);

const attribute = ([name, value]: [string, Attributes[string]]): string =>
  value === undefined || value === false || (value === '' && name !== 'alt')
    ? ''
    : ` ${name}="${value === true ? '' : escapeText(String(value))}"`;

const childMarkup = (child: Child): string =>
  child === undefined || child === false ? '' : typeof child === 'object' ? child.markup : escapeText(String(child));

export function element(tag: string, attributes: Attributes = {}, ...children: (Child | Child[])[]): Markup {
  const open = `<${tag}${Object.entries(attributes).map(attribute).join('')}`;
  return { markup: EMPTY.has(tag) ? `${open}/>` : `${open}>${children.flat().map(childMarkup).join('')}</${tag}>` };
}

export const style = (variables: Record<string, string | number | undefined>): string =>
  Object.entries(variables)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([name, value]) => `${name}:${value}`)
    .join(';');
