import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { COMMON, filesInput, MADE_OUTPUT } from '../engine/calls/call-input.ts'
import { makeEach, storyOf } from '../engine/calls/make-each.ts'
import { makeDocument } from '../engine/documents/make-document.ts'
import { DOCUMENT_TO } from '../engine/ways/formats.ts'

const NAME = 'convert.make_document'

export const fn = defineFunction({
  name: NAME,
  tier: 'action',
  says: `Make a document, or several (each one), into another kind (md, docx, html, epub, txt, rtf), or a pdf on A4 or Letter; each beside its original; free, on this ${platformWords().computer}`,
  input: z.object({
    ...filesInput('The document, by its path', 'Or several documents: each becomes the kind asked'),
    to: z.enum(DOCUMENT_TO).describe('What it becomes'),
    page: z.enum(['a4', 'letter']).optional().describe('A PDF’s page size (A4 when left out)'),
    ...COMMON,
  }),
  output: MADE_OUTPUT,
  effect: ['makes'],
  makes: 'file',
  story: storyOf('a document', 'documents'),
  undo: 'Delete the new files; the originals are never changed.',
  run(call, ctx) {
    return makeEach(ctx, call, {
      fn: NAME,
      to: call.to,
      media: false,
      make: (making) => makeDocument(making, call),
    })
  },
})
