import { stageOf } from '#packages/agent'
import {
  INTERRUPTED,
  isRecord,
  present,
  type Run,
  type RunStep,
  type Task,
} from '#packages/contracts'
import { type Engine, namesOf } from '#packages/engine'
import type { Step, Work, WorkEnd } from '#packages/parts/src/chat/items.ts'
import { stepMarks } from '../view/step-marks.ts'
import { cutStep } from '../view/story.ts'
import { codeReader } from './code.ts'
import { awaitsEnd, designReader } from './design.ts'
import { handbackOf } from './handbacks.ts'
import { jobReader } from './job.ts'
import { labReader } from './lab.ts'
import { plainReader, type Reader, type Reading, readData } from './reading.ts'
import type { WorkSource } from './sources.ts'
import { spacesReader } from './spaces.ts'
import { studioReader } from './studio.ts'
import { awaitsStill, threedReader } from './threed.ts'
import type { BuiltWork } from './types.ts'
import { cutOff, workStateOfRun, workStateOfTask } from './work-state.ts'

export type Works = ReturnType<typeof works>

/**
 * Builds the cards of work that other apps do for a chat: from the record of the work, then
 * filled in by what the app that does it says. A card whose work has ended is kept with its
 * buttons for the engine’s life, so that a chat opened again asks nobody about it.
 */
export function works(e: Engine, plain: (text: string) => string) {
  const finished = new Map<string, BuiltWork>()
  const names = namesOf(e)
  const read = readData(e)
  const [job, studio, threed] = [jobReader(e), studioReader(e), threedReader()]
  const readers: Record<string, Reader> = {
    lab: labReader,
    code: codeReader,
    design: designReader,
    spaces: spacesReader,
    threed,
  }

  function readerOf({ kind, run, task }: WorkSource & { task?: Task }, app: string): Reader {
    if (kind === 'job') return job
    const own = task && Object.hasOwn(readers, app) ? readers[app] : undefined
    return own ?? (app === 'studio' && run ? studio : plainReader)
  }

  function cardStep(step: RunStep): Step {
    const { text, state, detail } = step
    const { app, logo, secs } = stepMarks(step)
    return present({ text: plain(text), state, app, logo, detail: detail && plain(detail), secs })
  }

  /** The card as the work’s own record tells it. */
  function baseOf({ run, card, ...source }: WorkSource): Work {
    const task = source.kind === 'task' ? source.task : undefined
    const work = task ?? run
    if (!work) throw new Error('chat: a work card has neither task nor run')
    const state = task ? workStateOfTask(task) : workStateOfRun(work as Run)
    const stage = run && stageOf(run.id)
    const doing = task && (task.now ?? (stage?.state === 'working' ? stage.now : undefined))
    const steps = run ? e.runs.stepsOf(run.id).map(cardStep) : []
    const ended = work.ended ?? (state === 'working' ? undefined : run?.ended) ?? e.store.now()
    return {
      id: work.id,
      app: work.app,
      title: task ? task.title : (run?.what ?? ''),
      state,
      waiting: task?.state === 'waiting' || undefined,
      now: doing,
      started: work.started,
      secs: Math.max(1, Math.round((ended - work.started) / 1000)),
      cost: task?.cost ?? (run && e.runs.costOf(run.id)),
      steps: state === 'working' ? steps : steps.map(cutStep),
      made: [],
      open: task ? task.open : (card?.open ?? `#/${work.app}`),
    }
  }

  function stopWork({ kind, run }: WorkSource, id: string) {
    return async () => {
      if (kind === 'task') await e.tasks.stop(id)
      else if (kind === 'job') await e.background.stop(id)
      else if (run) e.runs.stop(run.id)
    }
  }

  /** Work that the engine’s end cut off can be asked for again, as it was. */
  function interrupted(work: Work, hows: BuiltWork['hows'], run?: Run, more?: object) {
    if (!hows.again && run && isRecord(run.input) && e.registry.get(run.function)) {
      const words = `Ask again: ${work.title}`
      hows.again = { call: run.function, input: { ...run.input, ...more }, words }
    }
    work.ended = INTERRUPTED
    work.result = 'Interrupted'
    if (hows.again) work.acts = [{ key: 'again', label: 'Ask again' }, ...(work.acts ?? [])]
  }

  function whyFailed(work: Work, { run, task }: Pick<Reading, 'run' | 'task'>) {
    const name = names.nameOf(work.app) ?? work.app
    work.line = run?.error?.line || task?.summary || `${name} couldn’t finish.`
    const detail = run?.error?.detail
    if (detail) work.quote ??= { who: `${name} said`, text: detail }
  }

  return {
    /** It never fails because an app’s read fails. */
    async build(source: WorkSource): Promise<BuiltWork> {
      const { run, card } = source
      const task = source.kind === 'task' ? source.task : undefined
      const id = task?.id ?? run?.id ?? ''
      const before = finished.get(id)
      if (before) return before

      const base = baseOf(source)
      const report = await readerOf(source, base.app)({ work: base, task, run, card, plain, read })
      const work: Work = { ...base, ...present(report.work) }
      const hows = { ...report.hows }
      if (work.state === 'stopped' && cutOff({ task, run }))
        interrupted(work, hows, run, report.again)
      if (work.state !== 'working') {
        work.now = undefined
        work.next = undefined
        if (task && (task.handback || task.summary || task.made?.length))
          work.end = endFromHandback(task)
      }
      if (work.state === 'failed' && !work.line) whyFailed(work, { run, task })

      const refs = [...(task?.made ?? []), ...(run?.made ?? [])]
      const over = base.state !== 'working'
      const built: BuiltWork = {
        work: present(work),
        hows,
        stop: report.stop ?? stopWork(source, id),
        run: run?.id,
        ended: (task ?? run)?.ended ?? (over ? run?.ended : undefined),
        refs: refs.filter(({ id }, at) => refs.findIndex((ref) => ref.id === id) === at),
      }
      // A session that the person carries on in its app works again after its task ended.
      const settled = over && work.state !== 'working'
      const awaits = awaitsStill(work, task?.summary) || (task && awaitsEnd(task))
      if (settled && !work.stage?.options && !awaits) {
        built.kept = true
        finished.set(id, built)
      }
      return built
    },
  }
}

/** What the task handed back, as its card shows it. */
function endFromHandback(task: Task): WorkEnd {
  const { said, changed, needs, opens, things, picture } = handbackOf(task)
  const titleOf = (id: string) => things.find((thing) => thing.id === id)?.title ?? id
  return {
    said,
    changed: [...changed],
    needs,
    opens: opens.map(({ thing, link }) => ({ thing, title: titleOf(thing), link })),
    picture: picture?.src
      ? { src: picture.src, alt: picture.alt, title: titleOf(picture.thing) }
      : undefined,
  }
}
