import type { LookedPassage } from '#packages/agent'
import { present } from '#packages/contracts'
import { spaces } from '../bound.ts'

/** What the automation agent’s look finds. */
export function looked(space: string, words: string): (LookedPassage & { title: string })[] {
  return spaces()
    .e.spaces.look(space, words)
    .map(({ title, line, excerpt, ref }) =>
      present({ title, line: line || title, excerpt, ref: ref || undefined }),
    )
}
