import { z } from 'zod'
import { defineFunction, missing } from '#packages/contracts'
import { namedSpace } from '../engine/asked/named-space.ts'
import { spaceCard } from '../engine/asked/space-card.ts'
import { setFlow } from '../engine/records/flows.ts'

export const fn = defineFunction({
  name: 'spaces.flow',
  tier: 'action',
  says: 'Pause one of a space’s flows (a Lab dashboard’s refresh it holds), or turn it on again',
  input: z.object({
    space: z.string().min(1).describe('its id or name'),
    flow: z.string().min(1).describe('its id'),
    on: z.boolean(),
  }),
  effect: ['changes'],
  undo: 'Turn it the other way.',
  story: {
    doing: ({ on }) => (on ? 'Turned a flow on again' : 'Paused a flow'),
    done: (_, { summary }) => summary ?? 'Done',
  },
  run({ space: named, flow: id, on }) {
    const space = namedSpace(named)
    const flow = setFlow(space.id, id, on)
    if (!flow) throw missing(`${space.name} has no flow like that.`)
    const summary = flow.on
      ? `“${flow.title}” is on again: ${flow.when.toLowerCase()}`
      : `Paused “${flow.title}”. It won’t run until you turn it on.`
    return spaceCard(space, summary, { flow: flow.id, on: flow.on })
  },
})
