/**
 * Takes out whatever can run, and leaves all other text as it is. Of an `svg` text only the
 * drawing stays, and it may only point into itself or hold pictures as data; '' when there is none.
 */
export function cleanMarkup(_text: string, _kind: 'page' | 'svg' = 'page'): string {
  throw new Error('not here yet')
}

/** CSS as it may stand in a `style` element, which it can’t end. */
export function styleText(css: string): string {
  return css.replaceAll('</', '<\\/')
}
