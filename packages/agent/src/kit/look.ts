import { problemOf } from '#packages/contracts'
import { defineTool } from '../define.ts'
import { clip, renderLooked } from '../text.ts'
import type { LookEnv, Tool } from '../types.ts'
import { textArg } from './text-arg.ts'

/**
 * Searches what a space holds. `fixed`: the turn works inside one space, which the model then
 * needn’t name.
 */
export function lookTool(env: LookEnv, name = 'look', fixed = false): Tool {
  const spaces = env.spaces()
  const only = fixed && spaces.length === 1 ? spaces[0] : undefined
  const words = { type: 'string', description: 'A few words.' }
  const space = {
    type: 'string',
    enum: spaces.map((one) => one.name),
    description: 'By its name.',
  }
  return defineTool({
    name,
    says: 'Search what a space holds (pages, repositories, channels, files) for some words: the best passages, each under its source.',
    schema: {
      type: 'object',
      properties: only ? { words } : { space, words },
      required: only ? ['words'] : ['space', 'words'],
    },
    step: null,
    reads: true,
    async run(args) {
      const spaceName = textArg(args, 'space').trim() || (only?.name ?? '')
      const open = env.spaces()
      const match = open.find(
        (one) => one.space === spaceName || one.name.toLowerCase() === spaceName.toLowerCase(),
      )
      if (!match) {
        const names = open.map((one) => one.name).join(', ') || 'none'
        return `error: no space named ${JSON.stringify(spaceName)} is unlocked here. Unlocked: ${names}.`
      }
      const sought = textArg(args, 'words').trim()
      if (!sought) return 'error: say what to look for, in a few words.'
      return lookIn(env, match, sought)
    },
  })
}

async function lookIn(
  { runs, run, look }: LookEnv,
  { space, name }: { space: string; name: string },
  words: string,
) {
  const step = runs.step(run, `Looking in ${name} for “${words}”`, { app: 'spaces' })
  try {
    const passages = await look(space, words)
    if (passages.length > 0) {
      runs.updateStep(step.id, { state: 'done' })
      return clip(renderLooked(passages))
    }
    runs.updateStep(step.id, { state: 'done', detail: 'Nothing matched' })
    return `Nothing in ${name} holds “${words}”. Try other words, or say it isn't there.`
  } catch (error) {
    const { line } = problemOf(error)
    runs.updateStep(step.id, { state: 'failed', text: line })
    return `error: ${line}`
  }
}
