import { source } from '#packages/ui'

/** The address of what a view names by its path on the door; nothing is loaded from elsewhere. */
export function addressOf(path: string | undefined): string | undefined {
  if (!path || !/^\/(?!\/)/.test(path)) return undefined
  try {
    return source(path)
  } catch {
    // An extension’s frame has no door.
    return undefined
  }
}
