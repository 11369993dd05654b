import { type By, TessaryError } from '#packages/contracts'
import { type Choosing, refusal } from './choice/choosing.ts'
import { isBuiltin, usualModel } from './choice/helper-models.ts'
import { helperStates } from './choice/helper-states.ts'
import { workerOnRun } from './choice/named-model.ts'
import { workerFor } from './choice/worker-for.ts'
import { keptDefaults } from './roles/defaults.ts'
import { ROLES, roleIn, rolesWith } from './roles/roles.ts'
import { startingWork } from './start-work.ts'
import type { Refusal, Who, WhoDeps, Worker } from './types.ts'
import { find, KINDS } from './words/found.ts'
import { signatureLine } from './words/lines.ts'
import { tierWords } from './words/prices.ts'
import { spendRefusal } from './words/spend-refusal.ts'

/** Who does each app’s work, from what is connected, ready and set at the moment it is asked. */
export function whoOf(deps: WhoDeps): Who {
  const { library, ledger, providers, shelf } = deps
  let rows = rolesWith([])
  const roleOf = (app: string, role: string) => roleIn(rows, app, role)
  const helpers = () => deps.helpers?.list() ?? []
  const states = helperStates(deps)
  const defaults = keptDefaults(deps, helpers)
  const helperState = states.of
  const choosing: Choosing = { library, ledger, providers, helpers, helperState, roleOf, who }

  function who(app: string, role: string, by: By = {}): Worker | Refusal {
    const row = roleOf(app, role)
    return row ? workerFor(choosing, row, by, defaults.get(row)) : noSuchWork(app, role)
  }

  function must(app: string, role: string, by?: By) {
    const worker = who(app, role, by)
    if ('refused' in worker) {
      throw new TessaryError(worker.refused, { fix: worker.fix, status: 400 })
    }
    return worker
  }

  function setDefault(app: string, role: string, by?: By | null) {
    const row = roleOf(app, role)
    if (row?.app !== app) return noSuchWork(app, role)
    if (!by?.model && !by?.helper && !by?.effort) {
      defaults.remove(row)
      return undefined
    }
    const worker = who(app, role, by)
    if ('refused' in worker) return worker
    // A bare name may mean another worker tomorrow, and one that is paid: what was answered is kept.
    const byName = by.model && (!by.helper || isBuiltin(by.helper))
    const settled = byName && row.builtin !== 'threed' && worker.id !== 'auto'
    defaults.set(row, settled ? { ...by, model: worker.id } : by)
    return worker
  }

  const refusalOf: Who['refusal'] = (...asked) => spendRefusal(choosing, ...asked)
  const defaultFor = (role: string) => {
    const row = roleOf('*', role)
    return row && defaults.get(row)
  }

  const members: Pick<Who, keyof Who> = {
    ...startingWork({ ledger, must, refusal: refusalOf, refresh: states.refresh }),
    must,
    refusal: refusalOf,
    kinds: KINDS,
    find: (...asked) => find(choosing, ...asked),
    tierWords,
    says: (app, role) => signatureLine(choosing, app, role),
    candidates(app, role, runs) {
      const row = roleOf(app, role)
      if (!row) return runs.map(() => noSuchWork(app, role))
      if (row.builtin === 'threed' || row.builtin === false) {
        return runs.map(({ id }) => who(app, role, { model: id }))
      }
      return runs.map((run) => workerOnRun(choosing, { row, by: {}, from: 'you' }, run))
    },
    runFor(app, role) {
      const worker = who(app, role)
      return 'refused' in worker || worker.kind === 'helper' ? undefined : worker.id
    },
    defaultFor,
    modelFor: (role) => defaultFor(role)?.model,
    helpers,
    helperState,
    usualFor(app, role, id) {
      const row = roleOf(app, role)
      const helper = helpers().find((one) => one.id === id)
      return row && helper && usualModel(helper, row)?.id
    },
    refresh: states.refresh,
    stop: states.stop,
    roles: () => rows,
    roleOf,
    declare(agents) {
      rows = rolesWith(agents, ROLES)
    },
    house: (app, role) => roleOf(app, role)?.house === true,
    defaults: (app) =>
      rows
        .filter((row) => !app || row.app === app || row.app === '*')
        .map((row) => ({
          app: row.app,
          role: row.role,
          label: row.label,
          section: row.section,
          helpers: row.helpers ?? [],
          builtin: row.builtin !== false,
          local: row.local === true,
          ...(row.house && { house: true }),
          set: defaults.get(row) ?? null,
          worker: who(row.app, row.role),
        })),
    setDefault,
    asRun: (by, whose) => defaults.asRun(by, whose),
    yours: (app, role) =>
      roleOf(app, role)?.section === 'decision' ? (shelf?.classifiers() ?? []) : [],
    clear: defaults.clear,
  }
  return Object.assign(who, members)
}

function noSuchWork(app: string, role: string) {
  return refusal(`${app} has no work called ${role}.`)
}
