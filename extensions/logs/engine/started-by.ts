import { present, type Run } from '#packages/contracts'
import { pressedBy } from './again.ts'
import type { RunBy } from './types.ts'

/** Who started a run; `parent` is the run that called it, while that one is kept. */
export function startedBy(run: Run, parent?: Run): RunBy {
  const again = pressedBy(run.id)
  if (again === 'button') return { kind: 'you' }
  if (again === 'chat' || again === 'wake') return { kind: 'chat' }

  const caller = parent?.id
  switch (run.origin) {
    case 'device':
      return { kind: 'device', name: run.device?.name ?? 'your phone' }
    case 'schedule':
      return { kind: 'schedule' }
    case 'chat':
    case 'wake':
      // A turn of a chat is the person’s own.
      return run.app === 'chat' && !parent
        ? { kind: 'you' }
        : present({ kind: 'chat', run: caller })
    case 'app':
      if (parent?.app === 'chat') return { kind: 'chat', run: parent.id }
      return present({ kind: 'app', app: (parent ?? run).app, run: caller })
    default:
      return { kind: 'you' }
  }
}
