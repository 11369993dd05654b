import { badInput } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { PACES } from '../queue/policy.ts'
import { processingState } from '../queue/processing-state.ts'
import { boostItems } from '../queue/queued.ts'
import { press } from './press.ts'
import { textsIn } from './request-values.ts'

const ACTIONS = [...PACES, 'pause', 'resume', 'retry']

/** The pace of the work in the background. */
export function backgroundRoutes(door: Door) {
  door.get('/studio/background', async (c) => c.json(await processingState()))

  door.post('/studio/background', async (c) => {
    const { action } = await bodyOf(c)
    if (typeof action !== 'string' || !ACTIONS.includes(action)) {
      throw badInput('Say Quiet, Balanced or Fast, pause, resume or retry.')
    }
    await press('studio.background', { action })
    return c.json(await processingState())
  })

  door.post('/studio/background/boost', async (c) => {
    const { items } = await bodyOf(c)
    return c.json({ boosted: boostItems(textsIn(items)) })
  })
}
