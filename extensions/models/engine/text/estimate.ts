import { models } from '../bound.ts'
import type { TextInput } from './text-input.ts'

const LETTERS_PER_TOKEN = 3.5

/** What the model layer lets an answer have when nobody says. */
const MOST_TOKENS = 4000

/** What one answer costs at most, in US dollars; undefined when it can’t be told. */
export async function estimateOf({ model, messages, tools, max }: TextInput) {
  const { core } = models()
  await core.ready({ makes: 'text' })
  const run = core.library.run(model) ?? core.library.anyRunOf(model)?.run
  if (!run) return undefined
  if (run.tier === 'free') return 0
  if (!run.tokens) return undefined

  const letters = messages.reduce((sum, message) => sum + lettersOf(message), 0)
  const sent = Math.ceil((letters + JSON.stringify(tools ?? []).length) / LETTERS_PER_TOKEN)
  return sent * run.tokens.in + (max ?? MOST_TOKENS) * run.tokens.out
}

/** A file that an earlier answer wrote is in its calls, and is sent again each time. */
function lettersOf({ content, calls = [], carry = [] }: TextInput['messages'][number]) {
  return [calls, carry]
    .filter((list) => list.length > 0)
    .reduce((sum, list) => sum + JSON.stringify(list).length, content.length)
}
