import type { z } from 'zod'
import type { BackgroundHooks, FunctionDef } from './functions.ts'

export type FunctionDefinition<Schema extends z.ZodType> = Omit<FunctionDef<Schema>, 'app'> & {
  /** The owner, when it isn’t the part of the name before its first dot. */
  app?: string
}

/** The registry entry of a function; the apps write their functions with it. */
export function defineFunction<Schema extends z.ZodType>(
  definition: FunctionDefinition<Schema>,
): FunctionDef<Schema> {
  const [owner = definition.name] = definition.name.split('.')
  return { ...definition, app: definition.app ?? owner }
}

/**
 * The hooks of a function that starts a task and returns: the job lasts as long as its run. Where
 * it left nothing behind, as when it only paused an automation, the job ends with its answer.
 */
export const TASK_JOB: BackgroundHooks<unknown> = {
  returns: true,
  ends(_args, { task, job, summary }, _ctx, kit) {
    const isOpen = task !== undefined || (job !== undefined && job !== kit.run)
    return isOpen ? kit.runEnds() : { state: 'worked', summary }
  },
  async stop(_args, card, _ctx, kit) {
    if (card?.task) await kit.stopTask(card.task)
    else kit.stopRun()
  },
}

/** The words of work that a restart cut off. */
export const INTERRUPTED = 'Interrupted: the Tessary restarted'

/** The words of an automation’s run that failed; why is its error’s detail. */
export const STOPPED_SHORT = 'It stopped short.'
