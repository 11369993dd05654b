import type { Effort } from '#packages/contracts'
import type { ModelsCore } from '../../core/types.ts'
import { ON_PLAN } from '../../facts/on-plan.ts'
import { runParts } from '../../facts/run-id.ts'
import type { LibraryModel } from '../../library/types.ts'
import type { PillList, PillRow, RoleName, Worker } from '../types.ts'
import { listedRows } from './listed-rows.ts'
import { groupsOf, offRow, runRow, workerRow } from './pill-rows.ts'

/** What the pill and its neighbours read of the models core. */
export type PillModels = Pick<ModelsCore, 'ready' | 'library' | 'providers' | 'ledger' | 'who'>

const PLAN_ONLY = new Set(ON_PLAN.map(({ id }) => id))

/** How many of the rows are offered first. */
const MOST_USED = 5

/**
 * The model picker beside a composer: the text models that can do this work, each run a row, with
 * the one that does it when nothing is picked. Coding helpers’ rows are the caller’s to add.
 */
export async function pillModels(models: PillModels, { app, role }: RoleName): Promise<PillList> {
  await models.ready({ makes: 'text' })
  const rows = rowsOf(models)
  if (rows.every((row) => row.off)) rows.unshift(...(await listedRows(models)))
  const answer = models.who(app, role)
  const worker = 'refused' in answer ? undefined : answer
  if (worker && worker.kind !== 'helper' && !rows.some((row) => row.id === worker.id)) {
    rows.unshift(workerRow(worker, models.providers))
  }

  const running = rows.filter((row) => !row.off)
  const shipped = () => models.library.forRole('agent')?.id ?? running[0]?.id ?? ''
  const usual = worker ? rowOf(worker) : shipped()
  for (const row of rows) if (row.id === usual) row.default = true

  const pick = rows.find((row) => row.default) ?? running[0]
  const effort = effortOn(pick, pick?.id === usual ? worker : undefined)
  return {
    models: rows,
    groups: groupsOf(rows),
    mostUsed: mostUsed(usual, running, models),
    pick: { model: pick?.id ?? '', ...(effort && { effort }) },
  }
}

/** In library order: a row for each run of a model, or one that says why it can’t run. */
function rowsOf({ library, providers }: PillModels) {
  const offered = library
    .runs({ section: 'text' })
    .filter((run) => providers.def(run.kind)?.role !== 'agent')
  const runs = Map.groupBy(offered, (run) => run.model)
  return library
    .all()
    .filter(speaks)
    .flatMap((model) => {
      const own = runs.get(model.id)?.map(runRow)
      if (own) return own
      return model.pick || !PLAN_ONLY.has(model.id) ? [offRow(model, library, providers)] : []
    })
}

function speaks({ section, tools, makes }: LibraryModel) {
  return section === 'text' && tools !== false && makes.includes('words')
}

/** The usual row, then what ran most this month and still can. */
function mostUsed(usual: string, running: PillRow[], { ledger }: PillModels) {
  const used = [...ledger.byModel()]
    .sort(([, a], [, b]) => b.runs - a.runs)
    .map(([model]) => {
      const row =
        running.find(({ id }) => id === model) ??
        running.find(({ run }) => run && runParts(run)?.model === model)
      return row?.id ?? ''
    })
  return [...new Set([usual, ...used])].filter(Boolean).slice(0, MOST_USED)
}

/** The row of a worker, also where the caller added the helpers’ rows. */
export function rowOf({ kind, id, helper, model }: Worker) {
  return kind === 'helper' ? `${helper ?? id.split('/')[0]}/${model}` : id
}

/** The worker’s own effort where the row offers it, else the row’s usual one. */
export function effortOn(row: PillRow | undefined, worker: Worker | undefined) {
  const effort = worker?.effort
  const offered: readonly Effort[] | undefined = row?.efforts
  return effort && (offered?.includes(effort) ?? true) ? effort : row?.effort
}
