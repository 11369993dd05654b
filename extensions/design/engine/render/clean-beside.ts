import { join } from 'node:path'
import { codeChild } from '#packages/sandbox'
import type { ToCleaner } from './cleaner.ts'

/**
 * Cleans what is long in a process of its own: that may take ten seconds, and markup that somebody
 * wrote to fill the memory ends that process alone. '' when it needs more than a page can hold.
 */
export async function cleanBeside(request: ToCleaner, mostMs: number): Promise<string> {
  const read = request.drawn?.dir === undefined ? [] : [request.drawn.dir]
  const child = codeChild({ script: join(import.meta.dirname, 'cleaner.ts'), read })
  try {
    const answer = await child.ask(JSON.stringify(request), mostMs)
    return 'lost' in answer ? '' : answer.text
  } finally {
    child.stop()
  }
}
