import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { COMMON, filesInput, MADE_OUTPUT } from '../engine/calls/call-input.ts'
import { pathsOf } from '../engine/calls/files-of.ts'
import { makeArchives } from '../engine/calls/make-archives.ts'
import { ARCHIVE_TO, labelOf } from '../engine/ways/formats.ts'

export const fn = defineFunction({
  name: 'convert.make_archive',
  tier: 'action',
  says: `Pack files (or a whole place) together into one zip, tar.gz or tar; or make an archive, or several (each one), into another kind of archive (zip, tgz, tar), or unpack it into a new place beside it; free, on this ${platformWords().computer}`,
  input: z.object({
    ...filesInput(
      'A file, a whole place, or an archive, by its path',
      'Or several: packed together, or each archive repacked or unpacked',
    ),
    to: z
      .enum(ARCHIVE_TO)
      .describe(
        'zip, tgz or tar: the kind of archive; unpack: each archive into a new place beside it',
      ),
    together: z
      .boolean()
      .optional()
      .describe(
        'true: pack them all into one archive. Left out: archives asked as another kind are each repacked, anything else is packed together',
      ),
    ...COMMON,
  }),
  output: MADE_OUTPUT,
  effect: ['makes'],
  makes: 'file',
  story: {
    doing(call) {
      const { length } = pathsOf(call)
      if (call.to !== 'unpack') {
        return `Packing ${length > 1 ? `${length} files` : 'a file'} as ${labelOf(call.to)}`
      }
      return `Unpacking ${length > 1 ? `${length} archives` : 'an archive'}`
    },
    done: (_, { summary }) => summary ?? 'Done',
  },
  undo: 'Delete what it made; the originals are never changed.',
  run: (call, ctx) => makeArchives(ctx, call),
})
