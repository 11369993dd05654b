import type { ServiceEntry } from '#connectors/src'

/** Whether the person has begun with it. */
export function isMine({ accounts, state, unfinished }: ServiceEntry): boolean {
  return accounts.length > 0 || state === 'waiting' || unfinished === true
}

/**
 * The services that can still be connected and hold these words, those laid aside at the end, and
 * those that nobody can connect yet.
 */
export function findServices(services: readonly ServiceEntry[], words: string) {
  const pieces = words.toLowerCase().split(/\s+/)
  const others = services.filter((service) => {
    const { name, line, also = [] } = service
    const text = [name, line, ...also].join(' ').toLowerCase()
    return !isMine(service) && pieces.every((piece) => text.includes(piece))
  })
  const {
    ready = [],
    aside = [],
    later = [],
  } = Object.groupBy(others, ({ notYet, state }) =>
    notYet ? 'later' : state === 'not_now' ? 'aside' : 'ready',
  )
  return { ready: [...ready, ...aside], later }
}
