import type { StoryItem } from '../items.ts'

/** While it works, what it does just now; then what came of it. */
export function lineOfStory({ steps, state, summary }: StoryItem): string {
  const doing = state === 'working' ? steps.findLast((step) => step.state !== 'done') : undefined
  return doing && doing.state !== 'failed' ? doing.text : summary
}

/** A turn that ended with a step that went wrong isn’t called done. A no of the person’s is. */
export function stateOfStory({ steps, state, summary }: StoryItem): StoryItem['state'] | 'failed' {
  const last = steps.findLast((step) => step.state !== 'doing')
  return state === 'done' && last?.state === 'failed' && summary !== last.text ? 'failed' : state
}
