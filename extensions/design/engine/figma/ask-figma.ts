import { type Caller, type FigmaComment, TessaryError } from '#packages/contracts'
import { design } from '../store/design.ts'
import type { FigmaFile } from './kept-files.ts'

/** What the connector’s functions answer as their data. */
export interface FigmaAnswers {
  'figma.file': FigmaFile
  'figma.comments': FigmaComment[]
  /** `calls` is how many requests it took. */
  'figma.frames': { calls?: number; frames: { id: string; url: string | null }[] }
}

/** Calls a function of the Figma connector; a card that failed is thrown. */
export async function askFigma<Name extends keyof FigmaAnswers>(
  name: Name,
  input: object,
  caller: Caller,
): Promise<FigmaAnswers[Name]> {
  const { state, summary, error, data } = await design().e.dispatch(name, input, caller)
  if (state !== 'failed') return data as FigmaAnswers[Name]
  throw new TessaryError(error?.line ?? summary, { ...error, status: 502 })
}
