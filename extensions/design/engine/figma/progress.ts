import type { FigmaImport } from '../types/project.ts'

/** An import as the window shows it. */
export interface FigmaProgress extends Pick<FigmaImport, 'step' | 'done' | 'total' | 'calls'> {
  file: string
  line: string
  ended?: number
  /** The step that failed. */
  failed?: 'file' | 'comments' | 'pictures'
  fix?: string
}

export const busy = ({ step }: FigmaImport) =>
  step === 'file' || step === 'comments' || step === 'pictures'

export function progressOf(_figma: FigmaImport): FigmaProgress {
  throw new Error('not here yet')
}
