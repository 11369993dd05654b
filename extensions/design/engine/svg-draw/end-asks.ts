import { rmSync } from 'node:fs'
import { present } from '#packages/contracts'
import { design } from '../store/design.ts'
import { changeAsks, readAsks, updateAsk } from '../svg/asks.ts'
import type { DesignProject } from '../types/project.ts'
import type { SvgAsk, SvgCandidate } from '../types/svg.ts'
import { finishAsk } from './finish.ts'
import { scratchRoot } from './scratch-place.ts'

const STOPPED = 'Stopped before it came'

/** Ends the ask whose draw broke off; without a reason it was stopped. */
export function endAsk(project: DesignProject, reason?: string) {
  const stopped = reason === undefined
  changeAsks(project, (ask) => {
    if (ask.state !== 'working') return ask
    const closed = closedNow(ask, stopped ? STOPPED : 'Not drawn')
    const ended = design().e.store.now()
    if (isAgain(ask)) return { ...closed, ended, state: stopped ? 'stopped' : 'done' }
    const why = ask.why ?? reason ?? 'Stopped before anything came'
    return { ...closed, ended, state: stopped ? 'stopped' : 'failed', why }
  })
}

/** Ends the asks that a quit cut, as a Stop does: what had landed becomes a version. */
export function endCutAsks(project: DesignProject) {
  for (const ask of readAsks(project)) {
    if (ask.state !== 'working') continue
    const again = isAgain(ask) ? ask.cands.find(isDrawnAgain) : undefined
    updateAsk(project, ask.id, (current) => closedNow(current, STOPPED))
    const order = { request: ask.words, step() {} }
    try {
      finishAsk({ project, drawer: ask, signal: AbortSignal.abort(), order }, ask.id, again?.id)
    } catch {
      // Nothing had come, or it is in no version yet.
      endAsk(project)
    }
    rmSync(scratchRoot(project), { recursive: true, force: true })
  }
}

/** One that had ended is being drawn again, one candidate of it. */
const isAgain = ({ ended }: SvgAsk) => ended !== undefined

function isDrawnAgain({ state, tries, version }: SvgCandidate) {
  return state === 'drawing' || (state === 'done' && tries !== undefined && version === undefined)
}

/** What is still to come of an ask doesn’t. */
function closedNow(ask: SvgAsk, why: string): SvgAsk {
  const ended = design().e.store.now()
  const { ideas, cands } = ask
  return {
    ...ask,
    ideas: ideas.state === 'writing' ? { ...ideas, state: 'failed', ended, why } : ideas,
    cands: cands.map((one) =>
      one.state === 'waiting' || one.state === 'drawing'
        ? present({
            ...one,
            state: 'failed' as const,
            ended,
            charged: false,
            unsure: (ask.paid && one.state === 'drawing') || undefined,
            why,
          })
        : one,
    ),
  }
}
