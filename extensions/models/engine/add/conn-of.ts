import { inWords } from '#packages/contracts'
import type { Connection } from '#packages/models'
import { models } from '../bound.ts'
import { refused } from '../refused.ts'
import { sameName } from './find-offer.ts'

/** The connected provider that a text names; throws when nothing can be added from it now. */
export function connOf(said: string): Connection {
  const { providers } = models().core
  const text = said.trim()
  const connection = providers.get(text) ?? named(text)
  if (!connection || connection.state === 'off') {
    const def = providers.defs().find(({ id, name }) => sameName(id, text) || sameName(name, text))
    const from = inWords(ways().map(({ name }) => name)) || 'a provider you connect'
    throw refused(
      `${def?.name ?? text} isn’t connected.`,
      `Connect it in Settings › Accounts, or add from ${from}.`,
    )
  }
  const { name, state, error } = connection
  if (state === 'failed') {
    const why = error?.replace(/\.$/, '') ?? 'its last check was refused'
    throw refused(`${name} needs a look: ${why}.`, 'Check it in Settings › Accounts.')
  }
  if (!wayOf(connection)) {
    throw refused(
      `${name} brings its own models: nothing is added from it.`,
      'It runs the models in your library it can, for Design and Code.',
    )
  }
  return connection
}

/** How models are found on a connection; undefined for one that brings its own. */
export function wayOf({ provider }: Connection) {
  return models().core.providers.def(provider)?.way ?? undefined
}

/** The connections that models can be added from. */
export function ways(): Connection[] {
  const conns = models().core.providers.conns()
  return conns.filter((connection) => connection.state !== 'off' && wayOf(connection))
}

function named(text: string) {
  const conns = models().core.providers.conns()
  return conns.find(({ name, provider }) => sameName(name, text) || sameName(provider, text))
}
