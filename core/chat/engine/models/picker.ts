import type { Effort } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { PillList } from '#packages/models'
import type { ChatProviders } from './providers.ts'

/** The model picker with the effort that the person last chose for each model. */
export interface RememberedPick extends PillList {
  remembered: Record<string, Effort>
}

/** The settings key of the effort last chosen for each model. */
export const EFFORTS_KEY = 'chat.efforts'

/** The chat’s model picker, with the effort that the person last chose for its model. */
export async function withMemory(
  { store }: Pick<Engine, 'store'>,
  providers: Pick<ChatProviders, 'chatModels'>,
): Promise<RememberedPick> {
  const list = await providers.chatModels()
  const remembered = store.settings.get<Record<string, Effort>>(EFFORTS_KEY, {})
  const { model, effort: usual } = list.pick
  const offered: readonly Effort[] = list.models.find(({ id }) => id === model)?.efforts ?? []
  const effort = offered.find((one) => one === remembered[model]) ?? usual
  return { ...list, pick: { model, ...(effort ? { effort } : {}) }, remembered }
}
