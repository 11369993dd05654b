import {
  type By,
  badInput,
  blocked,
  inWords,
  lowerFirst,
  present,
  type TessaryError,
} from '#packages/contracts'
import { isBuiltin, norm } from '#packages/models'
import { studio } from '../../state/studio.ts'
import { REGISTRY } from '../models/registry.ts'
import { taskFor } from '../models/task-for.ts'
import { KIND_WORDS, kindOfOutput } from '../rules/kind-words.ts'
import type { ModelChoice } from '../types/ask.ts'
import type { MakingPart } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { OutputKind } from '../types/records.ts'
import { entryNamed } from './entry-named.ts'
import { rankFor } from './rank-for.ts'
import { studiosPick } from './studios-pick.ts'
import { unreachable } from './unreachable.ts'

const NO_THINKING = 'Studio’s models don’t take a thinking setting, so it works as usual'

/** Who does a part. Throws 400 for a model that can’t, 403 for one that can’t be reached. */
export function choose(
  part: MakingPart,
  kinds: readonly OutputKind[],
  by: By | undefined,
  models: readonly ModelEntry[],
): ModelChoice {
  const { helper, effort } = by ?? {}
  const name = by?.model?.trim()
  if (helper && !isBuiltin(helper)) throw helpersCant(part, helper)
  const choice = name
    ? { model: namedModel(part, kinds, name, models), by: 'you' as const }
    : usualModel(part, kinds, models)
  const notes = [choice.note, effort && NO_THINKING].filter(Boolean)
  return present({ ...choice, note: notes.join('. ') || undefined })
}

function helpersCant({ kind }: MakingPart, said: string): TessaryError {
  const helper = studio()
    .e.models.who.helpers()
    .find(({ id, name }) => [id, name].map(norm).includes(norm(said)))
  return badInput(
    `${helper?.name ?? said} can’t make ${KIND_WORDS[kind]}: Studio’s own models do this.`,
    {
      fix: `Leave by out for Studio’s pick, or name a model from models.find with kind ${kind}.`,
    },
  )
}

function namedModel(
  part: MakingPart,
  kinds: readonly OutputKind[],
  name: string,
  models: readonly ModelEntry[],
): ModelEntry {
  const entry = entryNamed(name, models)
  const makesIt = entry && kindOfOutput(entry.makes) === part.kind
  if (makesIt && taskFor(part, entry, kinds)) return entry
  const fitting = rankFor(part, models, kinds).map(({ model }) => model)
  if (makesIt) throw cant(part, entry.name, fitting)
  throw misnamed(part, name, entry, fitting)
}

/** Why a name can’t stand for a model that makes such things. */
function misnamed(
  part: MakingPart,
  name: string,
  entry: ModelEntry | undefined,
  fitting: readonly ModelEntry[],
): TessaryError {
  const { kind } = part
  const { who } = studio().e.models
  const by = { model: name }
  const worker = kind === 'text' ? who('*', 'writer', by) : who('studio', kind, by)
  const refused = 'refused' in worker ? badInput(worker.refused, { fix: worker.fix }) : undefined
  if (entry) {
    const makes = KIND_WORDS[kindOfOutput(entry.makes)]
    const fix = `Call models.find with kind ${kind}, or leave by out for Studio’s pick.`
    return refused ?? badInput(`${entry.name} makes ${makes}, not ${KIND_WORDS[kind]}.`, { fix })
  }
  const other = entryNamed(name, REGISTRY)
  if (other && kindOfOutput(other.makes) === kind) return unreachable(other)
  return refused ?? cant(part, 'name' in worker ? worker.name : name, fitting)
}

/** Whom the person set for this kind of work, where that model can do it, else Studio’s pick. */
function usualModel(
  part: MakingPart,
  kinds: readonly OutputKind[],
  models: readonly ModelEntry[],
): ModelChoice {
  const { kind, label } = part
  const model = studiosPick(part, models, kinds)
  if (!model) throw noneCan(part)
  const pick = { model, by: 'default' as const }
  if (kind === 'text') return pick

  const worker = studio().e.models.who('studio', kind)
  if ('refused' in worker) return pick
  if (worker.by !== 'set' || worker.id === 'auto') return { ...pick, note: worker.fellBack }
  const fitting = models.filter((entry) => taskFor(part, entry, kinds))
  const own = entryNamed(worker.id, fitting) ?? entryNamed(worker.model, fitting)
  if (own) return { model: own, by: 'set' }
  const note = `your default for ${KIND_WORDS[kind]}, ${worker.name}, can’t do ${lowerFirst(label)}, so Studio’s pick does it`
  return { ...pick, note }
}

function cant(part: MakingPart, name: string, fitting: readonly ModelEntry[]): TessaryError {
  if (fitting.length === 0) return noneCan(part)
  const names = inWords(fitting.map((model) => model.name))
  return badInput(
    `Studio can’t do ${lowerFirst(part.label)} with ${name}. The models that do: ${names}.`,
    { fix: 'Name one of those in by, or leave by out for Studio’s pick.' },
  )
}

function noneCan({ label }: MakingPart): TessaryError {
  return blocked(
    `None of your models can do ${lowerFirst(label)} yet.`,
    'Add one in Models, then ask again.',
  )
}
