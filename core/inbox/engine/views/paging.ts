/* Lists go on after their page’s last entry, the newest first and the greater id before the lesser. */

export interface Placed {
  at: number
  id: string
}

/** What a page is asked for by, to follow the one that ended so. */
export function cursorOf({ at, id }: Placed): string {
  return `${at}.${id}`
}

/** Undefined for what is no cursor: then a list begins at its newest. */
export function readCursor(text = ''): Placed | undefined {
  const [, at, id] = /^(\d+)\.(.+)$/s.exec(text) ?? []
  return id ? { at: Number(at), id } : undefined
}

export function isOlder(entry: Placed, than: Placed): boolean {
  return newer(entry, than) > 0
}

/** Sorts the newest first. */
export function newer(a: Placed, b: Placed): number {
  return b.at - a.at || (a.id < b.id ? 1 : -1)
}

/** Between 1 and 200, 50 unless asked for. */
export function pageSize(limit = 50): number {
  return Math.trunc(Math.min(Math.max(limit, 1), 200))
}
