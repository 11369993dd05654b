import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { addConnector } from '../add-connector.ts'
import { bound } from '../bound.ts'
import { placeName } from '../own/place.ts'

const INPUT = z.object({
  kind: z.string().min(2),
  address: z.string().optional(),
  // Only this field is read anew: models don’t see the fields of an input that is.
  key: z
    .string()
    .optional()
    .transform((key) => bound().sealed.seal(key)),
  name: z.string().optional(),
})

export const fn = defineFunction({
  name: 'connectors.add',
  tier: 'action',
  says: 'Connect one: a service we know by its id (its sign-in or key), an MCP server by its command or address, or an API by its OpenAPI link or an address and a key',
  input: INPUT,
  effect: ['changes'],
  asks: true,
  story: { doing, done: (_, { summary }) => summary || 'Connected' },
  // An address may hold a key too.
  secret: (input) => (input.key || input.address ? doing(input) : undefined),
  run: addConnector,
})

function doing({ kind, name, address }: z.output<typeof INPUT>) {
  const where = address && placeName({ address })
  return `Connecting ${bound().services.nameOf(kind) ?? (name || where || kind)}`
}
