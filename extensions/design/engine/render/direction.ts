import { present } from '#packages/contracts'
import { readDesign } from '../folder/design-file.ts'

type Way = 'ltr' | 'rtl'

/** How a screen reads: `dir` and `lang` of its page, where the design or the screen says so. */
export function directionOf(
  dir: string,
  screen: string,
  design = readDesign(dir),
): { dir?: Way; lang?: string } {
  const entry = design.screens.find(({ id }) => id === screen)
  return present({
    dir: entry?.direction ?? design.direction,
    lang: entry?.lang ?? usualIn(entry?.direction) ?? design.lang ?? usualIn(design.direction),
  })
}

const usualIn = (way?: Way) => (way === 'rtl' ? 'ar' : undefined)
