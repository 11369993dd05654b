import type { OutputKind } from '../making/types/records.ts'
import { notBuilt } from '../state/not-built.ts'
import type { FileFacts } from '../types/input.ts'

/** Measures a file that a model delivered, and writes the thumbnail of its result. */
export async function describeFile(
  kind: OutputKind,
  file: string,
  output: string,
): Promise<FileFacts> {
  return notBuilt('describeFile', kind, file, output)
}
