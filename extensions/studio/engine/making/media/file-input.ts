import type { PreparedInput } from '../../types/input.ts'

/** An attachment that is a file. */
export type FileInput = PreparedInput & { path: string }

export interface PrepWork {
  /** The run’s folder. */
  work: string
  signal?: AbortSignal
}

export function hasFile(input: PreparedInput): input is FileInput {
  return Boolean(input.path)
}

/** What the prompt may call it: "@1" by its place, and "@3.1" for a result. */
export function promptNames({ index, label, ref }: PreparedInput): string[] {
  return [
    ...(index === undefined ? [] : [`@${index + 1}`]),
    // A file called "@1" would take the place of the first.
    ...(ref.kind === 'output' && label.startsWith('@') ? [label] : []),
  ]
}
