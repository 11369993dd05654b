import { closedAnswer } from '#packages/asks'
import {
  type AskAnswer,
  type AskChoice,
  type AskFields,
  asksOnDevice,
  type FunctionContext,
  present,
  type RunHandle,
  type StepHandle,
} from '#packages/contracts'
import { within } from '#packages/os'
import { makeId } from '#packages/store'
import { isNo } from './asking.ts'
import type { Call, CallRun } from './call.ts'
import { keepPassing } from './call-run.ts'
import { checkMayAsk } from './extension-ask.ts'
import { placePath } from './place-path.ts'
import type { Dispatch, DispatchDeps } from './types.ts'

/**
 * What a running function reaches the engine through. Everything it tells lands on the call’s
 * run. It is made once for a call, before that run is open; until then the members that need
 * the run throw.
 */
export function contextOf(call: Call, deps: DispatchDeps, dispatch: Dispatch): FunctionContext {
  const { fn, caller, extras, rules } = call
  const { store, runs, asks, things, tasks } = deps
  let handle: RunHandle | undefined

  function opened(): CallRun {
    if (call.on) return call.on
    throw new Error(`${fn.name}: its run isn't open yet (an estimate can't use the run)`)
  }

  function run(): RunHandle {
    const on = opened()
    if (on.kind === 'parent') handle ??= runBeside(on.run.id, deps)
    handle ??= on.kind === 'passing' ? passingRun(on, deps) : runHandle(on.run.id, deps)
    return handle
  }

  async function raise(ask: AskFields, onDevice: boolean): Promise<AskAnswer> {
    const { id } = opened().run
    if (extras.extension) checkMayAsk(ask, extras.extension, asks)
    const raised = asks.add(
      present({
        ...ask,
        onDevice: onDevice || undefined,
        app: fn.app,
        run: id,
        // So it goes with the extension.
        extension: extras.extension?.id,
        for: ask.for ?? extras.extension?.name ?? deps.describe(caller),
      }),
      { keepAnswer: ask.id !== undefined },
    )
    runs.move(id, 'waiting')
    const step = run().step(ask.title, { state: 'waiting' })
    const answer = await asks.wait(raised.id, id)
    const from = answer.device ? `, from ${answer.device.name}` : ''
    step.done(`${ask.title} ${answer.label}${from}`)
    runs.goOn(id)
    call.declined = isNo(answer)
    return answer
  }

  async function askChat(text: string): Promise<string | undefined> {
    const step = run().step(text, { state: 'waiting', app: fn.app })
    const answer = await deps.answer(caller, text, { app: fn.app, run: opened().run.id })
    step.done(answer ? `Chat answered: ${answer}` : `${text} Asked you.`)
    return answer || undefined
  }

  return {
    caller,
    limits: extras.limits ?? {},
    refs: extras.refs ?? [],
    get run() {
      return run()
    },
    get agreed() {
      return call.agreed === true
    },
    async call(name, input, more) {
      const { chat, agent, space, web } = caller
      const { id } = opened().run
      return dispatch(
        name,
        input,
        present({ origin: 'app', app: fn.app, run: id, chat, agent, space, web }),
        { ...more, limits: { ...extras.limits, ...more?.limits, depth: call.depth + 1 } },
      )
    },
    ask: async (ask) => raise(ask, ask.onDevice || asksOnDevice(fn)),
    async question(text, { sub, answers = [] } = {}) {
      const chatAnswer = caller.chat === undefined ? undefined : await askChat(text)
      if (chatAnswer) return chatAnswer

      const choices = answers.map((label): AskChoice => ({ value: label, label, kind: 'plain' }))
      const answer = await raise(
        {
          title: text,
          sub,
          quote: { who: 'Your answer', text: '' },
          answers: [
            ...choices,
            { value: 'answer', label: 'Answer', kind: 'edit' },
            { value: 'skip', label: 'Don’t know', kind: 'quiet' },
          ],
        },
        false,
      )
      // The words of an ask that closed with its work are nobody’s answer.
      if (answer.value === 'skip' || closedAnswer(answer)) return undefined
      return answer.value === 'answer' ? answer.edited : answer.value
    },
    things: {
      add: (thing) => things.add(thing),
      get: (id) => things.get(id),
      remove: (id) => things.remove(id),
      ref: (thing) => things.ref(thing),
    },
    tasks: {
      add: (task) => tasks.add(task),
      update: (id, patch) => tasks.update(id, patch),
      get: (id) => tasks.get(id),
    },
    paths: present({
      ...store.paths,
      temp: () => store.temp.of(scratchOf(opened())),
      writable: rules.writable,
    }),
    pathFor(path, options) {
      const place = placePath(path, rules, options)
      if (!options?.reads && within(place, store.paths.work)) store.needWork()
      return place
    },
    now: () => store.now(),
    log: (line, detail) => deps.log(`${fn.name}: ${line}`, detail),
  }
}

/** A passing read’s id is only a time, so two at once would share a folder that goes with one. */
function scratchOf(on: CallRun): string {
  if (on.kind === 'passing') on.scratch ??= makeId('read')
  return on.scratch ?? on.run.id
}

/** A run as the work under it reaches it. */
export function runHandle(id: string, { runs }: Pick<DispatchDeps, 'runs'>): RunHandle {
  return {
    id,
    step(text, more) {
      const step = runs.step(id, text, more)
      const mark = (state: 'done' | 'failed' | 'waiting') => (words?: string, fields?: object) => {
        runs.updateStep(step.id, { ...fields, state, ...(words ? { text: words } : {}) })
      }
      return { id: step.id, done: mark('done'), failed: mark('failed'), waiting: mark('waiting') }
    },
    made: (ref) => runs.made(id, ref),
    cost: (dollars) => runs.cost(id, dollars),
    plan() {
      runs.update(id, { plan: true })
    },
    provider(name, model) {
      runs.update(id, present({ provider: name, model }))
    },
    stopped: () => runs.isStopped(id),
  }
}

/**
 * A run for work beside its own: what that costs counts on whoever charged it, and the run goes
 * on naming who does its own.
 */
export function runBeside(id: string, deps: Pick<DispatchDeps, 'runs'>): RunHandle {
  let by: string | undefined
  return {
    ...runHandle(id, deps),
    cost: (dollars) => deps.runs.cost(id, dollars, by),
    plan() {},
    provider(name) {
      by = name
    },
  }
}

/** Nothing is kept of a read that passes on its own, unless it charges something. */
function passingRun(on: CallRun, deps: Pick<DispatchDeps, 'runs'>): RunHandle {
  const nothing = () => {}
  const step: StepHandle = { id: on.run.id, done: nothing, failed: nothing, waiting: nothing }
  const keptRun = () => (on.kind === 'own' ? runHandle(on.run.id, deps) : undefined)
  return {
    get id() {
      return on.run.id
    },
    step: (text, more) => keptRun()?.step(text, more) ?? step,
    made: (ref) => keptRun()?.made(ref),
    cost(dollars) {
      if (dollars > 0 && !keptRun()) keepPassing(on, deps)
      keptRun()?.cost(dollars)
    },
    plan: () => keptRun()?.plan(),
    provider(name, model) {
      if (!keptRun()) on.run = present({ ...on.run, provider: name, model })
      keptRun()?.provider(name, model)
    },
    stopped: () => keptRun()?.stopped() ?? false,
  }
}
