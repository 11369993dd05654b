import { badInput, TessaryError } from '#packages/contracts'
import type { DrawCard } from '../life/draw-order.ts'
import { design } from '../store/design.ts'
import { setState, touch } from '../store/projects.ts'
import { targetOf } from '../store/references.ts'
import { thingOfScreen } from '../store/things.ts'
import { screenCard } from './answers.ts'

/** Marks a screen agreed, or puts it back to review. */
export function stateOf(reference: string, state: 'agreed' | 'review', by: string): DrawCard {
  const { pr, screen } = targetOf(reference)
  if (!screen) throw badInput('Name a screen, not a whole design.')
  const { name } = screen
  if (pr.drawing?.screens.includes(screen.screen)) {
    throw new TessaryError(`${name} is being drawn. Mark it once it’s ready.`, { status: 409 })
  }
  const row = setState(screen, state, by)
  touch(design().projects.get(pr.id) ?? pr)
  const summary = state === 'agreed' ? `${name} is agreed` : `${name} is back to review`
  return { ...screenCard(row, summary), made: [thingOfScreen(row)] }
}
