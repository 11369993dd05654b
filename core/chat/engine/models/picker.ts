import { type Effort, present } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { type PillList, pillModels } from '#packages/models'
import { FOR_AGENT } from './chat-model.ts'

/** The model picker with the effort that the person last chose for each model. */
export interface RememberedPick extends PillList {
  remembered: Record<string, Effort>
}

/** The settings key of the effort last chosen for each model. */
export const EFFORTS_KEY = 'chat.efforts'

/** The chat’s model picker, with the effort that the person last chose for its model. */
export async function withMemory({
  models,
  store,
}: Pick<Engine, 'models' | 'store'>): Promise<RememberedPick> {
  const list = await pillModels(models, FOR_AGENT)
  const remembered = store.settings.get<Record<string, Effort>>(EFFORTS_KEY, {})
  const { model, effort: usual } = list.pick
  const offered: readonly Effort[] = list.models.find(({ id }) => id === model)?.efforts ?? []
  const effort = offered.find((one) => one === remembered[model]) ?? usual
  return { ...list, pick: present({ model, effort }), remembered }
}
