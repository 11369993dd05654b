import { upperFirst } from '#packages/contracts'
import { type HelperId, type HelperModel, helperOf, type TakenModel } from '#packages/helpers'
import { code } from '../bound.ts'
import type { ShownModel } from '../types.ts'
import { type DetectedHelper, lastLook } from './seen.ts'

/** The helpers that Code has work done by, in the order in which it shows them. */
export const DRIVEN: readonly HelperId[] = ['claude-code', 'codex']

export function driven(id: string): id is HelperId {
  return (DRIVEN as readonly string[]).includes(id)
}

export function helperName(id: HelperId): string {
  return id === 'codex' ? 'Codex' : 'Claude Code'
}

/** What the installed program runs, as far as it tells; else what is known of the helper. */
export function modelsOf(id: HelperId, list = lastLook().look?.list): ShownModel[] {
  const helper = foundIn(list, id)
  const running = helper?.bin ? code().e.helpers.modelsNow(id, helper.bin) : undefined
  if (running?.live) return running.models.map(shownModel)

  const table = code().e.helpers.drivers[id]?.MODELS ?? []
  const usual = table.map(shownModel)
  const { models: named = [], all = false } = helper?.read ?? {}
  if (named.length === 0) return usual
  const own = named.map((model) => namedModel(model, table, usual))
  const models = all ? own : [...usual, ...own]
  return models.filter(({ id }, at) => models.findIndex((model) => model.id === id) === at)
}

/** Empty: any level passes. */
export function levelsOf(id: HelperId, list = lastLook().look?.list): string[] {
  return foundIn(list, id)?.read?.efforts ?? [...(helperOf(id)?.efforts?.levels ?? [])]
}

/** The one that the person set for Code’s work, else the helper’s usual one. */
export function defaultModel(id: HelperId): string {
  const models = modelsOf(id)
  const worker = code().e.models.who('code', 'changes')
  const set = 'refused' in worker || worker.helper !== id ? undefined : worker.model
  const model =
    models.find((model) => model.id === set) ?? models.find(({ usual }) => usual) ?? models[0]
  return model?.id ?? ''
}

function foundIn(list: readonly DetectedHelper[] | undefined, id: HelperId) {
  return list?.find((helper) => helper.id === id)
}

/** A model by the name that the program has for it. */
function namedModel(
  { cli, name, line }: TakenModel,
  table: readonly HelperModel[],
  listed: readonly ShownModel[],
): ShownModel {
  const row = table.find((model) => [model.cli, model.alias, model.id].includes(cli))
  if (row) return listed.find(({ id }) => id === row.id) ?? shownModel(row)
  return shownModel({ id: cli, name: name ?? nameMadeFrom(cli), line })
}

/** "opus-next" is "Opus Next". */
function nameMadeFrom(id: string) {
  return id
    .split(/[-_\s]+/)
    .map(upperFirst)
    .join(' ')
}

function shownModel(model: {
  id: string
  name: string
  line?: string
  usual?: boolean
}): ShownModel {
  const { id, name, line, usual } = model
  return { id, name, ...(line ? { line } : {}), ...(usual ? { usual } : {}) }
}
