const PICTURE = /\.(?:png|jpe?g|gif|webp|heic|heif|avif|tiff?|bmp)$/i

/** A theme is made from one picture and one theme file: the last of each. */
export function filesFor(paths: readonly string[]): { picture?: string; file?: string } {
  return {
    picture: paths.findLast((path) => PICTURE.test(path)),
    file: paths.findLast((path) => !PICTURE.test(path)),
  }
}
