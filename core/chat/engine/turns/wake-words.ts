import { handbackText, type Wake } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { placeName } from '../words/places.ts'
import { handbackOf } from '../works/handbacks.ts'

const ENDS: Record<string, string> = { worked: 'done', failed: 'failed' }
const WHERE = 'saying where it is in those words.'

/**
 * What the chat’s agent is told when a background job of it has ended, and the picture that goes
 * with the words when the model `sees` it.
 */
export function wakeWords(
  e: Pick<Engine, 'runs' | 'tasks' | 'known'>,
  wake: Pick<Wake, 'job' | 'card' | 'end' | 'text'>,
  sees: boolean,
): { text: string; images: string[] } {
  const run = e.runs.get(wake.job)
  const task = wake.card?.task ? e.tasks.get(wake.card.task) : undefined
  if (run && task) {
    const { picture, said } = handbackOf(task)
    const what = run.what.replace(/\.$/, '')
    const why = run.error?.line
    const lines = [
      handbackText(handbackOf(task), {
        what,
        state: ENDS[wake.end.state] ?? 'stopped',
        sees: sees && picture !== undefined,
      }),
      ...(why && !said.includes(why) ? [why] : []),
      `Tell the person what happened, in a line or two, from what it handed back, ${WHERE}`,
    ]
    return { text: lines.join('\n'), images: sees && picture ? [picture.path] : [] }
  }

  if (!run || run.made.length === 0) return { text: wake.text, images: [] }
  const things = run.made.map((ref) => `${ref.kind} "${ref.title}" (in ${placeName(e, ref.app)})`)
  const instruction = `Made: ${things.join('; ')}. Tell the person what happened, in a line or two, ${WHERE}`
  return { text: `${wake.text}\n${instruction}`, images: [] }
}
