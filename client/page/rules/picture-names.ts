/** A picture, whether or not this browser knows its kind. */
export const isPictureFile = ({ name, type }: { name: string; type: string }): boolean =>
  /^image\//i.test(type) || /\.(?:png|jpe?g|webp|gif|bmp|avif|hei[cf]|tiff?|svg)$/i.test(name);
