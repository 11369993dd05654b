import { isRecord, messageOf, present, TessaryError } from '#packages/contracts'
import { Clock } from '#packages/store/light.ts'
import type { OwnPrograms } from '../shared/programs.ts'
import { isSessionId } from '../shared/session-id.ts'
import { short, withPaths } from '../shared/texts.ts'
import type {
  HelperAttachments,
  HelperDriver,
  HelperEnd,
  HelperEvent,
  HelperOptions,
  HelperSession,
  HelperTap,
} from '../types.ts'
import { controlError, controlResponse, interrupt, replyMessage, userMessage } from './messages.ts'
import { ID, MODELS, NAME } from './models.ts'
import { type ReadEvent, reader, type WireEvent } from './reader.ts'
import { effortNote, REFUSED, refusedEffort, refusedFlag } from './refusals.ts'
import type { Flag, LearnedTakes } from './takes.ts'
import { askOf, textOf } from './tool-words.ts'
import { type Carry, turnArguments } from './turn-arguments.ts'
import { type ProcessEnd, type TurnProcess, turnProcess } from './turn-process.ts'

const STOPPING = `${NAME} is stopping, so it can’t read your words now. Say them again once it has stopped.`
const UNREAD = {
  stopped: `${NAME} stopped before it read your last words.`,
  failed: `${NAME} stopped with an error before it read your last words. They go with the next thing you say.`,
  over: `${NAME} is ending this turn. It reads your words in its next one.`,
}
const PLAN_READ = 'Plan mode: the person reads the plan first. Stop here without changing anything.'

/** How long an interrupted turn may take to end by itself. */
const INTERRUPT_MS = 15_000
/** How often a turn starts again without a flag that the program refused. */
const MOST_STARTS_AGAIN = 3

/** `steering`: words given to the turn aren’t read yet; `over`: its answer came. */
type Phase = 'ended' | 'starting' | 'running' | 'steering' | 'over' | 'stopping'

interface Words extends HelperAttachments {
  text: string
}

interface State {
  options: HelperOptions
  phase: Phase
  /** The program’s own session id. */
  id?: string
  /** A cloud session that the next turn brings here. */
  pull?: string
  /** Words for the next turn. */
  queue: string[]
  /** The end of the latest turn, and of those that follow it by themselves. */
  ended: Promise<HelperEnd>
  turn?: Turn
}

/** One process. */
interface Turn {
  /** As they stood when it started. */
  options: HelperOptions
  process: TurnProcess
  /** The messages written to it, of which it has read back `heard`. */
  said: Words[]
  heard: number
  result?: Extract<WireEvent, { kind: 'result' }>
  takesPictures: boolean
  /** Interrupts it once no tool runs, if a stop waits. */
  stopStep(): void
}

interface Command {
  bin: string
  args: string[]
  takesPictures: boolean
}

export interface SessionsOptions {
  programs: OwnPrograms
  where(): string | undefined
  envOf(base?: NodeJS.ProcessEnv): NodeJS.ProcessEnv
  takes: LearnedTakes
  tap(): HelperTap | undefined
}

type Sessions = Pick<HelperDriver, 'start' | 'resumeLater' | 'say' | 'stop' | 'idle'> &
  Required<Pick<HelperDriver, 'cloudPull'>>

/**
 * Claude Code’s sessions. Each turn is one process, which is told words for as long as its input is
 * open and ends once that is closed.
 */
