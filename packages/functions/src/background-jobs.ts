import {
  type Card,
  type FunctionContext,
  type FunctionDef,
  INTERRUPTED,
  type JobEnd,
  type JobKit,
  type JobOwner,
  type JobView,
  type KeptEnd,
  present,
  problemOf,
  type Run,
} from '#packages/contracts'
import { headOf, lastLines, WAKE_LINES, wakeText } from './job-words.ts'
import type { Background, DispatchDeps } from './types.ts'
import { wakes } from './wakes.ts'
import { openEnded } from './wording.ts'

type JobDeps = Pick<DispatchDeps, 'store' | 'events' | 'runs' | 'tasks' | 'log'>

/** A job that is still going. */
interface Live {
  job: string
  fn: Pick<FunctionDef, 'name' | 'background'>
  args: unknown
  /** None for an adopted run. */
  ctx?: FunctionContext
  owner: JobOwner
  words: string
  /** What the function returned, once it did. */
  card?: Card
  /** The stops sent to it, less those that failed. */
  stops: number
  /** The run whose end is the job’s, as it was at that end. */
  over?: Run
  ended: PromiseWithResolvers<JobEnd>
}

/**
 * Calls that run on after they answered. A job is its run, and its record lives in the run’s
 * `job` field, so it can be read after a restart; the agent that started it is woken at its
 * end. The first end of a job wins.
 */
