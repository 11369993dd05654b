import { basename } from 'node:path'
import { badInput, type FunctionContext, type FunctionResult } from '#packages/contracts'
import { convert } from '../conversions/convert.ts'
import { type ArchiveOptions, makeArchive } from '../makers/archive.ts'
import type { Making } from '../types/conversion.ts'
import { formatOf, isArchive, labelOf } from '../ways/formats.ts'
import { filesOf, type MakingCall } from './files-of.ts'
import { makeEach } from './make-each.ts'

interface ArchiveCall extends MakingCall, Pick<ArchiveOptions, 'to'> {
  /** When absent, archives of another kind are packed anew, and all else is packed together. */
  together?: boolean
}

const FN = 'convert.make_archive'

export async function makeArchives(
  ctx: FunctionContext,
  call: ArchiveCall,
): Promise<FunctionResult> {
  const { to, into, name, ticket } = call
  if (to === 'unpack' && call.together) {
    throw badInput('Archives unpack each on its own; leave out together.')
  }
  const files = filesOf(ctx, call)
  const isOther = (file: string) => isArchive(formatOf(file)) && formatOf(file) !== to
  const together = to !== 'unpack' && (call.together ?? !files.every(isOther))
  const plan = {
    fn: FN,
    to,
    media: false,
    make: (making: Making) => makeArchive(making, { to, together }),
  }
  if (!together) return makeEach(ctx, call, { ...plan, folder: to === 'unpack' || undefined })

  const [first = ''] = files
  const what = files.length === 1 ? basename(first) : `${files.length} files`
  return convert(ctx, { ...plan, files, into, name, ticket, doing: `${labelOf(to)} of ${what}` })
}
