import { partsOf, routeOf } from '#packages/ui'

/** Where Design begins. */
export const HOME = '#/design'

/** A design, or a page of it: `place('pr-1', 'canvas', 'home')`. */
export function place(...parts: string[]): string {
  return `${HOME}/${routeOf(...parts)}`
}

export interface OpenAt {
  design?: string
  /** Which page of it: "" is its canvas. */
  page: string
  /** The screen, or what else the page is about. */
  rest: string[]
  /** The picked part of a screen: "screens/Home.tsx:12:5". */
  part?: string
}

/** What a route of Design’s names: "pr-1/canvas/home#screens/Home.tsx:12:5". */
export function openAt(route: string): OpenAt {
  const [path = '', ...part] = route.split('#')
  const [design, page = '', ...rest] = partsOf(path)
  return {
    design,
    page: page === 'canvas' || page === 'board' ? '' : page,
    rest,
    part: part.length > 0 ? partsOf(part.join('#')).join('/') : undefined,
  }
}
