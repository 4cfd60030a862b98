/** What the search of the web answers. */
export interface AiSearchResult {
  url: string;
  title: string;
  snippet?: string;
}
export interface AiSearchResults {
  results: AiSearchResult[];
}
export interface AiSearchAnswer {
  /** "[2]" refers to the second result; empty when nothing can be said. */
  answer: string;
}
/** A page made readable. */
export interface AiSearchPage {
  /** The address actually read. */
  url: string;
  headline: string;
  paragraphs: string[];
}
