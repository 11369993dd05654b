import { z } from 'zod'
import { type By, EFFORTS } from '#packages/contracts'
import { soundRows } from '../../core/sound-rows.ts'
import { storage } from '../../core/storage.ts'
import { runParts } from '../../facts/run-id.ts'
import { helperModelIn, isBuiltin } from '../choice/helper-models.ts'
import type { DefaultRow, HelperInfo, RoleRow, WhoDeps } from '../types.ts'
import { whatOf } from './roles.ts'

const name = z.string().optional()
const SOUND = z.looseObject({
  by: z.looseObject({ model: name, helper: name, effort: z.enum(EFFORTS).optional() }),
})

/**
 * Whom the person set for each role. A model is kept as the run it took, its connection named;
 * picks that are older than that get theirs when they are read and only one run can be meant.
 */
export function keptDefaults(
  { store, library, note, log }: Pick<WhoDeps, 'store' | 'library' | 'note' | 'log'>,
  helpers: () => HelperInfo[],
) {
  const home = store.open(storage)
  const table = home.oneFile(home.index.models_defaults, home.files.own(), 'defaults.json')
  const stored = table.all()
  const rows = soundRows(stored, SOUND, { file: 'defaults.json', log })

  function put(row: DefaultRow) {
    table.put(row)
    rows.set(row.id, row)
  }

  /** The pick with its model as a run id; the very same one when nothing is to be changed. */
  function asRun(by: By, whose: string, house = false): By {
    const model = by.model?.trim()
    if (!model || (by.helper && !isBuiltin(by.helper))) return by
    if (runParts(model) || helperModelIn(model, helpers())) return by
    const run = house ? library.houseRun(model) : onlyRunOf(model)
    if (!run) return by
    note?.(`${whose}’s pick kept as ${run.name} through ${run.providerName}`)
    return { ...by, model: run.id }
  }

  function onlyRunOf(said: string) {
    const model = library.resolve(said)
    if (!model) return undefined
    const runs = library.runs({ section: model.section }).filter((run) => run.model === model.id)
    return runs.length === 1 ? runs[0] : undefined
  }

  return {
    asRun,
    get(row: RoleRow): By | undefined {
      const defaultRow = rows.get(defaultId(row))
      if (!defaultRow || row.builtin === 'threed' || row.builtin === false) return defaultRow?.by
      const by = asRun(defaultRow.by, whatOf(row), row.house)
      if (by !== defaultRow.by) put({ ...defaultRow, by })
      return by
    },
    set(row: RoleRow, by: By) {
      const { app, role } = row
      put({ id: defaultId(row), app, role, by, at: store.now() })
    },
    remove(row: RoleRow) {
      table.del(defaultId(row))
      rows.delete(defaultId(row))
    },
    clear() {
      table.clear()
      rows.clear()
    },
  }
}

function defaultId({ app, role }: RoleRow) {
  return `${app}/${role}`
}
