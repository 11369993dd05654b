import { missing, present, TessaryError } from '#packages/contracts'
import { design, tellChanged } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { askOf, updateAsk, updateCandidate } from '../svg/asks.ts'
import { readSvg } from '../svg/design-file.ts'
import type { DesignProject } from '../types/project.ts'
import type { SvgDrawn } from '../types/store.ts'
import type { SvgAsk, SvgCandidate } from '../types/svg.ts'
import { say, variationPicture } from './draw-ask.ts'
import { drawCandidate } from './draw-one.ts'
import type { SvgDraw } from './draw-svg.ts'
import { finishAsk } from './finish.ts'

/** Draws a candidate that didn’t come once more, perhaps by somebody else. */
export async function drawAgain(
  draw: SvgDraw,
  again: { ask: string; candidate: string },
): Promise<SvgDrawn> {
  const { project, order, drawer, vector, signal } = draw
  const { ask, candidate: found } = candidateOf(project, again.ask, again.candidate)
  if (found.state !== 'failed') {
    throw new TessaryError(`${found.name} came already.`, { status: 409 })
  }
  const { id, k, idea, name, why = 'It didn’t come', charged = false, tries = [] } = found
  const { usd, unsure, started, ended } = found
  const candidate = present<SvgCandidate>({
    id,
    k,
    idea,
    name,
    state: 'drawing',
    started: design().e.store.now(),
    who: drawer.who === ask.who ? undefined : drawer.who,
    tries: [...tries, present({ why, charged, usd, unsure, started, ended })],
  })
  updateAsk(project, ask.id, (current) => ({
    ...current,
    state: 'working',
    cands: current.cands.map((one) => (one.id === id ? candidate : one)),
  }))
  say(project, `Drawing ${name} again`)
  order.step(`Drawing ${name} again`, 'doing')

  const { variations } = readSvg(dirOf(project))
  const from = variations.find(({ file }) => file === ask.from?.file)
  const picture = from && vector ? await variationPicture(project, from) : undefined
  const one = { project, ask: ask.id, candidate, order, drawer, vector, from, picture, signal }
  await drawCandidate(present(one))
  return finishAsk(draw, ask.id, id)
}

/** Takes a candidate that didn’t come out of sight. */
export function dismiss(project: DesignProject, ask: string, candidate: string) {
  const { candidate: found } = candidateOf(project, ask, candidate)
  if (found.state !== 'failed') {
    throw new TessaryError(`${found.name} isn’t one that didn’t come.`, { status: 409 })
  }
  updateCandidate(project, ask, candidate, () => ({ dismissed: true }))
  tellChanged(project.id)
}

function candidateOf(
  project: DesignProject,
  id: string,
  which: string,
): { ask: SvgAsk; candidate: SvgCandidate } {
  const ask = askOf(project, id)
  const candidate = ask?.cands.find((one) => one.id === which)
  if (!ask || !candidate) throw missing('That one isn’t here any more.')
  return { ask, candidate }
}
