import { count } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { endLeftOver, type HelperDriver, type HelperSession } from '#packages/helpers'
import { design } from '../store/design.ts'
import { HELPER_NAME } from '../texts.ts'
import { HELPERS, type HelperId } from '../who/ready-helpers.ts'

/** A helper’s process, kept for the next start: a crash leaves it drawing. */
interface Noted {
  pid: number
  bin: HelperId
  /** The design’s name. */
  name: string
}

const KEPT = 'helpers'

interface AtWork {
  driver: HelperDriver
  name: string
}

const atWork = perEngine(() => new Map<HelperSession, AtWork>())

/** Notes a helper that draws, for as long as its turn lasts; answers how to drop the note. */
export function noteHelper(session: HelperSession, work: AtWork): () => void {
  const all = atWork()
  all.set(session, work)
  keepHelpers()
  return () => {
    all.delete(session)
    keepHelpers()
  }
}

function keepHelpers() {
  const noted = [...atWork()].flatMap(([{ pid, helper }, { name }]): Noted[] => {
    const bin = HELPERS.find((id) => id === helper)
    return pid !== undefined && bin ? [{ pid, bin, name }] : []
  })
  design().h.state.set(KEPT, noted.length > 0 ? noted : undefined)
}

/** Stops the helpers that are drawing, as the engine closes. */
export function stopHelpers() {
  const sessions = [...atWork()].map(([session, { driver }]) => driver.stop(session))
  const stopped = sessions.filter((answer) => answer.stopped).length
  if (stopped > 0) {
    design().e.log(`design: stopped ${count(stopped, 'helper')} drawing as the engine closed`)
  }
}

/** Ends the helpers that the last engine left drawing, all at once: nothing is put back under them. */
export async function endLeftHelpers() {
  const { e, h } = design()
  const noted = h.state.get<Noted[]>(KEPT, [])
  await Promise.all(
    noted.map(async ({ pid, bin, name }) => {
      if (pid === process.pid || !(await endLeftOver(pid, bin))) return
      e.log(`design: ${name}: ${HELPER_NAME[bin]} was still drawing after the restart; stopped`)
    }),
  )
  h.state.set(KEPT, undefined)
}
