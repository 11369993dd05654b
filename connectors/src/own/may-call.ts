import type { FunctionContext } from '#packages/contracts'
import type { OwnConnector } from '../types.ts'
import { connectorWords } from './views.ts'

/** A call that names its own method may delete, which no effect of its function tells beforehand. */
export async function mayCall(
  row: OwnConnector,
  { method, path }: Record<string, unknown>,
  { caller, ask }: Pick<FunctionContext, 'caller' | 'ask'>,
) {
  if (caller.user || String(method).toUpperCase() !== 'DELETE') return true
  const answer = await ask({
    title: `Delete this at ${connectorWords(row)}?`,
    sub: 'This can’t be undone.',
    quote: { who: 'Request', text: `DELETE ${path}` },
    answers: [
      { value: 'yes', label: 'Delete', kind: 'go' },
      { value: 'no', label: 'Don’t', kind: 'quiet' },
    ],
    why: 'It always asks before deleting for good.',
  })
  return answer.value === 'yes'
}
