import { notBuilt } from '../../not-built.ts'

/** Answers a file’s bytes, or the range that is asked. `file` is its full path, `path` that in the Lab. */
export async function mediaResponse(
  file: string,
  path: string,
  range?: string | null,
): Promise<Response> {
  return notBuilt('a file’s bytes', file, path, range)
}