export function backgroundJobs({ store, events, runs, tasks, log }: JobDeps): Background {
  const live = new Map<string, Live>()
  const waiting = new Map<string, ((ended: Run) => void)[]>()
  const { wake, onWake } = wakes({ store, log, keep, broke })

  runs.onEnded((run) => {
    const waiters = waiting.get(run.id) ?? []
    waiting.delete(run.id)
    for (const goOn of waiters) goOn(run)
  })
  runs.onReopened(resume)
  for (const id of runs.interruptedAtStart()) keepInterrupted(id)

  function keepInterrupted(id: string) {
    const run = runs.get(id)
    if (!run?.job || run.job.end) return
    const secs = secondsOf(run)
    const end: JobEnd = { state: 'interrupted', summary: INTERRUPTED }
    const job = {
      ...run.job,
      end: { ...end, secs: Math.round(secs), head: headOf(run.job.words, end, secs) },
      woke: false as const,
      missed: 'The Tessary restarted while it was going: nobody was woken.',
    }
    runs.update(id, { job }, { quiet: true })
  }

  /**
   * Work that was cut off goes on, and its job with it. One that had ended by itself has woken its
   * agent already: what the person goes on with there is no news for it.
   */
  function resume({ id, job, function: name, input }: Run) {
    if (job?.end?.state !== 'interrupted' || live.has(id)) return
    const { owner, words, card } = job
    const entry = enter(id, { fn: { name }, args: input, owner, words, card })
    runs.update(id, { job: present({ owner, words, card }) })
    void endWith(entry, endOfRun(entry))
  }

  function keep(id: string, fields: Partial<Run['job']>) {
    const job = runs.get(id)?.job
    if (job) runs.update(id, { job: present({ ...job, ...fields }) })
  }

  function broke(job: string, thrown: unknown) {
    const { line, detail } = problemOf(thrown)
    log(`jobs: ${job} broke: ${line}`, detail)
  }

  function secondsOf({ started, ended }: Run) {
    return Math.max(0, ((ended ?? store.now()) - started) / 1000)
  }

  function enter(id: string, entry: Omit<Live, 'job' | 'stops' | 'ended'>) {
    const job: Live = { ...entry, job: id, stops: 0, ended: Promise.withResolvers() }
    live.set(id, job)
    return job
  }

  function kitOf(entry: Live): JobKit {
    return {
      run: entry.job,
      runEnds: () => endOfRun(entry),
      async stopTask(task) {
        await tasks.stop(task)
      },
      stopRun: () => runs.stop(entry.job),
    }
  }

  async function endOfRun(entry: Live): Promise<JobEnd> {
    const { job, card } = entry
    const run = await endedRun(job)
    entry.over = run
    const lastStep = runs.lastStepsOf(job).findLast((step) => step.state !== 'doing')
    return present({
      state: run?.state === 'worked' || run?.state === 'failed' ? run.state : 'stopped',
      summary: (card?.task && tasks.get(card.task)?.summary) || lastStep?.text,
      error: run?.error,
    })
  }

  /** The run as it ended, though it may be reopened at once. */
  async function endedRun(id: string): Promise<Run | undefined> {
    const run = runs.get(id)
    if (!run || runs.isEnded(run)) return run
    return new Promise((goOn) => waiting.set(id, [...(waiting.get(id) ?? []), goOn]))
  }

  async function endOfCall(
    entry: Live,
    outcome: { card: Card } | { thrown: unknown },
  ): Promise<JobEnd> {
    const { job, fn, args, ctx } = entry
    if ('thrown' in outcome) {
      const state = runs.isStopped(job) ? 'stopped' : 'failed'
      return { state, error: problemOf(outcome.thrown) }
    }
    const { card } = outcome
    entry.card = card
    if (card.state === 'failed') {
      return present({ state: 'failed', summary: card.summary, error: card.error })
    }
    const run = runs.get(job)
    const leftOpen = card.task || (card.job && card.job !== job)
    const hooks = ctx && fn.background
    if (!hooks && !(leftOpen && run && !runs.isEnded(run))) {
      return { state: 'worked', summary: card.summary }
    }
    keep(job, { card })
    return hooks ? hooks.ends(args, card, ctx, kitOf(entry)) : endOfRun(entry)
  }

  /** Waits for the end and writes it. Nobody waits for this, so it never fails. */
  async function endWith(entry: Live, ending: Promise<JobEnd>, quiet = false) {
    try {
      const end = await ending.catch((thrown): JobEnd => {
        broke(entry.job, thrown)
        return { state: 'failed', error: problemOf(thrown) }
      })
      finish(entry, end, quiet)
    } catch (thrown) {
      broke(entry.job, thrown)
    }
  }

  function finish(entry: Live, given: JobEnd, quiet: boolean) {
    const { job, fn, owner, words, card } = entry
    if (!live.delete(job)) return

    const run = entry.over ?? runs.get(job)
    const stopped = run?.state === 'stopped' || entry.stops > 0
    const end: JobEnd = stopped ? { ...given, state: 'stopped' } : given
    const endRecord = keptEnd(end, words, run ? secondsOf(run) : 0)
    try {
      writeEnd(entry, endRecord)
    } catch (thrown) {
      // Whoever waits for the job hears of its end on a full disk too.
      broke(job, thrown)
    }
    events.emit({ kind: 'signals' })
    entry.ended.resolve(end)

    if (!owner.agent || quiet) return
    const endedJob = present({ job, fn: fn.name, words, owner, end: endRecord, card })
    wake(owner.agent, { ...endedJob, head: endRecord.head, text: wakeText(endedJob) })
  }

  /** The end goes into the job’s record, and ends a run that is still open, in one write. */
  function writeEnd({ job: id, card, over }: Live, end: KeptEnd) {
    const run = runs.get(id)
    if (!run?.job) return
    const job = present({ ...run.job, card, end })
    if (over || runs.isEnded(run)) runs.update(id, { job })
    else if (end.state === 'interrupted') runs.interrupt(id, { job })
    else runs.end(id, end.state, present({ job, error: end.error }))
  }

  return {
    begin(id, fn, args, ctx, { owner, words }) {
      enter(id, { fn, args, ctx, owner, words })
    },
    async returned(job, outcome, { quiet } = {}) {
      const entry = live.get(job)
      if (entry) await endWith(entry, endOfCall(entry, outcome), quiet)
    },
    adopt(run, owner, fn, card) {
      if (live.has(run.id) || runs.get(run.id)?.job) return
      const words = openEnded(run.what)
      const def = fn ?? { name: run.function }
      // Where that can’t be written, it is no job yet, and can be adopted later.
      runs.update(run.id, { job: present({ owner, words, card }) })
      const entry = enter(run.id, { fn: def, args: run.input, owner, words, card })
      void endWith(entry, endOfRun(entry))
    },
    onWake,
    async ended(job) {
      return live.get(job)?.ended.promise ?? runs.get(job)?.job?.end
    },
    going({ session, chat } = {}) {
      return [...live.values()]
        .filter(({ owner }) => session === undefined || owner.session === session)
        .filter(({ owner }) => chat === undefined || owner.chat === chat)
        .map(({ job }) => job)
    },
    isJob: (id) => live.has(id) || runs.get(id)?.job !== undefined,
    read(job) {
      const run = runs.get(job)
      if (!run?.job) return undefined
      const { words, end, card } = run.job
      const steps = runs.lastStepsOf(job).map((step) => step.text)
      return present<JobView>({
        job,
        function: run.function,
        words,
        state: end?.state ?? run.state,
        secs: end?.secs ?? Math.round(secondsOf(run)),
        steps: steps.filter(Boolean).slice(-WAKE_LINES),
        lines: end ? end.lines : linesSoFar(live.get(job)),
        ended: end?.head,
        result: end && resultOf(end, card),
      })
    },
    async stop(job) {
      const entry = live.get(job)
      if (!entry) return false
      const { fn, args, card, ctx } = entry
      entry.stops++
      try {
        if (fn.background?.stop) await fn.background.stop(args, card, ctx, kitOf(entry))
        else {
          if (card?.task) await tasks.stop(card.task)
          // The function of an adopted run is no longer there to end it.
          if (!card?.task || !ctx) runs.stop(job)
        }
      } catch (thrown) {
        entry.stops--
        log(`jobs: ${job}'s stop didn't work: ${problemOf(thrown).line}`)
        throw thrown
      }
      return true
    },
  }
}

function keptEnd({ state, summary, exit, lines = [], error }: JobEnd, words: string, secs: number) {
  const last = lastLines(lines)
  return present<KeptEnd>({
    state,
    secs: Math.round(secs),
    head: headOf(words, { state, summary, exit, error }, secs),
    summary,
    exit,
    lines: last.length ? last : undefined,
    error,
  })
}

function linesSoFar(entry?: Live): string[] | undefined {
  if (!entry?.fn.background?.lines) return undefined
  try {
    const lines = lastLines(entry.fn.background.lines(entry.args, entry.card, entry.ctx))
    return lines.length ? lines : undefined
  } catch {
    return undefined
  }
}

function resultOf(end: KeptEnd, card?: Card): JobView['result'] {
  const { summary = '', error } = card ?? end
  return present({ summary, error: error?.line, data: card?.data })
}
