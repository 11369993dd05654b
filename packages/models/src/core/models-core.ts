import { setTimeout as wait } from 'node:timers/promises'
import { messageOf } from '#packages/contracts'
import { Net } from '#packages/store'
import { appleBridge, noApple } from '../apple/bridge.ts'
import { listing } from '../facts/listing.ts'
import { ledger } from '../ledger/ledger.ts'
import { library } from '../library/library.ts'
import { noOllama, ollama } from '../local/ollama.ts'
import { shelf } from '../local/shelf.ts'
import { providers } from '../providers/registry.ts'
import { whoOf } from '../who/who.ts'
import { keyStore } from './keys.ts'
import { providerContext } from './provider-context.ts'
import { storage } from './storage.ts'
import type { ModelsCore, ModelsCoreDeps } from './types.ts'

/**
 * Makes the engine’s `models`. It doesn’t wait: the first look at the keys, the programs on this
 * computer and the plans goes on while the engine starts, and `ready` tells when it is over.
 */
export function modelsCore(deps: ModelsCoreDeps): ModelsCore {
  const { store, mac = true, fetch = Net.fetch, sleep = wait, helpers, probe } = deps
  const cache = store.open(storage).files.cache('models').root
  const spending = ledger(store, deps.runs)
  const reach = {
    keys: keyStore({ keychain: deps.keychain, env: deps.env }),
    listing: listing(store, { fetch }),
    local: deps.ollama ?? (mac ? ollama() : noOllama),
    apple: deps.apple ?? (mac ? appleBridge({ cache }) : noApple),
  }
  const connections = providers({
    store,
    keys: reach.keys,
    ledger: spending,
    ctx: providerContext(reach, { fetch, helpers, mac, probe, now: store.now, sleep, cache }),
    library: () => all,
    changed: deps.changed,
    log: deps.log,
  })
  const all = library(store, reach.listing, spending, connections, deps.log)
  const own = shelf()

  let stopped = false
  const looked = connections.look(true).catch((error) => {
    // A look that the engine’s end cut short is no failure.
    if (stopped) return
    deps.log?.(`models: the first look failed: ${messageOf(error)}`)
  })
  const ready: ModelsCore['ready'] = async ({ makes } = {}) => {
    await looked
    await connections.listed(makes)
  }

  const who = whoOf({
    store,
    library: all,
    ledger: spending,
    providers: connections,
    helpers,
    wordsReady: () => ready({ makes: 'text' }),
    shelf: own,
    note: deps.note,
    log: deps.log,
  })
  if (helpers) void who.refresh()

  // The same object, so that a `local` put in its place later is what the providers ask.
  return Object.assign(reach, {
    ledger: spending,
    library: all,
    shelf: own,
    providers: connections,
    ready,
    who,
    stop() {
      stopped = true
      who.stop()
      spending.stop()
    },
  })
}
