/** A Figma file as `figma.file` gives it. */
export interface FigmaFile {
  name: string
  /** Its last change. */
  at: number
  pages: { id: string; name: string; frames: FigmaFrame[] }[]
}

export interface FigmaFrame {
  id: string
  name: string
  x?: number
  y?: number
  w?: number
  h?: number
  section?: string
}

/** The file behind a link when it was read less than ten minutes ago. */
export function keptFile(_link: string): FigmaFile | undefined {
  throw new Error('not here yet')
}

export function keepFile(_link: string, _file: FigmaFile): void {
  throw new Error('not here yet')
}
