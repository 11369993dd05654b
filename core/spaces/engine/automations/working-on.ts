import { present } from '#packages/contracts'
import { spaces } from '../bound.ts'
import type { WorkingTask } from '../types.ts'

/** The app’s open work at these places in the window, or below them. */
export function workingOn(places: string[]): WorkingTask[] {
  return spaces()
    .e.tasks.open()
    .flatMap(({ id, app, title, now, open }) => {
      const isThere = places.some((place) => open === place || open?.startsWith(`${place}/`))
      return app === 'spaces' && open && isThere ? present({ id, title, now, open }) : []
    })
}
