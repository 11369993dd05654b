import type { Family, TargetId } from '#packages/parts/src/design/devices.ts'

/** One family’s screens and components, built; or one screen alone. */
export interface ScreenBundle {
  /** Says which sources it was built from. */
  key: string
  family: Family
  /** Empty when it didn’t build. */
  js: string
  css: string
  /** Ids, in the order of the screen files. */
  screens: string[]
  /** Names, sorted. */
  components: string[]
  /** How long the bundler took. */
  ms: number
  /** Its first problems, one a line. */
  error?: string
  problems?: BuildProblem[]
  /** The one screen that it was built for. */
  only?: string
  /** Why it built but didn’t start. */
  evalError?: string
}

export interface BuildProblem {
  /** From its `src/` on. */
  file?: string
  line?: number
  text: string
}

export interface RenderOptions {
  /** The design’s first target when absent or none of its own. */
  target?: TargetId
  theme?: Theme
  /** One of the screen’s states. */
  state?: string
  title?: string
}

export type Theme = 'light' | 'dark'

export interface RenderedScreen {
  /** A whole document without scripts; it shows the error of a screen that didn’t draw. */
  html: string
  /** It drew nothing. */
  empty?: true
  /** Begins with the title when the fault is this screen’s, else it is the whole family’s. */
  error?: string
  /** The same in one line. */
  reason?: string
  /** It failed to build: the bundler’s problems. */
  unbuilt?: true
  detail?: string
}

/** A size that a page is pictured at, in CSS pixels. */
export interface PageSize {
  w: number
  h: number
  /** With a mobile browser’s viewport. */
  mobile?: boolean
  /** Exactly so high, however long the page is. */
  exact?: boolean
  /** On a transparent ground. */
  clear?: boolean
}

/** A picture, or a PDF, of a screen. */
export interface Shot {
  png: Buffer
  /** Where it lies in the cache. */
  file: string
  /** Names what it shows; empty for the last good picture. */
  rev: string
  /** Taken just now. */
  fresh: boolean
  /** The last good picture, of a screen that doesn’t draw any more. */
  stale?: boolean
}
