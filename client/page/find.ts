/** `#id` alone must be an id of the page; anything longer is an ordinary selector. */
type Known<Ids, S extends string> = S extends `#${string}${' ' | '.' | '[' | ':' | '>' | ','}${string}`
  ? S
  : S extends `#${infer Id}`
    ? Id extends keyof Ids
      ? S
      : `#${keyof Ids & string}`
    : S;
type Found<Ids, S extends string> = S extends `#${infer Id}` ? (Id extends keyof Ids ? Ids[Id] : HTMLElement | null) : HTMLElement | null;

export type Find<Ids> = <const S extends string>(selector: Known<Ids, S>, scope?: ParentNode) => Found<Ids, S>;

/** Finds elements of a page whose ids the compiler knows: `pageFinder<PageIds['register']>()`. */
export function pageFinder<Ids>(): Find<Ids> {
  return ((selector: string, scope: ParentNode = document) => scope.querySelector(selector)) as Find<Ids>;
}
