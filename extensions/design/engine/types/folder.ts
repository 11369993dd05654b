import type { Family, TargetId } from '#packages/parts/src/design/devices.ts'

/** What a React design’s `design.json` says. */
export interface DesignFile {
  name: string
  made: 'Design'
  /** One line for whoever opens the folder without Design. */
  rules: string
  screens: ScreenEntry[]
  icons: { sets: string[] }
  /** In the person’s order, never empty. The design opens on the first. */
  targets: TargetId[]
  fonts?: FontFamily[]
  assets?: AssetRecord[]
  /** Left to right when absent. */
  direction?: 'rtl'
  lang?: string
  /** The brand kit it follows, as it was taken over. */
  brand?: { name: string; rev: string; at: number }
}

export interface ScreenEntry {
  id: string
  name: string
  /** From the design’s folder, such as "src/screens/Home.tsx". */
  file: string
  states: ScreenState[]
  /** Families with a file of their own beside the shared one. */
  own?: Family[]
  /** The only families it has files for, when there is no shared one. */
  only?: Family[]
  direction?: 'ltr' | 'rtl'
  lang?: string
  size?: ScreenSize
}

export interface ScreenState {
  id: string
  name: string
}

/** The frame of a target, or a fixed size in pixels. */
export type ScreenSize = { target: TargetId } | { w: number; h: number }

/** One screen as files, each from the design’s folder. */
export interface ScreenFiles {
  id: string
  /** The file name without its family and ending. */
  base: string
  shared?: string
  own: Partial<Record<Family, string>>
}

export interface FontFamily {
  /** As CSS names it. */
  family: string
  from: 'shipped' | 'google' | 'brand' | 'yours'
  /** A shipped family that the person added: it stays when nothing names it. */
  kept?: true
  role?: 'sans' | 'serif' | 'display' | 'mono'
  faces: FontFace[]
}

export interface FontFace {
  /** Its name in `fonts/`. */
  file: string
  /** "400", or "100 900" for a variable font. */
  weight: string
  style: 'normal' | 'italic'
  /** A CSS unicode-range. */
  range?: string
}

/** How the fonts reach a design’s description and sources, which they never touch themselves. */
export interface FontsPair {
  read(): FontFamily[]
  write(families: FontFamily[]): void
  sources(): SourceText[]
}

export interface SourceText {
  /** From the design’s folder. */
  path: string
  text: string
}

export interface AssetRecord {
  /** Its name in `assets/`. */
  file: string
  name: string
  /** What it shows; empty when nothing is known. */
  about: string
  kind: 'picture' | 'video' | 'svg' | 'model'
  bytes: number
  w?: number
  h?: number
  secs?: number
  from: 'dropped' | 'library' | 'studio' | 'threed' | 'brand'
  at: number
  /** The 3D model that the file is linked to; only on a live one, like the next two. */
  thing?: string
  /** The link’s text, from the real path of `assets/`. */
  link?: string
  lights?: ModelLights
}

export interface ModelLights {
  preset: 'studio' | 'soft' | 'sun' | 'night'
  /** Degrees round the model. */
  sun: number
  /** Degrees above the ground, 5 to 85. */
  height: number
  /** 0 to 2. */
  strength: number
}
