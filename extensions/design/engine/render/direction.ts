import { present } from '#packages/contracts'
import { readDesign } from '../folder/design-file.ts'

/** How a screen reads, where the design or the screen says so: `dir` and `lang` of its page. */
export function directionOf(dir: string, screen: string): { dir?: 'ltr' | 'rtl'; lang?: string } {
  const design = readDesign(dir)
  const entry = design.screens.find(({ id }) => id === screen)
  const direction = entry?.direction ?? design.direction
  return present({
    dir: direction,
    // A screen that turns the other way isn’t in the design’s language.
    lang:
      entry?.lang ??
      (entry?.direction ? languageOf(entry.direction) : undefined) ??
      design.lang ??
      languageOf(direction),
  })
}

function languageOf(direction?: 'ltr' | 'rtl') {
  return direction === 'rtl' ? 'ar' : undefined
}
