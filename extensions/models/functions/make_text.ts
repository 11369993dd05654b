import { defineFunction } from '#packages/contracts'
import { models } from '../engine/bound.ts'
import { makeText } from '../engine/text/make-text.ts'
import { TEXT_INPUT, type TextInput } from '../engine/text/text-input.ts'

export const fn = defineFunction({
  name: 'models.make_text',
  tier: 'action',
  says: 'One answer of a model to a chat’s messages: its words and the tools that it calls; you are asked before it spends',
  input: TEXT_INPUT,
  effect: ['spends'],
  asks: 'everybody',
  story: { doing, done: (_, { summary }) => summary || 'Answered' },
  // Each answer of a turn is sent the whole turn so far: the runs would keep it again each time.
  secret: doing,
  run: makeText,
})

function doing({ model }: TextInput) {
  return `Asking ${models().core.library.resolve(model)?.name ?? model}`
}