export function claudeSessions({ programs, where, envOf, takes, tap }: SessionsOptions): Sessions {
  const states = new WeakMap<HelperSession, State>()

  function open(options: HelperOptions, more: Pick<State, 'id' | 'pull'> = {}) {
    const end = { ok: true, text: '', session: more.id, stopped: false }
    const ended = Promise.resolve(end)
    const state: State = { options, phase: 'ended', queue: [], ended, ...more }
    const session: HelperSession = {
      helper: ID,
      folder: options.folder,
      model: options.model,
      get id() {
        return state.id
      },
      get running() {
        return state.turn !== undefined
      },
      get pid() {
        return state.turn?.process.pid
      },
    }
    states.set(session, state)
    return { session, state }
  }

  /** Starts a turn and answers its end. Events come only after the call. */
  function launch(state: State, words: Words, carry: Carry, startsAgain = 0): Promise<HelperEnd> {
    const { options } = state
    const bin = tap()?.bin ?? options.bin ?? where()
    if (options.signal?.aborted) return endAtOnce(state, { ok: false, text: '', stopped: true })
    if (!bin) {
      return endAtOnce(state, { ok: false, text: `${NAME} isn’t on this Mac.`, stopped: false })
    }
    const taken = takes.takesNow(bin)
    const { args, notes } = turnArguments(options, taken, carry, takes.refusedBy(bin))
    if (startsAgain === 0) {
      queueMicrotask(() => {
        for (const text of notes) tell(state, note(text))
      })
    }
    const command = { bin, args, takesPictures: taken.images }
    return run(state, command, words, carry, (flag, said) => {
      if (startsAgain === MOST_STARTS_AGAIN) return undefined
      // A refused level is known already, and doesn’t stand for the whole setting.
      if (flag !== '--effort' || !takes.refusedBy(bin).has(`--effort=${options.effort}`)) {
        takes.refuse(bin, flag)
        tell(state, note(REFUSED[flag]))
      }
      const ended = launch(state, words, carry, startsAgain + 1)
      for (const more of said) say(state, more)
      return ended
    })
  }

  /**
   * Runs one process. `again` is called when it ended before it began since it refused a flag, with
   * what was said to it after its first words; it may answer the end of another start.
   */
  function run(
    state: State,
    { bin, args, takesPictures }: Command,
    words: Words,
    carry: Carry,
    again: (flag: Flag, said: Words[]) => Promise<HelperEnd> | undefined,
  ): Promise<HelperEnd> {
    const { options } = state
    const { folder, model, signal } = options
    const read = reader(folder)
    const tapped = tap()
    let printed = false

    function onLine(line: string) {
      if (!line.trim()) return
      printed = true
      if (state.phase === 'starting') {
        state.phase = turn.said.length - turn.heard > 1 ? 'steering' : 'running'
      }
      guarded(options, () => options.onLine?.(line))
      guarded(options, () => tapped?.onLine?.(line, { helper: ID, folder, model }))
      const events = read.feed(line)
      state.id = read.session ?? state.id
      for (const event of events) hear(state, turn, event, carry)
      turn.stopStep()
    }

    const stopNow = () => stopTurn(state, true)
    signal?.addEventListener('abort', stopNow, { once: true })

    const ended = Promise.withResolvers<HelperEnd>()
    function onEnd(end: ProcessEnd) {
      signal?.removeEventListener('abort', stopNow)
      const refuses = !printed && end.exit !== 0 && state.phase !== 'stopping'
      const flag = refuses ? refusedFlag(end.errors, args) : undefined
      ended.resolve((flag && again(flag, turn.said.slice(1))) ?? endTurn(state, turn, end))
    }

    const onErrors = effortWatch(state, bin, args)
    const place = { cwd: folder, env: envOf(options.env) }
    const process = turnProcess(programs, [bin, args], place, { onLine, onErrors, onEnd })
    let interrupted = false
    const turn: Turn = {
      options,
      process,
      said: [],
      heard: 0,
      takesPictures,
      stopStep() {
        if (interrupted || state.phase !== 'stopping' || read.running().length > 0) return
        interrupted = true
        process.write(interrupt(Clock.now()))
        process.closeInput()
        process.terminateIn(INTERRUPT_MS)
      },
    }
    state.turn = turn
    state.phase = 'starting'
    say(state, words)
    return ended.promise
  }

  /** Tells once when the program or the model goes on without the effort level it was given. */
  function effortWatch(state: State, bin: string, args: string[]) {
    const { effort, model } = state.options
    let watching = effort !== undefined && args.includes('--effort')
    return (errors: string) => {
      const who = watching && effort ? refusedEffort(errors, effort) : undefined
      if (!who || !effort) return
      watching = false
      if (who === 'program') takes.refuse(bin, `--effort=${effort}`)
      const name = MODELS.find(({ id }) => id === model)?.name ?? 'This model'
      tell(state, note(effortNote(who === 'program' ? 'This Claude Code' : name, effort)))
    }
  }

  function endTurn(state: State, turn: Turn, end: ProcessEnd): HelperEnd | Promise<HelperEnd> {
    const stopped = state.phase === 'stopping'
    const anyUnread = turn.heard < turn.said.length || state.queue.length > 0
    state.phase = 'ended'
    state.turn = undefined
    if (state.id) state.pull = undefined

    const how = present({ ...howItEnded(turn, end, stopped), session: state.id, stopped })
    if (stopped) {
      if (anyUnread) tell(state, note(UNREAD.stopped))
      state.queue = []
    } else {
      // The first words are the turn’s own: they failed or were answered with it.
      const unread = turn.said.slice(Math.max(turn.heard, 1)).map(asText)
      state.queue.unshift(...unread)
      if (how.ok && state.queue.length > 0 && state.id) return next(state)
      if (!how.ok && state.queue.length > 0) tell(state, note(UNREAD.failed))
    }
    tellEnd(state, how)
    return how
  }

  /** A turn with the queued words and these, which carries the session on. */
  function next(state: State, { text, files, images }: Partial<Words> = {}) {
    const words = [...state.queue.splice(0), ...(text === undefined ? [] : [text])].join('\n\n')
    const carry = state.id ? { resume: state.id } : { pull: state.pull }
    return launch(state, { text: words, files, images }, carry)
  }

  function stateOf(session: HelperSession) {
    const state = states.get(session)
    if (!state) throw new Error('No such session.')
    return state
  }

  return {
    start({ brief: text, files, images, ...options }) {
      const { session, state } = open(options)
      state.ended = launch(state, { text, files, images }, {})
      return session
    },
    resumeLater: ({ id, ...options }) => open(options, { id: checked(id) }).session,
    cloudPull: ({ cloud, ...options }) => open(options, { pull: checked(cloud) }).session,

    say(session, text, { files, images, ...settings } = {}) {
      const state = stateOf(session)
      state.options = { ...state.options, ...present(settings) }
      const words = { text, files, images }
      switch (state.phase) {
        case 'stopping':
          return { kept: false, why: STOPPING }
        case 'ended':
          if (!state.id && !state.pull) {
            throw new Error('This session never started, so it can’t carry on.')
          }
          state.ended = next(state, words)
          return { kept: true }
        case 'over':
          state.queue.push(asText(words))
          tell(state, note(UNREAD.over))
          return { kept: true }
        default:
          if (state.turn?.process.inputOpen()) {
            say(state, words)
            if (state.phase === 'running') state.phase = 'steering'
          } else {
            state.queue.push(asText(words))
          }
          return { kept: true }
      }
    },

    stop(session, { now = false } = {}) {
      const state = states.get(session)
      if (state && stopTurn(state, now)) return { stopped: true }
      return { stopped: false, why: `${NAME} isn’t working on anything now.` }
    },

    idle: async (session) => stateOf(session).ended,
  }
}

