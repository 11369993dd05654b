import { type By, TessaryError } from '#packages/contracts'
import { type Choosing, refusal, withoutHelpers } from './choice/choosing.ts'
import { helperModelIn, helperNamed, isBuiltin, usualModel } from './choice/helper-models.ts'
import { helperStates } from './choice/helper-states.ts'
import { helperWorkers } from './choice/helper-worker.ts'
import { modelWorkers } from './choice/named-model.ts'
import { shippedRule } from './choice/shipped.ts'
import { threedWorkers } from './choice/threed-worker.ts'
import { keptDefaults } from './roles/defaults.ts'
import { ROLES, roleIn, rolesWith, whatOf } from './roles/roles.ts'
import { startingWork } from './start-work.ts'
import type { Refusal, RoleRow, Who, WhoDeps, Worker } from './types.ts'
import { whoWords } from './words/words.ts'

/** Who does each app’s work, from what is connected, ready and set at the moment it is asked. */
export function whoOf(deps: WhoDeps): Who {
  const { library, ledger, providers, shelf } = deps
  let rows = rolesWith([])
  const roleOf = (app: string, role: string) => roleIn(rows, app, role)
  const helpers = () => deps.helpers?.list() ?? []
  const states = helperStates(deps)
  const kept = keptDefaults(deps, helpers)

  const reads = { library, ledger, providers, roleOf, helpers, helperState: states.of }
  const words = whoWords({ ...reads, who })
  const choosing: Choosing = { ...reads, words }
  const helperWorker = helperWorkers(choosing)
  const modelWorker = modelWorkers(choosing, helperWorker)
  const threedWorker = threedWorkers(choosing)
  const { builtinDefault, shipped } = shippedRule(choosing, helperWorker, modelWorker)

  function who(app: string, role: string, by: By = {}): Worker | Refusal {
    const row = roleOf(app, role)
    if (!row) return noSuchWork(app, role)
    if (row.builtin === 'threed') return threedWorker(row, by, () => kept.get(row))
    return named(row, by) ?? fromDefault(row, by) ?? shipped(row, by)
  }

  /** Whom the call itself names. */
  function named(row: RoleRow, by: By): Worker | Refusal | undefined {
    const { helper: said, model } = by
    if (said && !isBuiltin(said)) {
      const helper = helperNamed(said, helpers())
      return helper ? helperWorker(row, helper, model, by, 'you') : noSuchHelper(said)
    }
    if (!said) return model ? modelWorker(row, model, by, 'you') : undefined
    if (row.builtin === false) return modelWorker(row, model || 'built-in', by, 'you')
    const own = withoutHelpers(row)
    return model ? modelWorker(own, model, by, 'you') : builtinDefault(own, by, 'you')
  }

  /** Whom the person set; a default that can’t run now is refused, never passed over. */
  function fromDefault(row: RoleRow, by: By): Worker | Refusal | undefined {
    const set = kept.get(row)
    if (!set?.helper && !set?.model) return undefined
    const wanted = { ...set, effort: by.effort ?? set.effort }
    const worker = set.helper
      ? named(row, wanted)
      : modelWorker(row, set.model ?? '', wanted, 'set')
    if (!worker) return undefined
    if (!('refused' in worker)) return { ...worker, by: 'set' }
    const fix = worker.fix?.replace(/(^|, or )leave by out.*$/is, '.').replace(/^\.$/, '')
    return refusal(
      `Your default for ${whatOf(row)}, ${nameOf(set)}, can’t run now. ${worker.refused}`,
      `${fix ? `${fix} ` : ''}Or pick another in Settings › Models › Defaults.`,
    )
  }

  function nameOf({ helper, model = '' }: By) {
    if (helper) return helperNamed(helper, helpers())?.name ?? helper
    const own = helperModelIn(model, helpers())?.helper
    return (own ?? library.run(model) ?? library.resolve(model))?.name ?? model
  }

  function noSuchHelper(said: string) {
    const known = helpers().map(({ id, name }) => `${name} (${id})`)
    return refusal(
      `There is no helper called “${said}”. The Tessary drives ${known.join(' and ') || 'none yet'}.`,
      'Leave by out for the default.',
    )
  }

  function setDefault(app: string, role: string, by?: By | null) {
    const row = roleOf(app, role)
    if (row?.app !== app) return noSuchWork(app, role)
    if (!by?.model && !by?.helper && !by?.effort) {
      kept.remove(row)
      return undefined
    }
    const worker = who(app, role, by)
    if ('refused' in worker) return worker
    // A bare name may mean another worker tomorrow, and one that is paid: what was answered is kept.
    const byName = by.model && (!by.helper || isBuiltin(by.helper))
    const settled = byName && row.builtin !== 'threed' && worker.id !== 'auto'
    kept.set(row, settled ? { ...by, model: worker.id } : by)
    return worker
  }

  function must(app: string, role: string, by?: By) {
    const worker = who(app, role, by)
    if ('refused' in worker) {
      throw new TessaryError(worker.refused, { fix: worker.fix, status: 400 })
    }
    return worker
  }

  const members: Pick<Who, keyof Who> = {
    kinds: words.kinds,
    find: words.find,
    tierWords: words.tierWords,
    says: words.says,
    refusal: words.refusal,
    must,
    ...startingWork({ ledger, must, refusal: words.refusal, refresh: states.refresh }),
    runFor(app, role) {
      const worker = who(app, role)
      return 'refused' in worker || worker.kind === 'helper' ? undefined : worker.id
    },
    modelFor(role) {
      const row = roleOf('*', role)
      return row && kept.get(row)?.model
    },
    helpers,
    helperState: states.of,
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
          set: kept.get(row) ?? null,
          worker: who(row.app, row.role),
        })),
    setDefault,
    asRun: (by, whose) => kept.asRun(by, whose),
    yours: (app, role) =>
      roleOf(app, role)?.section === 'decision' ? (shelf?.classifiers() ?? []) : [],
    clear: kept.clear,
  }
  return Object.assign(who, members)
}

function noSuchWork(app: string, role: string) {
  return refusal(`${app} has no work called ${role}.`)
}
