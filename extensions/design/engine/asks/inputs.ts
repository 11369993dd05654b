import { z } from 'zod'
import { legacy } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { REF_KINDS } from '../types/project.ts'

/* Fields that several of Design’s functions take. Those for targets are in `folder/targets.ts`. */

export const themeInput = z.enum(['light', 'dark']).default('light')

export const aboutInput = z.object({
  kind: z.enum(['new', 'about']).optional(),
  folder: z
    .string()
    .optional()
    .describe(`a folder on this ${platformWords().computer}, ~ for home`),
  project: z.string().optional().describe('one of the person’s Code projects, by id'),
  line: z.string().optional().describe('the person’s words'),
})

export const refsInput = z
  .array(
    z.object({
      kind: z.enum(REF_KINDS),
      ref: z.string().min(1).describe('a path, a link, or the id of a project or design'),
      line: z.string().optional(),
    }),
  )
  .max(40)

/* How callers named who draws before there was `by`; `byFrom` reads them. */

export const modelInput = legacy(z.string().optional())

export const whoInput = legacy(
  z.object({ drawnBy: z.string().optional(), model: z.string().optional() }).optional(),
)

export const drawnByInput = legacy(z.enum(['builtin', 'claude-code', 'codex']).optional())
