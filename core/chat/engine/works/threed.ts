import { isRecord, landsLine, usd } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { Work } from '#packages/parts/src/chat/items.ts'
import {
  idIn,
  plainReader,
  type Reader,
  type Reading,
  started,
  type WorkReport,
} from './reading.ts'
import type { BuiltWork } from './types.ts'

interface ThreedCard {
  name: string
  state: string
  maker: string
  logo?: string
  cost?: number | null
  about?: number
  /** Made on this computer. */
  mac?: boolean
  stages: { label: string; state: string; now?: string; pct?: number }[]
  still?: string
  stop?: unknown
  why?: string
  open: string
}

const RESULTS = {
  working: undefined,
  done: 'Ready',
  failed: 'Couldn’t make it',
  stopped: 'Stopped',
}

/** A 3D model being made. The last card of each task is kept: its model may be deleted. */
export function threedReader(): Reader {
  const last = new Map<string, ThreedCard>()

  return async (reading) => {
    const { work, task, card, read } = reading
    const model = started(card, 'model') ?? idIn(task?.open, 'threed')
    const current = model
      ? (await read<{ card: ThreedCard }>('threed.read_model', { model }))?.card
      : undefined
    if (current) last.set(work.id, current)

    const before = work.state === 'working' ? undefined : last.get(work.id)
    const threed = current ?? (before && endedCard(before, work.state, task?.summary))
    if (!threed || !model) return withoutCard(reading)
    return threedCard(threed, reading, current ? model : undefined)
  }
}

/** The picture that a finished model is shown by is made a little after it. */
export function awaitsStill({ state, stage }: Work, summary?: string): boolean {
  if (stage?.app !== 'threed' || !stage.card) return false
  return state === 'done' ? !(stage.card as ThreedCard).still : !summary
}

function endedCard(card: ThreedCard, state: string, summary?: string): ThreedCard {
  const stages = card.stages.map((stage) =>
    stage.state === 'working' ? { ...stage, state: 'stopped' } : stage,
  )
  const { stop: _, ...rest } = card
  return { ...rest, state, why: summary || card.why, stages }
}

function withoutCard(reading: Reading): WorkReport {
  const { work } = plainReader(reading)
  const result = RESULTS[reading.work.state]
  return { work: { ...work, size: 'a model', result: result || undefined } }
}

function threedCard(threed: ThreedCard, reading: Reading, model: unknown): WorkReport {
  const { work, task } = reading
  const { name, maker, logo, mac, stages, cost, why, open } = threed
  const working = work.state === 'working'
  const ended = work.state === 'failed' || work.state === 'stopped'
  const again = ended && model !== undefined
  const hows: BuiltWork['hows'] = again
    ? { again: { ...callAgain(reading, mac, model), words: 'Make this model again' } }
    : {}
  const next = stages.find(({ state }) => state === 'waiting')
  const here = `on this ${platformWords().computer}`

  return {
    hows,
    work: {
      title: name || work.title,
      size: 'a model',
      now: threedDoes(stages) ?? work.now ?? 'Starting',
      next: next && `${next.label} next`,
      by: {
        name: maker,
        logo,
        tier: mac ? `free, ${here}` : threedPrice(cost, working),
      },
      cost: cost ?? undefined,
      stage: { app: 'threed', card: threed, again: again || undefined },
      sofar: { mark: '$', text: mac ? `Free, ${here}` : landsLine(threed) },
      result: RESULTS[work.state],
      line: ended ? why || task?.summary || 'It couldn’t be made.' : undefined,
      fix: again ? [{ key: 'again', label: 'Make it again', main: true }] : undefined,
      open: open ?? work.open,
    },
  }
}

/** A new look that failed is paid for as a look, not as another model. */
function callAgain({ run }: Reading, mac: boolean | undefined, model: unknown) {
  if (run?.function === 'threed.change_look' && isRecord(run.input)) {
    return { call: run.function, input: run.input }
  }
  return { call: mac ? 'threed.make_from_photos' : 'threed.make', input: { model } }
}

function threedDoes(stages: ThreedCard['stages']) {
  const stage = stages.find(({ state }) => state === 'working')
  if (!stage?.now) return stage?.label
  return stage.pct === undefined ? stage.now : `${stage.now} ${stage.pct} %`
}

function threedPrice(cost: number | null | undefined, working: boolean) {
  if (!cost) return 'paid'
  return working ? `${usd(cost)} so far` : usd(cost)
}
