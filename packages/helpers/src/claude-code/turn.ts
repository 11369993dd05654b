import { present } from '#packages/contracts'
import { Clock } from '#packages/store/light.ts'
import { effortNote } from '../shared/effort.ts'
import { fieldsOf, textOf } from '../shared/fields.ts'
import type { OwnPrograms } from '../shared/programs.ts'
import type { SessionState, Turn, TurnEnd, TurnStart, Words } from '../shared/sessions.ts'
import { short } from '../shared/texts.ts'
import { brokenOff, type ProcessEnd, turnProcess } from '../shared/turn-process.ts'
import { controlError, controlResponse, interrupt, replyMessage, userMessage } from './messages.ts'
import { MODELS, NAME } from './models.ts'
import { type ReadEvent, reader, type WireEvent } from './reader.ts'
import { REFUSED, refusedEffort, refusedFlag } from './refusals.ts'
import type { Flag, LearnedTakes } from './takes.ts'
import { askOf } from './tool-words.ts'
import { turnArguments } from './turn-arguments.ts'

const PLAN_READ = 'Plan mode: the person reads the plan first. Stop here without changing anything.'

/** How long an interrupted turn may take to end by itself. */
const INTERRUPT_MS = 15_000
/** How often a turn starts again without a flag that the program refused. */
const MOST_STARTS_AGAIN = 3

export interface ClaudeTurns {
  programs: OwnPrograms
  envOf(base?: NodeJS.ProcessEnv): NodeJS.ProcessEnv
  takes: LearnedTakes
}

/**
 * A turn of Claude Code: a process that is told words for as long as its input is open, and ends once
 * that is closed. One that ends before it began, since it refused a flag, is followed by another.
 */
export function claudeTurn(
  turns: ClaudeTurns,
  state: SessionState,
  start: TurnStart,
  startsAgain = 0,
): Turn {
  const { programs, envOf, takes } = turns
  const { options, id: resume, pull } = state
  const { bin, words } = start
  const read = reader(options.folder)
  const abilities = takes.takesNow(bin)
  const { args, notes } = turnArguments(options, abilities, { resume, pull }, takes.refusedBy(bin))
  if (startsAgain === 0) {
    queueMicrotask(() => {
      for (const text of notes) state.tell({ kind: 'note', text })
    })
  }

  let printed = false
  /** How many of the messages written to it the program has read back. */
  let heard = 0
  let result: Extract<WireEvent, { kind: 'result' }> | undefined
  let interrupted = false

  function onLine(line: string) {
    if (!line.trim()) return
    printed = true
    start.onLine(line)
    const events = read.feed(line)
    state.id = read.session ?? state.id
    for (const event of events) hear(event)
    interruptIdle()
  }

  function hear(event: ReadEvent) {
    switch (event.kind) {
      case 'control':
        return control(event)
      case 'result': {
        const stopping = state.phase === 'stopping'
        result = { ...event, ok: event.ok && !stopping }
        // What it hasn’t read yet it answers in this same process.
        const allRead = heard > 0 && state.unread.length === 0
        if (!stopping && !allRead && process.inputOpen()) return
        process.closeInput()
        if (!stopping) state.phase = 'over'
        return
      }
      case 'heard':
        heard += 1
        if (heard > 1) state.unread.shift()
        // It answers once more: an earlier answer doesn’t tell how that ends.
        result = undefined
        // Whoever started the session knows that it reads its first words.
        if ((heard > 1 || resume || pull) && event.text) state.tell(event)
        return
      default:
        state.tell(event)
    }
  }

  function control({ id, request }: Extract<WireEvent, { kind: 'control' }>) {
    if (request.subtype !== 'can_use_tool') return process.write(controlError(id))
    const tool = textOf(request.tool_name) ?? ''
    const input = fieldsOf(request.input)
    if (tool === 'ExitPlanMode' && options.mode === 'plan') {
      const plan = textOf(input.plan)
      if (plan?.trim()) state.tell({ kind: 'text', text: plan })
      const response = { behavior: 'deny', message: PLAN_READ }
      return process.write(controlResponse(id, response))
    }

    let answered = false
    state.tell({
      ...present({ kind: 'ask', id, step: textOf(request.tool_use_id), tool, input }),
      ...askOf(options.folder, tool, input),
      answer(reply) {
        if (answered) return
        answered = true
        process.write(replyMessage(id, input, reply))
      },
    })
  }

  /** Interrupts it once no tool runs, if a stop waits. */
  function interruptIdle() {
    if (interrupted || state.phase !== 'stopping' || read.running().length > 0) return
    interrupted = true
    process.write(interrupt(Clock.now()))
    process.closeInput()
    process.terminateIn(INTERRUPT_MS)
  }

  function onEnd(end: ProcessEnd) {
    const refuses = !printed && end.exit !== 0 && state.phase !== 'stopping'
    const flag = refuses ? refusedFlag(end.errors, args) : undefined
    if (flag && startsAgain < MOST_STARTS_AGAIN) return startAgain(flag)
    start.onEnd({ ...howItEnded(end), unheard: heard === 0 })
  }

  function startAgain(flag: Flag) {
    // A refused level is known already, and doesn’t stand for the whole setting.
    if (flag !== '--effort' || !takes.refusedBy(bin).has(`--effort=${options.effort}`)) {
      takes.refuse(bin, flag)
      state.tell({ kind: 'note', text: REFUSED[flag] })
    }
    const turn = claudeTurn(turns, state, start, startsAgain + 1)
    state.turn = turn
    for (const more of state.unread) turn.say(more)
  }

  function howItEnded(end: ProcessEnd): TurnEnd {
    const stopped = state.phase === 'stopping'
    if (result && (end.exit === 0 || result.ok || stopped)) {
      const { ok, text, detail } = result
      return { ok, text, detail: detail && short(detail, 400) }
    }
    return stopped ? { ok: false, text: '' } : brokenOff(NAME, end, result?.detail || undefined)
  }

  const process = turnProcess(
    programs,
    [bin, args],
    { cwd: options.folder, env: envOf(options.env) },
    { onLine, onEnd, onErrors: effortWatch(takes, state, bin, args) },
  )
  const say = (words: Words) => process.write(userMessage(words.text, words, abilities.images))
  say(words)
  return {
    pid: process.pid,
    say,
    stop: (now) => (now ? process.terminate() : interruptIdle()),
  }
}

/** Tells once when the program or the model goes on without the effort level it was given. */
function effortWatch(takes: LearnedTakes, state: SessionState, bin: string, args: string[]) {
  const { effort, model } = state.options
  let watching = effort !== undefined && args.includes('--effort')
  return (errors: string) => {
    const who = watching && effort ? refusedEffort(errors, effort) : undefined
    if (!who || !effort) return
    watching = false
    if (who === 'program') takes.refuse(bin, `--effort=${effort}`)
    const name = MODELS.find(({ id }) => id === model)?.name ?? 'This model'
    const text = effortNote(who === 'program' ? 'This Claude Code' : name, effort, 'didn’t take')
    state.tell({ kind: 'note', text })
  }
}
