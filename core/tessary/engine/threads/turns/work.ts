import { type Caller, isRecord, present } from '#packages/contracts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { ThreadWork } from '../../types/threads.ts'
import type { Built } from './built.ts'

const TESSARY: Caller = { origin: 'app', app: 'tessary' }

/** The work of a 3D task with its model’s card, and the path of its still picture. */
export async function workOf(
  { e }: FeatureState,
  id: string,
): Promise<{ work: ThreadWork; still?: string } | undefined> {
  const task = e.tasks.get(id)
  const model = /^#\/threed\/([^?#/]+)/.exec(task?.open ?? '')?.[1]
  if (task?.app !== 'threed' || !model || !e.registry.get('threed.read_model')) return undefined
  const { data } = await e.dispatch('threed.read_model', { model }, TESSARY)
  if (!isRecord(data) || !isRecord(data.card)) return undefined

  const { card, files } = data
  const title = String(card.name ?? task.title)
  const path = isRecord(files) && typeof files.still === 'string' ? files.still : undefined
  const state = task.state === 'waiting' ? 'working' : task.state
  const still = path ? { ref: `task.${id}`, alt: title } : undefined
  const canStop = state === 'working'
  const work = present({ task: id, app: task.app, title, state, card, still, canStop })
  return present({ work, still: path })
}

/** The turns with what their tasks do now; without those whose task shows nothing. */
export async function withWork(n: FeatureState, turns: readonly Built[]): Promise<Built[]> {
  const shown = await Promise.all(
    turns.map(async (built) => {
      if (!built.task) return built
      const { work } = (await workOf(n, built.task)) ?? {}
      if (!work) return []
      const { id, at, by } = built.turn
      const ended = n.e.tasks.get(built.task)?.ended ?? 0
      const upd = work.state === 'working' ? n.sw.now() : Math.max(built.upd, ended)
      return { ...built, turn: { id, at, by, work }, upd }
    }),
  )
  return shown.flat()
}
