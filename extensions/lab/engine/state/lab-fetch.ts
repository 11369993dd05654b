import type { FetchLike } from '#packages/store'
import { lab } from './lab.ts'

/** Every request of the Lab to the outside goes through it. */
export function labFetch(): FetchLike {
  const { options, e } = lab()
  return options.fetch ?? e.hooks.connections?.fetch ?? e.fetch
}
