import { notBuilt } from '../state/not-built.ts'

/** The first rows of a table file; none when it can’t be read. */
export async function firstRows(file: string, most = 5): Promise<unknown[]> {
  return notBuilt('firstRows', file, most)
}
