import { z } from 'zod'
import { missing } from '#packages/contracts'
import { PRESS } from '#packages/engine'
import { convertState } from '../state/convert-state.ts'

const ITEM = 'studio.item'

const FACTS = z.object({
  file: z.string(),
  name: z.string().optional(),
  title: z.string().optional(),
})

/** The file of a thing that the Library handed over. */
export async function fromLibrary(id: string) {
  const { e } = convertState()
  const thing = e.things.get(id)
  if (thing?.app !== 'studio' || !e.registry.get(ITEM)) throw gone()
  const { state, data } = await e.dispatch(ITEM, { item: id.replace(/^studio:/, '') }, PRESS)
  const facts = FACTS.safeParse(data).data
  if (state !== 'done' || !facts) throw gone()
  const { file, name, title } = facts
  return { path: file, name: name || title || thing.title, from: 'library' }
}

const gone = () => missing('That isn’t in the Library any more.')
