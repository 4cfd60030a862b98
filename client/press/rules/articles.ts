// What ZUNT Press prints, as every page reads it.

export interface PressArticle {
  /** Its key in openers and addresses. */
  slug: string;
  category: string;
  headline: string;
  /** The words under the headline. */
  dek: string;
  publishedAt: string;
  /** The address of the lead picture; empty for none. */
  image: string;
  imageCaption: string;
  /** Markup that the server has cleaned. */
  bodyHtml: string;
}

export interface PressCategory {
  key: string;
  label: string;
}

/** A card of the strip under a shop's page, as the shop's editor asks for it. */
export interface PressCard {
  picture: string;
  headline: string;
  at: string;
}
