import { badInput, inWords, missing, TessaryError } from '#packages/contracts'
import type { HelperId } from '#packages/helpers'
import { defaultModel, helperName, modelsOf } from '../assistants/models.ts'
import { projects } from '../projects/projects.ts'
import { plainId } from '../things.ts'
import type { CodeProject } from '../types.ts'

/*
 * An automation’s program is written once and runs for months, so it names a project and a model
 * more strictly than a person does, and a wrong name is answered with the right ones.
 */

/** By its id or name, never by a path. */
export function projectNamed(text: string): CodeProject {
  const key = text.trim()
  const all = projects()
  const names = inWords(all.map(({ name }) => `‘${name}’`)) || 'none'
  if (!key) throw badInput(`Which project? Code has ${names}.`)
  if (/[/\\]|^~|^\.{1,2}$|^[a-z]:/i.test(key)) {
    throw badInput(
      `“${key}” is a path, not a project. Name one of Code’s projects: it has ${names}.`,
    )
  }
  const project =
    all.find(({ id }) => id === plainId(key)) ??
    all.find(({ name }) => name === key) ??
    all.find(({ name }) => name.toLowerCase() === key.toLowerCase())
  if (project) return project
  throw missing(`Code has no project ‘${key}’; it has ${names}.`)
}

/** A helper’s model by "@<helper>/<model>"; its default when none is named. */
export function modelNamed(helper: HelperId, text?: string): string {
  if (text === undefined) return defaultModel(helper)
  const name = helperName(helper)
  const models = modelsOf(helper).map(({ id }) => id)
  const refusal = (line: string) =>
    new TessaryError(line, {
      fix: `Name one of ${models.map((id) => `@${helper}/${id}`).join(', ')}, or leave model out for its default.`,
      status: 400,
    })
  const [, whose, model = ''] = /^@([a-z\d-]+)\/(.+)$/.exec(text.trim()) ?? []
  if (whose !== helper) throw refusal(`${name} runs its own models, picked as @${helper}/model.`)
  if (!models.includes(model)) throw refusal(`${name} has no model ${model}.`)
  return model
}
