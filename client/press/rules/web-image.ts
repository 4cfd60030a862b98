/** The address of a picture's copy at that width. Pictures of other sites stay as they are. */
export const webImageUrl = (address: string, width: number): string =>
  /^\/(?!\/)[^?#]*$/.test(address) ? `${address}?w=${width}` : address;
