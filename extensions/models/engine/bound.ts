import { perEngine } from '#packages/engine'
import { keyedProviders } from './account/keyed-providers.ts'
import { routerAccount } from './account/router-account.ts'
import type { ModelsState, PullEntry } from './types.ts'

/**
 * What the Models app has of the engine in hand. It imports the account’s work alone, so every
 * other module may read it. A module that keeps something as long as the engine lives keeps it in
 * a `perEngine` of its own.
 */
export const models = perEngine((e): ModelsState => {
  const { models: core, llm, jev } = e
  return {
    e,
    core,
    llm,
    jev,
    account: routerAccount(e),
    keyed: keyedProviders(e),
    pulls: new Map<string, PullEntry>(),
  }
})

/** Tells the window that a list of the app has changed. */
export function changed(what: 'library' | 'pull' | 'who') {
  models().e.events.emit({ kind: 'app', app: 'models', what })
}
