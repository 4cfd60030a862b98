/**
 * Finds elements of a document that came from outside, such as a received mail. Its elements can be named like properties of their
 * document and so hide them; asked this way, the document answers itself.
 */
export const findOutside = <Found extends Element = HTMLElement>(document: Document, selector: string): Found[] => [
  ...(Document.prototype.querySelectorAll.call(document, selector) as NodeListOf<Found>),
];