function stopTurn(state: State, now: boolean): boolean {
  if (!state.turn) return false
  state.phase = 'stopping'
  if (now) state.turn.process.terminate()
  else state.turn.stopStep()
  return true
}

/** Writes words to the running process. */
function say({ turn }: State, words: Words) {
  if (!turn) return
  turn.said.push(words)
  turn.process.write(userMessage(words.text, words, turn.takesPictures))
}

function hear(state: State, turn: Turn, event: ReadEvent, carry: Carry) {
  switch (event.kind) {
    case 'control':
      return control(state, turn, event)
    case 'result': {
      const stopping = state.phase === 'stopping'
      turn.result = { ...event, ok: event.ok && !stopping }
      // What it hasn’t read yet it answers in this same process.
      if (!stopping && turn.heard < turn.said.length && turn.process.inputOpen()) return
      turn.process.closeInput()
      if (!stopping) state.phase = 'over'
      return
    }
    case 'heard': {
      turn.heard += 1
      if (state.phase === 'steering' && turn.heard >= turn.said.length) state.phase = 'running'
      // Whoever started the session knows that it reads its first words.
      const told = turn.heard > 1 || carry.resume || carry.pull
      if (told && event.text) tell(state, event)
      return
    }
    default:
      tell(state, event)
  }
}

