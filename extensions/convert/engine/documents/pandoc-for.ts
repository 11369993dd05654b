import { stopOf } from '../conversions/stop-of.ts'
import { Stopped } from '../conversions/stopped.ts'
import type { Making } from '../types/conversion.ts'
import { getPandoc } from './get-pandoc.ts'
import { gettingLine } from './pandoc-line.ts'
import { pandocPath } from './pandoc-path.ts'

const GETTING = 'Getting the document converter, once'

/** Pandoc’s path, fetched as a step of this conversion if need be. */
export async function pandocFor(making: Making): Promise<string> {
  const path = pandocPath()
  if (path) return path
  making.say(GETTING)
  const step = making.ctx.run.step(GETTING)
  try {
    const fetching = getPandoc((got, total) => {
      making.progress(got / total)
      making.say(gettingLine(got, total))
    })
    // Stopped, it is fetched to its end all the same, for the next time.
    const program = await Promise.race([fetching, stopOf(making.signal)])
    step.done('Got the document converter')
    making.progress(0)
    return program
  } catch (error) {
    const isStopped = error instanceof Stopped
    step.failed(isStopped ? 'Stopped' : 'The document converter couldn’t be fetched')
    throw error
  }
}
