import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { BrandLine } from '../brands/brand-line.ts'
import type { ContrastProblem } from '../system/contrast-problems.ts'
import type { AssetRecord, FontFamily } from './folder.ts'

/** What a design’s screens share, with how each of it is used. */
export interface SystemView {
  colours: ColourEntry[]
  type: TypeEntry[]
  /** The fonts in words. */
  typeLine: string
  radii: TokenEntry[]
  spacing: TokenEntry[]
  icons: IconsView
  components: ComponentEntry[]
  fonts: FontsView
  assets: AssetEntry[]
  content: ContentEntry[]
  direction: 'ltr' | 'rtl'
  /** The kit that it follows. */
  brand?: BrandLine
  contrast: Pick<ContrastProblem, 'line' | 'fix'>[]
}

export interface ColourEntry {
  /** "--primary". */
  name: string
  label: string
  about?: string
  /** "#rrggbb". */
  light: string
  dark?: string
  uses: number
  /** On how many screens. */
  screens: number
  contrast?: {
    light: number
    dark?: number
    /** Of the worse one. */
    level: 'AAA' | 'AA' | 'AA large' | 'low'
    /** The label of what it was measured against. */
    on?: string
  }
  /** Nine colours, from light to dark. */
  ramp: string[]
}

export interface TypeEntry {
  name: string
  label: string
  value: string
  font: string
  /** Pixels. */
  size: number
  weight: number
  uses: number
  /** The families as CSS. */
  css: string
  /** The design’s own family that it names first. */
  family?: string
}

export interface TokenEntry {
  name: string
  label: string
  value: string
  dark?: string
  uses: number
}

export interface IconsView {
  picked: string[]
  line: string
  sets: IconSetEntry[]
  sample: { ref: string; svg: string }[]
}

export interface IconSetEntry {
  id: string
  name: string
  style: string
  count: number
  /** The design’s own set has none. */
  licence?: string
  picked: boolean
  sample: string[]
}

export interface ComponentEntry {
  name: string
  made?: string
  /** Ids of the screens that use it. */
  screens: string[]
  uses: number
  props: { name: string; kind: 'choice' | 'toggle' | 'number' | 'text'; options?: string[] }[]
  examples: string[]
  files: string[]
  /** The variables it uses. */
  tokens: string[]
  /** Its CSS holds no raw colour. */
  clean: boolean
  /** The targets for which it has a file of its own. */
  own?: TargetId[]
}

export interface FontsView {
  families: FamilyEntry[]
  shipped: FamilyEntry[]
}

export interface FamilyEntry {
  family: string
  from: FontFamily['from']
  role?: FontFamily['role']
  weights: string
  arabic?: true
  faces: { url: string; weight: string; style: string; range?: string }[]
  /** The labels of the type roles that use it. */
  roles: string[]
  files: string[]
}

export interface AssetEntry {
  file: string
  name: string
  about: string
  kind: AssetRecord['kind']
  w?: number
  h?: number
  secs?: number
  bytes: number
  from: AssetRecord['from']
  thing?: string
  url: string
  poster?: string
  /** The names of the screens that use it. */
  used: string[]
}

export interface ContentEntry {
  /** Its name in `src/data`. */
  file: string
  name: string
  rows: number
  columns: string[]
  value: unknown
  used: string[]
}
