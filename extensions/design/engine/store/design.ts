import { perEngine } from '#packages/engine'
import type { FetchLike } from '#packages/store'
import { storage } from '../../storage/index.ts'
import type { DesignStore } from '../types/store.ts'

/**
 * What Design has of the engine in hand. A module that keeps something as long as the engine lives
 * keeps it in a `perEngine` of its own.
 */
export const design = perEngine((e): DesignStore => {
  const h = e.store.open(storage)
  const { data } = h
  return {
    e,
    h,
    projects: data.design_projects,
    screens: data.design_screens,
    history: data.design_history,
    comments: data.design_comments,
    states: data.design_states,
    refs: data.design_refs,
    pages: data.design_pages,
    versions: data.design_versions,
  }
})

/** Tells the window that a design changed. */
export function tellChanged(project: string) {
  design().e.events.emit({ kind: 'app', app: 'design', what: 'project', id: project })
}

/** Every request of Design goes through here, so that a recorded run has it too. */
export const designFetch: FetchLike = (...request) => design().e.fetch(...request)
