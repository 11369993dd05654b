import type { z } from 'zod'
import type { FunctionDef } from '#packages/contracts'

/** A function of the Lab but for its name. */
export type FrontRow = Omit<FunctionDef, 'name' | 'app'>

type Written<Schema extends z.ZodType> = Omit<
  FunctionDef<Schema>,
  'name' | 'app' | 'tier' | 'story'
> & {
  /** The run’s words while it works. */
  doing: FunctionDef<Schema>['story']['doing']
}

/** One that does something. */
export function action<Schema extends z.ZodType>(row: Written<Schema>): FrontRow {
  return { ...withStory(row), tier: 'action' }
}

/** One that automations may call in a check, too: it only reads. */
export function read<Schema extends z.ZodType>(row: Omit<Written<Schema>, 'effect'>): FrontRow {
  return { ...withStory({ ...row, effect: ['reads'] }), tier: 'read' }
}

function withStory<Schema extends z.ZodType>({
  doing,
  ...row
}: Written<Schema>): Omit<FunctionDef<Schema>, 'name' | 'app' | 'tier'> {
  return { ...row, story: { doing, done: (input, { summary }) => summary || doing(input) } }
}
