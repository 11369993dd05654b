import { z } from 'zod'
import type { BlockWords } from '../../types/blocks.ts'

/** What `lab.send_file` answers as its data. */
export const SENT_FILE = z.object({
  tool: z.string(),
  state: z.string(),
  where: z.string(),
  block: z.any(),
  file: z.string().nullable(),
  cmd: z.string().nullable(),
  bad: z.object({ line: z.number(), words: z.string(), head: z.string() }).nullable(),
  made: z.array(
    z.object({ path: z.string(), name: z.string(), kind: z.string(), what: z.string() }),
  ),
  exit: z.number().nullable(),
  printed: z.string(),
  took: z.number().nullable(),
})

export type SentFile = Omit<z.output<typeof SENT_FILE>, 'block'> & { block: BlockWords | null }

export interface FileInput {
  tool: string
  path: string
  /** Runs it on the bench, as a run of that experiment. */
  experiment?: string
  args?: string[]
  /** Seconds. */
  wait?: number
  rows?: number
  cols?: number
}
