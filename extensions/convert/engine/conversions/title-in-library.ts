import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'

/** The title of the Library’s item that a file is. Never rejects. */
export async function titleInLibrary(
  ctx: FunctionContext,
  path: string,
): Promise<string | undefined> {
  return notBuilt('titleInLibrary', ctx, path)
}
