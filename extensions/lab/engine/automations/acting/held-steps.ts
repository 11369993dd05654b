import type { AutomationRun } from '#packages/programs'

/** Steps that end as done in a check, though what they would do was held back. */
const QUIET = ['keep', 'notify', 'remember', 'foryou']

/** What a check held back, by the steps that would have done it, in words. */
export function heldSteps({ nodes, held }: AutomationRun): { id: string; words: string }[] {
  const acts = Map.groupBy(held, ({ kind }) => kind)
  return nodes.flatMap(({ id, kind, state, reason = '' }) => {
    if (state === 'skipped' && reason.startsWith('held back')) {
      return { id, words: `Held back: ${reason.replace(/^held back:? ?(?:it )?/, '')}` }
    }
    if (state !== 'done' || !QUIET.includes(kind)) return []
    const act = acts.get(kind)?.shift()
    return { id, words: `Held back: ${act?.would ?? kind}` }
  })
}
