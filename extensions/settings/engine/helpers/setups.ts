import { inEngine, perEngine } from '#packages/engine'
import type { SetupJob } from '#packages/helpers'
import { changed, settings } from '../bound.ts'
import { look } from './look.ts'

/**
 * From its first call on, tells the window when a helper begins or ends being got or signed in to.
 * At the end the helper is looked at anew before anybody asks.
 */
export const hearSetups = perEngine((e) => {
  const lastDoing = new Map<string, SetupJob['doing'] | undefined>()

  async function hear(id: string) {
    const doing = settings().e.helpers.setupOf(id)?.doing
    // A job changes at every line that its program prints.
    if (lastDoing.get(id) === doing) return
    lastDoing.set(id, doing)
    if (doing === '') await look(id, { fresh: true })
    changed('accounts')
  }

  e.onClose(e.helpers.onSetup((id) => void inEngine(e, () => hear(id))))
})
