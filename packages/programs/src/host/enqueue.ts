import { problemOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { outsideAccounts } from '#packages/functions'
import type { AutomationHost } from './automation-host.ts'

const queues = perEngine(() => new Map<string, Promise<void>>())

/** Does an automation’s work one piece after another. Different automations work side by side. */
export function enqueue(
  { e, app, closed }: Pick<AutomationHost, 'e' | 'app' | 'closed'>,
  automation: string,
  work: () => Promise<void>,
): void {
  const all = queues()
  const last = all.get(automation) ?? Promise.resolve()
  const turn = outsideAccounts(() => last.then(work))
    .catch((error) => {
      if (!closed.aborted) e.log(`${app}: an automation’s work broke off`, problemOf(error))
    })
    .finally(() => {
      if (all.get(automation) === turn) all.delete(automation)
    })
  all.set(automation, turn)
}
