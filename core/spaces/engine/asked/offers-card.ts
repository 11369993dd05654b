import { count, type FunctionResult } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { Space } from '#packages/spaces'
import { offersInWords } from '../offers/in-words.ts'

/** What spaces can take, or one space, as agents read it. */
export function offersCard(space?: Pick<Space, 'id' | 'name'>): FunctionResult {
  const groups = offersInWords(space?.id)
  const { connected, always, apps, notConnected } = groups
  const ready = [...connected, ...always, ...apps].flatMap(({ offers }) =>
    offers.filter(({ soon }) => !soon),
  )

  const who = space ? `A space like ${space.name}` : 'A space'
  const kinds = count(ready.length, 'kind of things', 'kinds of things')
  const services = connected.length > 0 ? `, from ${namesOf(connected)}` : ''
  const later = notConnected.length > 0 ? `; ${namesOf(notConnected)} once connected` : ''
  const { computer } = platformWords()
  return {
    summary: `${who} can take ${kinds}${services}, this ${computer}, the web and your apps${later}`,
    data: { ...(space && { space: space.id }), ...groups },
  }
}

/** A service with several accounts stands there once for each. */
function namesOf(groups: { from: string }[]): string {
  return [...new Set(groups.map(({ from }) => from))].join(', ')
}
