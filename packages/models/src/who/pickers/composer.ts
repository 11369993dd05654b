import { type By, EFFORTS } from '#packages/contracts'
import type { ComposerPicks, PillList, RoleName, UsualPick, Worker } from '../types.ts'
import { modelOfHelper } from '../words/lines.ts'
import { effortOn, type PillModels, pillModels, rowOf } from './pill.ts'

/** Who does the work when nothing is picked; `list` may hold rows that the caller added. */
export function usualOf(
  { who }: Pick<PillModels, 'who'>,
  app: string,
  role: string,
  list?: PillList,
): UsualPick {
  const worker = who(app, role)
  if ('refused' in worker) {
    return {
      model: '',
      name: 'Nobody now',
      runner: 'Nobody now',
      tier: '',
      refused: worker.refused,
    }
  }
  const model = rowOf(worker)
  const row = list?.models.find(({ id }) => id === model)
  const effort = effortOn(row, worker)
  const own =
    worker.kind === 'helper' ? `${worker.provider} · ${modelOfHelper(worker)}` : worker.name
  return {
    model,
    ...(effort && { effort }),
    name: row?.name ?? own,
    runner: runnerWords(worker),
    tier: who.tierWords(worker),
  }
}

export function runnerWords({ kind, provider, name }: Worker) {
  return kind === 'helper' ? provider : `Built-in on ${name}`
}

/** A composer’s picker, with the pick that was kept for it. */
export async function composerPicks(
  models: PillModels,
  { app, role }: RoleName,
  kept?: By | null,
): Promise<ComposerPicks> {
  const list = await pillModels(models, { app, role })
  const usual = usualOf(models, app, role, list)
  const { model, helper, effort } = kept ?? {}
  const row = model && !helper ? list.models.find(({ id }) => id === model) : undefined
  const picked = row?.id ?? (effort && usual.model)
  return {
    models: list,
    usual,
    by: kept && (model || helper || effort) ? kept : null,
    pick: picked === undefined ? null : { model: picked, ...(effort && { effort }) },
  }
}

/** A pick from outside, as much of it as can be used; null when that is nothing. */
export function pickByOf(value: unknown): By | null {
  if (typeof value !== 'object' || value === null) return null
  const pick = value as Record<string, unknown>
  const model = trimmedText(pick.model, 200)
  const helper = trimmedText(pick.helper, 60)
  const effort = EFFORTS.find((word) => word === pick.effort)
  if (!model && !helper && !effort) return null
  return { ...(model && { model }), ...(helper && { helper }), ...(effort && { effort }) }
}

function trimmedText(value: unknown, most: number) {
  return typeof value === 'string' ? value.trim().slice(0, most) : ''
}
