import { type Handback, type Problem, present, type ThingRef } from '#packages/contracts'
import { readDesign } from '../folder/design-file.ts'
import { canPicture } from '../pictures/chrome.ts'
import { screenShot } from '../pictures/screens.ts'
import { dirOf } from '../store/folders.ts'
import { isReact, screensOf } from '../store/rows.ts'
import { thingOfScreen } from '../store/things.ts'
import type { DesignProject } from '../types/project.ts'
import { shotPath } from '../view/addresses.ts'
import { firstOn } from '../view/source.ts'

export interface Ended {
  state: 'done' | 'failed' | 'stopped'
  summary: string
  made: ThingRef[]
  error?: Problem
  /** US dollars. */
  cost?: number
}

/** What a task leaves for the chat that asked for it. */
export async function handbackOf(
  project: DesignProject,
  { state, summary: said, made, cost }: Ended,
): Promise<Handback> {
  const screens = isReact(project) ? screensOf(project.id) : []
  return present<Handback>({
    said,
    things: made.map(({ id, kind, title }) => ({ id, kind, title })),
    opens: made.map(({ id, open = '' }) => ({ thing: id, link: open })),
    changed: screens.map(({ name, version }) => `${name}: drawn, version ${version || 1}`),
    picture: state === 'done' ? await handbackPicture(project) : undefined,
    needs: state === 'failed' ? 'Look at it in Design: it stopped before it finished.' : undefined,
    cost: cost ?? null,
  })
}

async function handbackPicture(project: DesignProject): Promise<Handback['picture']> {
  const [first] = isReact(project) ? screensOf(project.id) : []
  if (!first || !canPicture()) return undefined
  const { screen, name } = first
  const { targets } = readDesign(dirOf(project))
  const target = firstOn(project, screen, targets)
  const options = present({ title: name, target })
  const shot = await screenShot(project, screen, options).catch(() => undefined)
  if (!shot) return undefined
  return {
    thing: thingOfScreen(first).id,
    path: shot.file,
    alt: `The ${name} screen of ${project.name}, as Design drew it, in light.`,
    src: shotPath(project.id, screen, shot.rev, target === targets[0] ? {} : present({ target })),
  }
}
