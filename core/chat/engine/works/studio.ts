import { count, isRecord, type Run, usd } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { Work } from '#packages/parts/src/chat/items.ts'
import type { Reader, Reading, WorkReport } from './reading.ts'
import type { BuiltWork } from './types.ts'

interface StudioJob {
  request: string
  name: string
  state: 'asking' | 'waiting' | 'making' | 'done' | 'failed' | 'canceled'
  kind: 'image' | 'video' | 'sound' | 'text'
  model: { name: string; logo?: string }
  paid: boolean
  price: number | null
  charged: number | null
  line: string
  prompt: string
  progress: number
  left: number
  outputs: { ready: boolean; [more: string]: unknown }[]
  why: { line: string; said?: string; by?: string; cost?: string }
  open: string
  words: string
}

const MAKING = ['studio.image', 'studio.video', 'studio.sound', 'studio.text']
const NOUNS = { image: 'picture', video: 'video', sound: 'sound', text: 'answer' }

/** Studio’s jobs have no task: its card is read by the run that sent one. */
export function makes({ function: name, input }: Run): boolean {
  if (name === 'studio.request') return isRecord(input) && input.action === 'again'
  return MAKING.includes(name)
}

/** A picture, video, sound or text being made. */
export function studioReader(e: Pick<Engine, 'dispatch' | 'runs'>): Reader {
  return async ({ work, run, read }) => {
    const job = await read<StudioJob>('studio.work', { run: run?.id })
    if (!job) return { work: { size: 'Studio' } }
    return {
      ...studioCard(job, work),
      stop: job.request && run ? stopRequest(e, job.request, run.id) : undefined,
    }
  }
}

function stopRequest(e: Pick<Engine, 'dispatch' | 'runs'>, request: string, run: string) {
  return async () => {
    const press = { origin: 'button', user: true } as const
    try {
      await e.dispatch('studio.request', { request, action: 'stop' }, press)
    } catch {
      e.runs.stop(run)
    }
  }
}

function studioCard(job: Partial<StudioJob>, work: Reading['work']): WorkReport {
  const { request, model, why, paid, progress = 0, left } = job
  const state = studioState(job, work.state)
  const working = state === 'working'
  const outputs = (job.outputs ?? []).map((output) =>
    output.ready ? output : { ...output, progress, left },
  )
  const n = Math.max(1, outputs.length)
  const noun = NOUNS[job.kind ?? 'image']
  const price = typeof job.price === 'number' ? job.price : undefined
  const logo = model?.logo

  const hows: BuiltWork['hows'] = {}
  const again = { request, action: 'again' }
  hows.again = { call: 'studio.request', input: again, words: `Make this ${noun} again` }
  // Of the others one comes at a time.
  const canMakeMore = state === 'done' && job.kind === 'image'
  if (canMakeMore) {
    const input = { ...again, count: 2 }
    hows.more = { call: 'studio.request', input, words: `Make 2 more of this ${noun}` }
  }

  return {
    hows,
    work: {
      state,
      title: job.name || work.title,
      waiting: job.state === 'asking' || undefined,
      size: count(n, noun),
      now: studioDoes(job.state, n === 1 ? noun : `${noun}s`),
      next: job.state === 'making' ? `${Math.round(progress * 100)}%` : undefined,
      by: model && { name: model.name, logo, tier: paid ? 'paid' : 'free' },
      cost: (working ? price : undefined) ?? job.charged ?? undefined,
      stage: {
        app: 'studio',
        price: { line: job.line, why: job.words, cost: price ?? 0, logo },
        prompt: job.prompt,
        outputs,
      },
      sofar: {
        mark: '$',
        text: price === undefined ? 'Priced when it lands' : `${usd(price)} when it lands`,
      },
      result: count(n, noun),
      ...(state === 'failed' && why ? whyNotMade(why, price) : {}),
      acts:
        canMakeMore && price !== undefined
          ? [{ key: 'more', label: 'Make 2 more', price: usd((2 * price) / n) }]
          : undefined,
      open: job.open ?? work.open,
    },
  }
}

function studioState(job: Partial<StudioJob>, state: Work['state']): Work['state'] {
  if (job.state === 'failed') return 'failed'
  return job.state === 'canceled' ? 'stopped' : state
}

function studioDoes(state: StudioJob['state'] | undefined, what: string) {
  if (state === 'asking') return 'Waiting for your yes'
  return state === 'waiting' ? 'Waiting to start' : `Making the ${what}`
}

function whyNotMade(
  { line, said, by, cost }: StudioJob['why'],
  price?: number,
): WorkReport['work'] {
  const about = price === undefined ? {} : { price: usd(price, { about: true }) }
  return {
    line,
    quote: said ? { who: `${by ?? 'Studio'} said`, text: said, meta: cost } : undefined,
    fix: [{ key: 'again', label: 'Make it again', main: true, ...about }],
  }
}
