import type { NodeOf } from '../../graph.ts'
import { hold } from '../check/hold.ts'
import { textOf } from '../text.ts'
import type { StepEnd } from '../types.ts'
import type { Step } from '../under-way.ts'
import { valueAt } from '../values.ts'

/** Keeps a value for the next run, once this one ended well. */
export function rememberStep(node: NodeOf<'remember'>, step: Step): StepEnd {
  const { run, scope } = step
  const { id, key } = node
  const value = plainCopy(valueAt(node.value, scope))
  run.memory.check()
  if (run.way !== 'real') {
    const would = hold(step, {
      kind: 'remember',
      node: id,
      key,
      value,
      would: `would remember ${key}`,
    })
    return { ended: 'done', data: null, text: `Would remember ${key}`, would }
  }
  run.memory.remember(key, value)
  return { ended: 'done', data: null, text: `Remembered ${key}` }
}

export function recallStep({ key, fallback }: NodeOf<'recall'>, { run, scope }: Step): StepEnd {
  let data = run.memory.recall(key)
  // A null that was remembered is a value too.
  if (data === undefined) data = (fallback && valueAt(fallback, scope)) ?? null
  return { ended: 'done', data, text: textOf(data) }
}

/** As it will be read back, whatever happens to the value until the run ends. */
function plainCopy(value: unknown): unknown {
  const json = writtenOrThrow(value)
  if (json === undefined) throw new Error('there is nothing to remember: the value is empty')
  return JSON.parse(json)
}

function writtenOrThrow(value: unknown): string | undefined {
  try {
    return JSON.stringify(value)
  } catch {
    throw new Error(
      'what is remembered is plain data (text, numbers, lists, records), and this value is not',
    )
  }
}
