import { norm } from '../../facts/matching.ts'
import { runParts } from '../../facts/run-id.ts'
import type { HelperInfo, HelperModel, RoleRow } from '../types.ts'

/** The words that name the engine’s own models where a coding helper could stand. */
export function isBuiltin(helper: string) {
  return ['builtin', 'built-in', 'none', 'api'].includes(helper.trim().toLowerCase())
}

/** The helper that a said name means; "claude" is enough for Claude Code. */
export function helperNamed(said: string, helpers: readonly HelperInfo[]) {
  const name = norm(said)
  const id = name === 'claude' ? 'claudecode' : name
  return helpers.find((helper) => norm(helper.id) === id || norm(helper.name) === id)
}

/**
 * The helper and its own model in "<helper>/<model>", which automations keep with an "@" in front.
 * "@<helper>/<library id>" isn’t one: it names a plan’s run, which no call can be sent to.
 */
export function helperModelIn(said: string, helpers: readonly HelperInfo[]) {
  const run = runParts(said)
  if (run) {
    const helper = helpers.find(({ id }) => id === run.provider)
    const owns = helper?.models.some(({ id }) => id === run.model)
    return helper && owns ? { helper, model: run.model } : undefined
  }
  const slash = said.indexOf('/')
  const helper = slash > 0 ? helperNamed(said.slice(0, slash), helpers) : undefined
  return helper && { helper, model: said.slice(slash + 1) }
}

/** The model that a helper runs for this work when none is named. */
export function usualModel(helper: HelperInfo, row: RoleRow): HelperModel | undefined {
  const usual = row.usual?.[helper.id]
  return (
    helper.models.find((model) => model.id === usual) ??
    helper.models.find((model) => model.usual) ??
    helper.models[0]
  )
}

/** The helper’s model that a said name means, with or without the helper’s own name in front. */
export function modelNamed(helper: HelperInfo, said: string): HelperModel | undefined {
  const front = new RegExp(`^(?:${helper.id}|${norm(helper.name)})[/:]`, 'i')
  const name = norm(said.trim().replace(front, ''))
  if (!name) return undefined
  const means = (model: HelperModel) =>
    [model.id, model.name, model.cli ?? '', libraryIdOf(helper, model)].map(norm).includes(name) ||
    name.endsWith(norm(model.name))
  return (
    helper.models.find(means) ??
    helper.models.find((model) => model.was?.some((former) => norm(former) === name))
  )
}

/** The library id that a helper’s model stands for; "" when its command-line id isn’t known. */
export function libraryIdOf({ maker }: Pick<HelperInfo, 'maker'>, { cli }: HelperModel) {
  return cli ? `${maker}/${cli.replace(/-(\d+)-(\d+)$/, '-$1.$2')}` : ''
}