function control(
  state: State,
  { process, options }: Turn,
  { id, request }: Extract<WireEvent, { kind: 'control' }>,
) {
  if (request.subtype !== 'can_use_tool') return process.write(controlError(id))
  const tool = textOf(request.tool_name) ?? ''
  const input = isRecord(request.input) ? request.input : {}
  if (tool === 'ExitPlanMode' && options.mode === 'plan') {
    const plan = textOf(input.plan)
    if (plan?.trim()) tell(state, { kind: 'text', text: plan })
    const response = { behavior: 'deny', message: PLAN_READ }
    return process.write(controlResponse(id, response))
  }

  let answered = false
  tell(state, {
    ...present({ kind: 'ask', id, step: textOf(request.tool_use_id), tool, input }),
    ...askOf(options.folder, tool, input),
    answer(reply) {
      if (answered) return
      answered = true
      process.write(replyMessage(id, input, reply))
    },
  })
}

function howItEnded(
  { result }: Turn,
  { exit, errors, notStarted }: ProcessEnd,
  stopped: boolean,
): Pick<HelperEnd, 'ok' | 'text' | 'detail'> {
  if (result && (exit === 0 || result.ok || stopped)) {
    const { ok, text, detail } = result
    return { ok, text, detail: detail && short(detail, 400) }
  }
  if (stopped) return { ok: false, text: '' }
  if (notStarted !== undefined) {
    const detail = short(messageOf(notStarted), 400)
    return { ok: false, text: `${NAME} couldn’t start.`, detail }
  }
  const lastLine = errors.split('\n').findLast((line) => line.trim())
  const detail = short(lastLine || result?.detail || `exit ${exit}`, 400)
  return { ok: false, text: `${NAME} stopped before it finished.`, detail }
}

/** A turn that starts no process. Its event comes after the call, as all others do. */
async function endAtOnce(state: State, end: HelperEnd): Promise<HelperEnd> {
  state.phase = 'ended'
  state.turn = undefined
  const how = present({ ...end, session: state.id })
  await Promise.resolve()
  tellEnd(state, how)
  return how
}

function tellEnd(state: State, { ok, text, detail, session, stopped }: HelperEnd) {
  if (ok || stopped) tell(state, present({ kind: 'done', text, session }))
  else tell(state, present({ kind: 'failed', text, detail, session }))
}

function tell({ options }: State, event: HelperEvent) {
  guarded(options, () => options.onEvent(event))
}

/** A hearer that fails must end neither the turn nor the engine. */
function guarded({ log }: HelperOptions, work: () => void) {
  try {
    work()
  } catch (error) {
    log?.(`${NAME}: hearing a turn failed`, messageOf(error))
  }
}

function note(text: string): HelperEvent {
  return { kind: 'note', text }
}

/** Words for a later turn keep what goes with them by its path. */
function asText({ text, files = [], images = [] }: Words): string {
  return withPaths(text, [...files, ...images])
}

/** The id becomes a word on a command line, where it must not read as an option. */
function checked(id: string): string {
  if (isSessionId(id)) return id
  throw new TessaryError(`That isn’t the id of a session of ${NAME}.`, { status: 400 })
}
