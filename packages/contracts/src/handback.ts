import { usd } from './money.ts'
import type { ThingRef } from './things.ts'

/** What long work leaves for the agent that started it. */
export interface Handback {
  /** What the worker said at the end. */
  said: string
  things: Pick<ThingRef, 'id' | 'kind' | 'title'>[]
  /** Where the things open: a thing’s id and its place in the window. */
  opens: { thing: string; link: string }[]
  /** One line for each changed item. */
  changed: string[]
  picture?: { thing: string; path: string; alt: string; src: string }
  /** What the work still needs from the person. */
  needs?: string
  /** US dollars; null when nothing was counted. */
  cost: number | null
}

/** The hand-back of work that left no record but its end. */
export function handbackFrom(end: {
  summary?: string
  made?: Handback['things']
  cost?: number | null
}): Handback {
  return {
    said: end.summary ?? '',
    things: end.made ?? [],
    opens: [],
    changed: [],
    cost: end.cost ?? null,
  }
}

export interface HandbackWords {
  /** The work’s line, without a full stop. */
  what?: string
  /** How it ended: "done", "failed" or "stopped". */
  state?: string
  /** The model that reads the text can see pictures and is handed this one. */
  sees?: boolean
}

/** The text in which an agent is told what came of work that it started. */
export function handbackText(handback: Handback, options: HandbackWords = {}): string {
  const { things, opens, changed, picture, needs, cost } = handback
  const { what, state = 'done', sees } = options
  const titleOf = (id: string) => things.find((thing) => thing.id === id)?.title ?? id

  const lines = [`It said: ${handback.said.trim() || '(nothing)'}`]
  if (what) lines.unshift(`${what}: ${state}.`)
  if (things.length > 0) {
    const thingNames = things.map(({ kind, title, id }) => `${kind} “${title}” (${id})`)
    lines.push(`Made: ${thingNames.join('; ')}.`)
  }
  if (opens.length > 0) {
    const places = opens.map(({ thing, link }) => `${titleOf(thing)} at ${link}`)
    lines.push(`Opens: ${places.join('; ')}.`)
  }
  if (changed.length > 0) lines.push('Changed:', ...changed.map((change) => `- ${change}`))
  if (picture) {
    const title = titleOf(picture.thing)
    lines.push(
      sees ? `The picture of ${title} comes with this.` : `A picture of ${title}: ${picture.alt}`,
    )
  }
  if (needs) lines.push(`It still needs from the person: ${needs}`)
  lines.push(cost === null ? 'Cost: nothing counted.' : `Cost: ${usd(cost)}.`)
  return lines.join('\n')
}
