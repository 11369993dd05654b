import { count, type Run, type Task, usd } from '#packages/contracts'
import type { FixButton, Work } from '#packages/parts/src/chat/items.ts'
import type { Reading, WorkReport } from './reading.ts'
import type { BuiltWork } from './types.ts'

interface Page {
  name: string
  state: 'drawn' | 'failed' | 'drawing' | 'next' | 'waiting'
  picture?: string | null
  version?: number
  word?: string
}

interface Option {
  option: string
  k: number
  of: number
  line?: string
  name?: string
  picture?: string | null
  size?: unknown
  error?: unknown
}

interface Fix {
  label: string
  say?: string
  call?: string
  input?: Record<string, unknown>
  price?: string
  url?: string
  open?: string
}

interface DesignWork {
  project: string
  options: Option[]
  target: unknown
  pages: Page[]
  next: string
  by: Work['by']
  live: unknown
  note: string
  error: { line?: string; quote?: Work['quote']; fix?: Fix[] }
  waitsFor: unknown
}

/** The pages of a design, or the variations that the person picks one of. */
export async function designReader({ work, task, run, plain, read }: Reading): Promise<WorkReport> {
  const report = (await read<DesignWork>('design.work', { task: task?.id })) ?? {}
  const { error, note, live, target, waitsFor } = report
  const working = work.state === 'working'
  const failed = work.state === 'failed' || (!working && error !== undefined)
  const pages = (report.pages ?? []).map((page) => {
    const isVisible = page.state === 'drawn' || page.state === 'drawing'
    const picture = (isVisible && page.picture) || null
    return { ...page, picture, word: page.word ?? pageWord({ ...page, picture }, failed) }
  })
  const drawnCount = pages.filter(({ state }) => state === 'drawn').length
  const drawing = pages.find(({ state }) => state === 'drawing')?.name
  const next = report.next ?? pages.find(({ state }) => state === 'next')?.name

  const mend = fixesOf(error?.fix ?? [])
  const choice = picksOf(report.options ?? [], report.project, plain)
  const picking = choice.options.length > 0
  const good = choice.options.filter((option) => !option.failed).length

  return {
    hows: { ...mend.hows, ...choice.hows },
    // Else each try would make another design.
    again: report.project ? { project: report.project } : undefined,
    work: {
      state: failed ? 'failed' : work.state,
      size: picking
        ? count(choice.options.length, 'variation')
        : pages.length > 0
          ? count(pages.length, 'page')
          : 'pages',
      now: drawing ? `Drawing ${drawing}` : (work.now ?? 'Starting'),
      next: next && `${next} next`,
      by: report.by ?? (run && (!working || run.plan) ? byOfRun(run, work.cost) : undefined),
      stage: {
        app: 'design',
        pages,
        live: live || undefined,
        note: note || undefined,
        target: target || undefined,
        options: picking ? choice.options : undefined,
      },
      sofar: picking
        ? { mark: good, text: `${count(good, 'variation')} to pick from` }
        : { mark: drawnCount, text: `${drawnCount} of ${count(pages.length, 'page')} done` },
      result: picking ? `${count(good, 'variation')}, pick one` : count(drawnCount, 'page'),
      ...(failed ? whyStopped() : {}),
      waitsFor: waitsFor || undefined,
    },
  }

  function whyStopped(): WorkReport['work'] {
    const all = count(pages.length, 'page')
    return {
      ended:
        drawnCount > 0 ? `stopped after ${drawnCount} of ${all}` : 'stopped before the first page',
      line: error?.line || task?.summary,
      quote: error?.quote,
      fix: mend.fix.length > 0 ? mend.fix : undefined,
    }
  }
}

/** A stopped draw winds down first, and then says how it ended. */
export function awaitsEnd({ app, state, summary, interrupted }: Task): boolean {
  return app === 'design' && state === 'stopped' && !summary && !interrupted
}

function pageWord({ state, picture, version = 1 }: Page, failed: boolean) {
  if (state === 'drawing') return picture ? 'picture arriving' : 'drawing'
  if (state === 'next') return 'next'
  if (state === 'drawn') return failed ? `kept · v${version}` : `v${version}`
  return state === 'failed' ? 'stopped' : 'not started'
}

/** Its buttons: some say words into the chat, some run a function, some only open a place. */
function fixesOf(fixes: Fix[]) {
  const hows: BuiltWork['hows'] = {}
  const fix = fixes.map(({ label, say, call, input = {}, price, url, open }, at): FixButton => {
    const key = `fix${at}`
    if (say) hows[key] = { say }
    else if (call) hows[key] = { call, input, words: label }
    return {
      key,
      label,
      price: price || undefined,
      main: at === 0 || undefined,
      url: url || undefined,
      open: open || undefined,
    }
  })
  return { hows, fix }
}

function picksOf(given: Option[], project = '', plain: Reading['plain']) {
  const hows: BuiltWork['hows'] = {}
  const options = given.map(({ option, k, of, line, name, picture, size, error }) => {
    const key = `pick-${k}`
    if (!error) {
      const words = `Pick variation ${k}`
      hows[key] = { call: 'design.pick', input: { option, project }, words }
    }
    return {
      key,
      k,
      of,
      line: line ? plain(line) : `Option ${k}`,
      name: name || undefined,
      picture: picture ?? null,
      size: size || undefined,
      failed: Boolean(error) || undefined,
    }
  })
  return { hows, options }
}

/** Who did the work, as its run keeps it. */
function byOfRun({ plan, model, provider }: Run, cost?: number): Work['by'] {
  if (!model) return { name: provider ?? 'Design', tier: plan ? 'on your plan' : 'paid' }
  const { name, logo } = typeof model === 'string' ? { name: model } : model
  const price = cost === undefined ? 'paid' : usd(cost)
  return { name, logo, tier: plan ? 'on your plan' : price }
}
