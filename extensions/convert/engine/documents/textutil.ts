import { runTool } from '../conversions/run-tool.ts'
import type { Making } from '../types/conversion.ts'
import { TEXTUTIL_PROGRAM } from '../ways/mac-programs.ts'

/** Has a Mac’s own converter write the source as another kind. */
export async function byTextutil({ ctx, src, say }: Making, to: string, out: string) {
  say('Writing the document')
  const args = ['-convert', to, src, '-output', out]
  await runTool(TEXTUTIL_PROGRAM, args, { ctx, what: 'textutil' })
}
