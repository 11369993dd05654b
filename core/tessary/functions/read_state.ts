import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { tessary } from '../engine/tessary.ts'
import { stateInWords } from '../engine/view/in-words.ts'
import { plainState } from '../engine/view/plain-state.ts'

const { computer } = platformWords()

export const fn = defineFunction({
  name: 'tessary.read_state',
  tier: 'read',
  says: `What the Tessary is on this ${computer}: your handle, this ${computer}’s name, your phone and whether it is on, a pairing if one is open`,
  input: z.object({}),
  effect: ['reads'],
  story: { doing: () => 'Looking at the Tessary', done: () => 'Looked at the Tessary' },
  async run() {
    const n = tessary()
    return { summary: stateInWords(n), data: plainState(n) }
  },
})
