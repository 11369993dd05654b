import { bound } from './bound.ts'

/**
 * A call that left the person with a sign-in waits with them: its run ends when the sign-in does,
 * however that is.
 */
export function endWithSignIn(service: string, run: string) {
  const { e, services } = bound()

  async function endIfOver() {
    const entry = (await services.list()).find(({ id }) => id === service)
    if (!entry || entry.state === 'waiting') return
    leave()
    const { name, state, unfinished, said } = entry
    if (unfinished) {
      e.runs.end(run, 'failed', { error: { line: said ?? `${name} isn’t connected.` } })
    } else {
      e.runs.end(run, state === 'connected' ? 'worked' : 'stopped')
    }
  }

  const leave = e.events.subscribe(({ events }) => {
    if (!events.some((event) => event.kind === 'app' && event.app === 'services')) return
    endIfOver().catch((error) => e.log('connectors: a sign-in’s run goes on', error))
  })
}
