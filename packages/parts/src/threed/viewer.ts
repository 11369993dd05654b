import type { ModelLights } from './lights.ts'

export type ModelViewName = 'three-quarter' | 'front' | 'side' | 'top'

/** What the page that draws a model reads from its global `__THREED`. */
export interface ViewerSettings {
  /** The GLB’s address. */
  glb: string
  /** Drawn for a picture or a file, with nobody looking. */
  paint: boolean
  dark: boolean
  lights?: ModelLights
  /** Tells and follows where the camera is, beside another page. */
  sync?: boolean
  turn?: boolean
}

/** What that page gives the painter, as its global `__threed`. */
export interface ModelViewer {
  ready: Promise<{ failed?: string } | undefined>
  /** A PNG as a data address, as large as the page. */
  still(options: { view: ModelViewName; clear: boolean }): Promise<string>
  /** A JPEG as a data address: step `i` of `n` in one full turn. */
  frame(i: number, n: number): Promise<string>
  /** The model as a file. A large one fits in no text. */
  convert(format: 'usdz' | 'obj' | 'stl'): Promise<Blob>
}
