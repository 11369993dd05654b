import { Clock, type Store } from '#packages/store'
import { recordOf } from './values.ts'

const SETTING = 'installed'

/** What the person switched on, kept for the next start: each extension as it was read then. */
export function switchOns({ settings }: Pick<Store, 'settings'>) {
  const all = () => recordOf(settings.get<unknown>(SETTING, {}))
  return {
    /** By id, as what was read. */
    all: () =>
      Object.entries(all()).flatMap(([id, entry]) => {
        const { on, read } = recordOf(entry)
        return on ? [{ id, read }] : []
      }),
    /** When it was switched on, in an earlier engine perhaps; undefined while it is off. */
    since(id: string): number | undefined {
      const { since } = recordOf(all()[id])
      return typeof since === 'number' ? since : undefined
    },
    keep(id: string, read: string) {
      const entries = all()
      const before = recordOf(entries[id])
      const since = (before.read === read && before.since) || Clock.now()
      settings.set(SETTING, { ...entries, [id]: { on: true, read, since } })
    },
    drop(id: string) {
      const { [id]: before, ...others } = all()
      if (before) settings.set(SETTING, others)
    },
  }
}
