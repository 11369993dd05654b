import type { Runner } from '#packages/agent'
import { runParts } from '#packages/models'
import type { Engine } from '../types/engine.ts'

/**
 * Puts the provider of a turn’s worker on its run, which the month is summed by, before anything
 * is charged there. A run that names the provider already was told more of it by its caller.
 */
export function nameWorker(
  { runs, models }: Pick<Engine, 'runs' | 'models'>,
  run: string,
  runner: Runner,
) {
  const worker = runner.kind === 'helper' ? helperOf(runner) : modelOf(runner)
  if (worker.provider && runs.get(run)?.provider !== worker.provider) runs.update(run, worker)

  function helperOf({ helper, model, name }: Extract<Runner, { kind: 'helper' }>) {
    const helperInfo = models.who.helpers().find(({ id }) => id === helper)
    const called = name ?? helperInfo?.models.find(({ id }) => id === model)?.name ?? model
    return {
      provider: helperInfo?.name,
      model: { id: `${helper}/${model}`, name: called, logo: helperInfo?.logo ?? helper },
    }
  }

  function modelOf({ model: id, name }: Extract<Runner, { kind: 'builtin' }>) {
    const modelRun = models.library.run(id)
    if (modelRun) {
      const { providerName, model, name, logo } = modelRun
      return { provider: providerName, model: { id: model, name, logo } }
    }
    // A connection’s own model needs no row in the library.
    const { provider = '', model = id } = runParts(id) ?? {}
    const connection = models.providers.get(provider)
    const logo = (connection && models.providers.def(connection.provider)?.logo) ?? 'generic'
    return { provider: connection?.name, model: { id, name: name ?? model, logo } }
  }
}
