import { type FunctionResult, present } from '#packages/contracts'
import { isProgramId, toolById } from '../../../catalogue/tools.ts'
import { addedWords, managerName } from '../../../catalogue/words.ts'
import { inventory } from '../../tools/inventory.ts'

/** Which tools and programs of the catalogue this computer has, and how each came. */
export async function runReadInventory({
  again: isAgain,
}: {
  again?: boolean
}): Promise<FunctionResult> {
  const { at, tools, managers } = await inventory(isAgain)
  const here = tools.filter((tool) => tool.found)
  const counts = new Map<string, number>()
  for (const { how } of here) {
    const words = addedWords({ id: '', version: '', how })
    counts.set(words, (counts.get(words) ?? 0) + 1)
  }
  const ways = [...counts].map(([words, n]) => `${n} ${words}`).join(', ')
  const silent = managers.filter(({ ok }) => !ok).map(({ manager }) => managerName(manager))
  const summary = [
    `${here.length} of the catalogue’s tools and programs on this device`,
    ways && `: ${ways}`,
    silent.length > 0 ? ` (${silent.join(', ')} didn’t answer)` : '',
  ]
  return {
    summary: summary.join(''),
    data: {
      at,
      tools: here.map(({ id, version, how, where, via }) =>
        present({
          id,
          name: toolById(id)?.name ?? id,
          version,
          how,
          where,
          via,
          program: isProgramId(id) || undefined,
        }),
      ),
      managers,
    },
  }
}
