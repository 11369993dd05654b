import { badInput, present, TessaryError } from '#packages/contracts'
import type { HelperId, HelperMode } from '#packages/helpers'
import { DRIVEN, defaultModel, helperName, levelsOf, modelsOf } from '../assistants/models.ts'
import { lastLook } from '../assistants/seen.ts'
import { code } from '../bound.ts'
import type { CodeProject, GivenPicks, HelperPicks, Place, ProjectPicks } from '../types.ts'
import { folderOf } from './paths.ts'

const MODES: readonly string[] = ['plan', 'edit', 'full']
const PLACES: readonly string[] = ['here', 'cloud']

/** Only what was picked: the rest follows the helpers as they change. */
interface KeptPicks {
  mode?: HelperMode
  dirs?: string[]
  /** For good. */
  full?: true
  place?: Place
  helpers?: Partial<Record<HelperId, { model?: string; effort?: string }>>
}

export function projectPicks({ id }: Pick<CodeProject, 'id'>): ProjectPicks {
  const { mode = 'edit', dirs = [], full = false, place = 'here', helpers = {} } = keptPicks(id)
  const models = DRIVEN.map((helper) => {
    const { model, effort } = helpers[helper] ?? {}
    const runs = model !== undefined && stillRuns(helper, model)
    return [helper, present({ model: runs ? model : defaultModel(helper), effort })]
  })
  return { mode, dirs, full, place, models: Object.fromEntries(models) }
}

export function picksFor(project: Pick<CodeProject, 'id'>, helper: HelperId): HelperPicks {
  const { models, mode, dirs, place } = projectPicks(project)
  return { ...models[helper], mode, dirs, place }
}

/** Keeps nothing when one of the picks is refused. */
export function remember(
  project: CodeProject,
  helper: HelperId,
  { model, effort, mode, dirs, place, confirm = false }: GivenPicks,
): ProjectPicks {
  const next = keptPicks(project.id)
  if (model !== undefined) mustRun(helper, model)
  if (typeof effort === 'string') mustTake(helper, effort)
  if (model !== undefined || effort !== undefined) {
    const last = next.helpers?.[helper] ?? {}
    const picked = present({
      model: model ?? last.model,
      effort: effort === null ? undefined : effort || last.effort,
    })
    next.helpers = { ...next.helpers, [helper]: picked }
  }
  if (mode !== undefined) {
    if (!isMode(mode)) throw badInput('Mode is Plan, Edit or Full.')
    if (mode === 'full' && !next.full) {
      if (!confirm) throw fullNeedsPress(helper)
      next.full = true
    }
    next.mode = mode
  }
  if (dirs) {
    const folders = dirs.filter((dir) => dir.trim()).map((dir) => folderOf(dir, project))
    next.dirs = folders.length > 0 ? [...new Set(folders)] : undefined
  }
  if (place !== undefined) {
    if (!isPlace(place)) throw badInput('Where it runs is Here or Claude’s cloud.')
    next.place = place
  }
  code().state.set(keyOf(project.id), present(next))
  return projectPicks(project)
}

/** When the project is removed for good. */
export function forgetPicks(project: string): void {
  code().state.del(keyOf(project))
}

function keptPicks(project: string): KeptPicks {
  return code().state.get<KeptPicks>(keyOf(project), {})
}

function keyOf(project: string) {
  return `picks.${project}`
}

/** Until the helpers were looked at, a model that only the installed program knows counts as there. */
function stillRuns(helper: HelperId, model: string) {
  return !lastLook().look || modelsOf(helper).some(({ id }) => id === model)
}

function mustRun(helper: HelperId, model: string) {
  const models = modelsOf(helper)
  if (models.some(({ id }) => id === model)) return
  const name = DRIVEN.flatMap((id) => modelsOf(id)).find(({ id }) => id === model)?.name ?? model
  const names = models.map(({ name }) => name).join(', ')
  throw badInput(`${name} isn’t one of this helper’s models. It runs ${names}.`)
}

function mustTake(helper: HelperId, effort: string) {
  const levels = levelsOf(helper)
  if (levels.length === 0 || levels.includes(effort)) return
  const last = levels.at(-1)
  const words = levels.length > 1 ? `${levels.slice(0, -1).join(', ')} or ${last}` : last
  throw badInput(`This helper’s effort is ${words}.`)
}

function fullNeedsPress(helper: HelperId) {
  return new TessaryError(
    `Full: ${helperName(helper)} changes files, runs commands and uses the network without asking, outside the project too.`,
    { fix: 'Press Use Full to take it in this project.', status: 409 },
  )
}

function isMode(mode: string): mode is HelperMode {
  return MODES.includes(mode)
}

function isPlace(place: string): place is Place {
  return PLACES.includes(place)
}
