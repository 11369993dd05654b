import type { ChatEntry } from '#packages/agent'
import { type Engine, markOf, namesOf } from '#packages/engine'
import { functionCalled, resultsOf } from './calls.ts'

export type Mark = ReturnType<typeof markOf>

/**
 * The app or service of each sentence that an exchange’s calls may have left as a step, for steps
 * that don’t name their own.
 */
export function marksOf(
  e: Pick<Engine, 'registry' | 'known'>,
  entries: readonly ChatEntry[],
): Map<string, Mark> {
  const names = namesOf(e)
  const marks = new Map<string, Mark>()
  for (const entry of resultsOf(entries)) {
    const { name, args } = functionCalled(entry)
    const fn = e.registry.get(name)
    if (!fn) continue
    const { card } = entry
    const mark = markOf(names, fn.app, fn.needs)
    const sentences = [
      () => fn.story.doing(args),
      () => card && fn.story.done(args, card),
      () => card?.summary,
      () => card?.error?.line,
    ]
    for (const sentence of sentences) {
      const text = said(sentence)
      if (text) marks.set(text, mark)
    }
  }
  return marks
}

/** The arguments are as the model wrote them, which a function’s words may not bear. */
function said(sentence: () => string | undefined) {
  try {
    return sentence()
  } catch {
    return undefined
  }
}
