import { z } from 'zod'
import type { FunctionContext } from '#packages/contracts'
import type { GivenFile } from '../edits/fonts.ts'
import { bytesOf } from './bytes-of.ts'

export const filesInput = z.array(
  z.object({
    name: z.string(),
    data: z.string().optional().describe('base64'),
    path: z.string().optional(),
  }),
)

export type SentFile = z.output<typeof filesInput>[number]

/** The files as they are to be read; one that names neither its bytes nor a place is left out. */
export function filesIn(files: readonly SentFile[]): GivenFile[] {
  return files.flatMap(({ name, data, path }): GivenFile[] => {
    if (data !== undefined) return [{ name, bytes: bytesOf(data) }]
    return path === undefined ? [] : [{ name, path }]
  })
}

/** Has a call read only what its caller may read. */
export function placedFiles(
  files: readonly SentFile[] | undefined,
  { pathFor }: Pick<FunctionContext, 'pathFor'>,
): SentFile[] | undefined {
  return files?.map((file) =>
    file.path === undefined ? file : { ...file, path: pathFor(file.path, { reads: true }) },
  )
}
