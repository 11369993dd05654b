import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { findFiles } from '../find/find-files.ts'
import { KINDS } from '../find/kinds.ts'

export const fn = defineFunction({
  name: 'files.find',
  tier: 'read',
  says: `Find files on this ${platformWords().computer} by words in their name or text, in a folder, of a kind`,
  input: z.object({
    words: z.string().trim().default(''),
    folder: z.string().trim().optional(),
    kind: z.enum(KINDS).default('any'),
  }),
  effect: ['reads'],
  story: {
    doing: ({ words }) =>
      words ? `Looking for “${words}” in your files` : 'Looking through your files',
    done: (_, { summary }) => summary || 'Looked',
  },
  async run(input, ctx) {
    const files = await findFiles(input, ctx)
    return {
      summary: files.length ? `Found ${count(files.length, 'file')}` : 'Found nothing',
      data: files,
    }
  },
})
