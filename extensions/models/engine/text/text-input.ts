import { z } from 'zod'
import { EFFORTS } from '#packages/contracts'

/**
 * What `models.make_text` takes. Its messages are words alone: a picture’s path in them would be
 * read from disk, and an installed extension calls this.
 */
export const TEXT_INPUT = z.object({
  model: z.string().min(1),
  messages: z.array(
    z.object({
      role: z.enum(['system', 'user', 'assistant', 'tool']),
      content: z.string(),
      calls: z.array(z.object({ id: z.string(), name: z.string(), args: z.unknown() })).optional(),
      callId: z.string().optional(),
      name: z.string().optional(),
      carry: z.array(z.unknown()).optional(),
    }),
  ),
  tools: z
    .array(
      z.object({
        name: z.string(),
        description: z.string().optional(),
        parameters: z.record(z.string(), z.unknown()),
      }),
    )
    .optional(),
  /** The most output tokens. */
  max: z.int().positive().optional(),
  effort: z.enum(EFFORTS).optional(),
})
export type TextInput = z.output<typeof TEXT_INPUT>
