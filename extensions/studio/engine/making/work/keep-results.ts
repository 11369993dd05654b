import { existsSync } from 'node:fs'
import {
  badInput,
  count,
  type FunctionContext,
  type FunctionResult,
  type ThingRef,
} from '#packages/contracts'
import { mark } from '../../actions/mark.ts'
import { idOf } from '../../library/item-of.ts'
import { library } from '../../library/library.ts'
import { absOf } from '../../state/paths.ts'
import { getOutput } from '../records/lookups.ts'
import { keepOutput } from '../runner/keep-output.ts'

interface Where {
  to?: 'library' | 'stash'
  shelf?: string
}

/** Keeps results as items of the Library, or on the Stash. */
export async function keepResults(
  results: readonly string[],
  { to, shelf }: Where,
  { run }: Pick<FunctionContext, 'run'>,
): Promise<FunctionResult> {
  const stash = to === 'stash'
  const items: ThingRef[] = []
  for (const id of new Set(results.map(idOf))) {
    const item = await keepResult(id, { stash, shelf })
    run.made(item)
    items.push(item)
  }
  const [first] = items
  const single = items.length === 1 && first
  const what = single ? `“${single.title}”` : count(items.length, 'result')
  return {
    summary: `${stash ? 'In the Stash' : 'Kept in the Library'}: ${what}`,
    made: items,
    open: single ? single.open : '#/studio/library',
    data: { items: items.map((item) => idOf(item.id)) },
  }
}

async function keepResult(id: string, place: { stash: boolean; shelf?: string }) {
  const output = getOutput(id)
  if (!output) throw badInput('That result isn’t there any more.')
  if (output.kind === 'text') {
    throw badInput('Text results can’t be kept in the Library: copy the words instead.')
  }
  const isThere = output.path !== undefined && existsSync(absOf(output.path))
  const item = isThere ? await keepOutput(id, place) : undefined
  if (!item) throw badInput('That result’s file is missing.')
  await putWhere(idOf(item.id), place)
  return item
}

/** One that was kept before may lie on the other of the two, or on another shelf. */
async function putWhere(id: string, { stash, shelf }: { stash: boolean; shelf?: string }) {
  const item = library().get(id)
  if (!item || ((item.state === 'stash') === stash && (!shelf || item.shelf === shelf))) return
  await mark([id], { stash, shelf: shelf || `Made in Studio · ${item.made?.name}` })
}
