import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { bound } from '../engine/bound.ts'
import { readHandback } from '../engine/works/handbacks.ts'

export const fn = defineFunction({
  name: 'chat.read_handback',
  tier: 'read',
  says: 'Read again what finished work handed back: the latest, or by the thing it made',
  input: z.object({ thing: z.string().optional() }),
  effect: ['reads'],
  story: {
    doing: () => 'Reading what came back',
    done: () => 'Read what came back',
  },
  run: ({ thing }, { caller }) => readHandback(bound(), caller, thing),
})
