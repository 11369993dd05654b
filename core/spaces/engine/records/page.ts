import { automationsOf } from '../automations/view.ts'
import { workingOn } from '../automations/working-on.ts'
import { spaces } from '../bound.ts'
import { rowOf } from '../offers/row-of.ts'
import { spaceOpen } from '../places.ts'
import { foundations } from '../sources/foundations.ts'
import type { SpacePage } from '../types.ts'
import { claimView } from './claim-view.ts'
import { held } from './claims.ts'
import { flowsOf } from './flows.ts'
import { spaceView } from './list.ts'
import { row } from './spaces.ts'

export function page(space: string): SpacePage | { gone: true } {
  const spaceRow = row(space)
  if (!spaceRow) return { gone: true }
  const connected = spaces().e.connected()
  const { sources, cardKept, mentions } = foundations()
  return {
    space: spaceView(spaceRow),
    claims: newestFirst(held(space).map(({ thing }) => claimView(thing, space))),
    flows: flowsOf(space),
    sources: newestFirst(sources.list(space).map((source) => rowOf(source, connected))),
    card: cardKept(space),
    mentions: mentions(space),
    automations: automationsOf(space),
    ready: { sources: true, automations: true },
    connected,
    working: workingOn([spaceOpen(space)]),
  }
}

function newestFirst<Shown extends { at: number }>(list: Shown[]): Shown[] {
  return list.sort((one, other) => other.at - one.at)
}
