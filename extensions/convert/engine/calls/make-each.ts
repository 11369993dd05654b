import { basename } from 'node:path'
import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { convertEach } from '../conversions/convert-each.ts'
import type { ConversionPlan } from '../types/conversion.ts'
import { labelOf } from '../ways/formats.ts'
import { filesOf, type MakingCall, pathsOf } from './files-of.ts'

/** Makes each file of a call into the kind asked. */
export function makeEach(
  ctx: FunctionContext,
  call: MakingCall,
  plan: Pick<ConversionPlan, 'fn' | 'to' | 'media' | 'make' | 'folder'>,
): Promise<FunctionResult> {
  const files = filesOf(ctx, call)
  const { into, name, ticket } = call
  return convertEach(ctx, files, (file) => ({
    ...plan,
    files: [file],
    into,
    // Several would all be called the same.
    name: files.length === 1 ? name : undefined,
    ticket,
    doing: plan.folder
      ? `Unpacking ${basename(file)}`
      : `${labelOf(plan.to)} from ${basename(file)}`,
  }))
}

/** The run’s words: "Turning 3 pictures into WebP", then what came of it. */
export function storyOf(one: string, several: string) {
  return {
    doing(call: MakingCall & { to: string }) {
      const { length } = pathsOf(call)
      return `Turning ${length > 1 ? `${length} ${several}` : one} into ${labelOf(call.to)}`
    },
    done: (_: unknown, { summary }: FunctionResult) => summary ?? 'Done',
  }
}
