import { present, problemOf } from '#packages/contracts'
import { HOUSE_PROVIDER, type LibraryModel } from '#packages/models'
import { design } from '../store/design.ts'
import { updateCandidate } from '../svg/asks.ts'
import type { DrawWork } from '../types/drawing.ts'
import type { DesignProject } from '../types/project.ts'
import type { Drawer, SvgCandidate, Variation } from '../types/svg.ts'
import { askVector, NotDrawn } from './ask-vector.ts'
import { drawByHand } from './draw-by-hand.ts'
import { land } from './land.ts'

const MOST_DETAIL = 600

/** A vector model with what it needs to answer. */
export interface Vector {
  model: LibraryModel
  key: string
}

/** One candidate of an ask, and who draws it from what. */
export interface OneDraw {
  project: DesignProject
  /** The ask’s id. */
  ask: string
  candidate: SvgCandidate
  order: { request: string; work: DrawWork; run: string }
  drawer: Drawer
  /** Absent when it is drawn by hand. */
  vector?: Vector
  /** The variation it starts from, and its picture for a vector model. */
  from?: Variation
  picture?: Buffer
  signal: AbortSignal
}

/** Draws a candidate, which then is a variation or says why it isn’t. Never throws. */
export async function drawCandidate(draw: OneDraw): Promise<void> {
  const { project, ask, candidate, drawer, vector, order, signal } = draw
  const { runs, store } = design().e
  /** In US dollars, and on the run already. */
  let spent = 0
  try {
    const { svg, cost } = vector ? await asked(draw, vector) : await drawByHand(draw)
    spent = cost
    land(project, ask, candidate, { svg, cost, drawer })
  } catch (error) {
    const stopped = signal.aborted || runs.isStopped(order.run)
    const { line, detail } = problemOf(error)
    const usd = error instanceof NotDrawn ? error.usd : spent
    updateCandidate(project, ask, candidate.id, () =>
      present({
        state: 'failed' as const,
        ended: store.now(),
        charged: drawer.paid && usd > 0,
        unsure: (stopped && drawer.paid && usd === 0) || undefined,
        why: stopped ? 'Stopped before it came' : withoutStop(line),
        detail: stopped ? undefined : detail?.slice(0, MOST_DETAIL),
        usd: drawer.paid && usd > 0 ? usd : undefined,
      }),
    )
    if (!stopped) {
      const text = `${candidate.name} didn’t come: ${line}`
      runs.step(order.run, text, { app: 'design', state: 'failed' })
    }
  }
}

async function asked({ candidate, order, drawer, picture, signal }: OneDraw, vector: Vector) {
  const words = candidate.idea || order.request
  const pay = (usd: number) => {
    if (usd > 0) design().e.runs.cost(order.run, usd, drawer.provider)
  }
  // The month has room for it until it is paid, whoever draws meanwhile.
  const release = await design().e.models.who.holdFor(drawer.price ?? 0, undefined, HOUSE_PROVIDER)
  try {
    const answer = await askVector({ ...vector, words, signal, ...(picture && { picture }) })
    const cost = answer.cost ?? drawer.price ?? 0
    pay(cost)
    return { svg: answer.svg, cost }
  } catch (error) {
    if (error instanceof NotDrawn) pay(error.usd)
    throw error
  } finally {
    release()
  }
}

export const withoutStop = (line: string) => line.replace(/\.$/, '')
