import { z } from 'zod'
import { type FromChild, MOST_DECLARED } from '#packages/extension-sdk/src/types.ts'

const record = z.record(z.string(), z.unknown())
const texts = z.array(z.string())
const id = z.number()
const error = z.object({ line: z.string(), fix: z.string().optional() })

const MANIFEST = z.object({
  identity: record.nullable(),
  storage: record.nullable(),
  engine: z
    .object({
      network: z.boolean(),
      start: z.boolean(),
      stop: z.boolean(),
      routes: texts,
      others: texts,
    })
    .nullable(),
  offers: z.unknown(),
  functions: z.array(
    z.object({
      file: z.string(),
      name: z.string(),
      tier: z.string(),
      says: z.string(),
      effect: texts,
      input: record.nullable(),
      doing: z.string().optional(),
      done: z.string().optional(),
    }),
  ),
})

const MESSAGE = z.discriminatedUnion('t', [
  z.object({ t: z.literal('declared'), manifest: MANIFEST.refine(isShort) }),
  z.object({ t: z.literal('ready') }),
  z.object({ t: z.literal('failed'), line: z.string() }),
  z.object({ t: z.literal('done'), id, error: error.optional() }),
  z.object({ t: z.literal('call'), id, within: id.optional(), name: z.string() }),
])

/**
 * Whether a child’s message keeps to the protocol. Its program does; an extension’s code can
 * write to the same channel.
 */
export function isFromChild(message: unknown): message is FromChild {
  return MESSAGE.safeParse(message).success
}

function isShort(manifest: unknown) {
  return JSON.stringify(manifest).length <= MOST_DECLARED
}
