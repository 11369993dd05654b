import { present } from '#packages/contracts'
import { apps } from '../bound.ts'
import { mineOf } from '../mine/mine.ts'
import type { StoreListing } from '../types/store.ts'
import { builtIn, worksOf } from './built-in.ts'
import { PEEKS } from './cards.ts'

/** What the store lists: built-in extensions, the installed ones and the person’s own. */
export function store(): StoreListing {
  const views = apps().e.hooks.installed?.list() ?? []
  const own = mineOf().list()
  return {
    apps: builtIn().map(({ id }) => ({ id, works: worksOf(id), peeks: PEEKS[id] ?? [] })),
    installed: views.map(({ id, name, what, logo, state, line }) =>
      present({ id, name, what, logo, state, line }),
    ),
    local: own.filter(({ on, state }) => on && state === 'local').map(({ id }) => id),
  }
}
