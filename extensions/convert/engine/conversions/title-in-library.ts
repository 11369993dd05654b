import { parse } from 'node:path'
import type { FunctionContext } from '#packages/contracts'
import { inLibrary } from './into-for.ts'
import { itemFacts } from './item-facts.ts'

/** The title of the Library’s item that a file is. Never rejects. */
export async function titleInLibrary(
  ctx: FunctionContext,
  path: string,
): Promise<string | undefined> {
  return inLibrary(path) ? (await itemFacts(ctx, parse(path).name)).title : undefined
}
