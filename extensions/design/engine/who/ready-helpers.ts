import { perEngine } from '#packages/engine'
import { design } from '../store/design.ts'
import { HELPER_NAME } from '../texts.ts'
import type { DrawnBy } from '../types/rows.ts'

export type HelperId = Exclude<DrawnBy, 'builtin'>

/** In the order in which they are picked. */
export const HELPERS = Object.keys(HELPER_NAME) as HelperId[]

/** How old a look may get before the next question starts another, in ms. */
const LOOK_LASTS = 60_000

interface Looks {
  at: number
  ready: HelperId[]
  /** Ready helpers that the last look missed: one failed look takes none away, two in a row do. */
  missed: Set<HelperId>
  looking?: Promise<void>
}

const looks = perEngine((): Looks => ({ at: 0, ready: [], missed: new Set() }))

/** The coding helpers that can draw, as of the last look. */
export function readyHelpers(): HelperId[] {
  const state = looks()
  if (state.at > 0 && design().e.store.now() - state.at > LOOK_LASTS) void lookAtHelpers()
  return lastReady(state)
}

/**
 * Before the first look it is what the last engine found: a window that opens at once would else
 * start on a paid model.
 */
function lastReady({ at, ready }: Looks) {
  const { who } = design().e.models
  return at > 0 ? ready : HELPERS.filter((id) => who.helperState(id) === 'ready')
}

/** Asks every helper whether it can draw. Whoever asks meanwhile shares the look; it never fails. */
export function lookAtHelpers(): Promise<void> {
  const state = looks()
  state.looking ??= lookForHelpers(state).finally(() => {
    state.looking = undefined
  })
  return state.looking
}

async function lookForHelpers(state: Looks) {
  const { e } = design()
  const last = lastReady(state)
  const answers = await Promise.all(
    HELPERS.map(async (id) => {
      const detection = await e.agents.drivers[id]?.detect().catch(() => undefined)
      return { id, ready: detection?.state === 'ready' }
    }),
  )
  const missed = answers.filter(
    ({ id, ready }) => !ready && last.includes(id) && !state.missed.has(id),
  )
  state.missed = new Set(missed.map(({ id }) => id))
  state.ready = answers.filter(({ id, ready }) => ready || state.missed.has(id)).map(({ id }) => id)
  state.at = e.store.now()
}
