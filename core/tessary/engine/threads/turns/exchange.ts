import { basename } from 'node:path'
import { count, isRecord, present, type Run, type RunStep } from '#packages/contracts'
import type { CallEntry, NoteEntry, ResultEntry, SessionEntry, UserEntry } from '#packages/sessions'
import type { FeatureState } from '../../types/feature-state.ts'
import type { ThreadTurn } from '../../types/threads.ts'
import { lineOf } from '../line-of.ts'
import { wordsIn } from '../rows.ts'
import { askTurn } from './ask-turn.ts'
import type { Built } from './built.ts'
import { changeOf } from './changes.ts'
import { type Fold, stepOfCall } from './fold.ts'

export interface Exchange {
  /** From 1; 0 for what came before the first. */
  number: number
  /** At least one, in the order written. */
  entries: readonly SessionEntry[]
  /** A chat’s run of it. */
  run?: Run
}

/** How an exchange says that it ended. */
export type EndNote = 'failed' | 'stopped' | 'done'

/** One stretch of tool calls, as long as it is gathered. */
interface Stretch extends Fold {
  /** What tools showed, to come after the steps. */
  pictures: Built[]
}

/** The turns of one exchange, but for its end. */
export function exchangeTurns(n: FeatureState, { number, entries, run }: Exchange) {
  const turns: Built[] = []
  const endNotes = new Set<EndNote>()
  const calls = new Map<string, { step: Fold['steps'][number]; stretch: Stretch }>()
  const asks = new Map<string, Built>()
  let runSteps = run ? n.e.runs.stepsOf(run.id) : []
  let stretch: Stretch | undefined

  function add(turn: ThreadTurn, more: Partial<Built> = {}) {
    turns.push({ turn, exchange: number, upd: turn.at, ...more })
  }

  function open({ id, at }: SessionEntry, from = at): Stretch {
    stretch ??= {
      id: `s-${id}`,
      at: from,
      upd: at,
      steps: [],
      pictures: [],
      files: new Set(),
      plus: 0,
      minus: 0,
    }
    return stretch
  }

  function close() {
    const closed = stretch
    stretch = undefined
    if (!closed) return
    takeRunSteps(closed)
    const { id, at, upd, steps, files, plus, minus, pictures } = closed
    if (steps.length > 0) {
      add({ id, at, by: 'mac', steps: [], fold: '' }, { upd, fold: closed })
    }
    if (files.size > 0) {
      const line = `A change to ${count(files.size, 'file')}`
      const change = { files: files.size, plus, minus, line }
      add({ id: `${id}.change`, at: upd, by: 'mac', change })
    }
    turns.push(...pictures)
  }

  /** What the run says of its steps is plainer than the calls, and stands in their place. */
  function takeRunSteps(closed: Stretch) {
    // An entry and its step are written one after the other, often in two milliseconds.
    const ownSteps = runSteps.filter(({ at }) => at <= closed.upd + 1)
    const [first] = ownSteps
    if (!first) return
    runSteps = runSteps.filter((step) => !ownSteps.includes(step))
    closed.steps = ownSteps.map(plainStep)
    closed.at = Math.min(closed.at, first.at)
  }

  function said(entry: UserEntry) {
    const { id, at, from, steer, images = [], files = [] } = entry
    close()
    add(
      present({
        id,
        at,
        by: 'you' as const,
        text: wordsIn(entry),
        from: from?.name,
        device: from?.device,
        steer: steer && present({ step: steer.step, next: steer.next }),
      }),
    )
    for (const picture of pictureTurns(entry, 'you')) turns.push(picture)
    for (const [place, path] of files.entries()) {
      const ref = `${id}.${images.length + place}`
      const file = { ref, name: basename(path), size: null }
      add({ id: ref, at, by: 'you', file }, { path })
    }
  }

  function pictureTurns(entry: SessionEntry, by: 'you' | 'mac'): Built[] {
    const { id, at } = entry
    const images = 'images' in entry ? (entry.images ?? []) : []
    return images.map((path, place) => {
      const ref = `${id}.${place}`
      const turn = { id: ref, at, by, picture: { ref, alt: basename(path) } }
      return { turn, exchange: number, upd: at }
    })
  }

  function called(entry: CallEntry) {
    const { at, call } = entry
    const into = open(entry)
    const step = { text: stepOfCall(entry), state: 'doing' as const, tool: call.name }
    into.steps.push(step)
    into.upd = Math.max(into.upd, at)
    calls.set(call.id, { step, stretch: into })
    const change = changeOf(call.name, call.args)
    if (change) countLines(into, change.file, change)
  }

  function countLines(
    into: Stretch,
    file: string,
    { plus, minus }: { plus: number; minus: number },
  ) {
    into.files.add(file)
    into.plus += plus
    into.minus += minus
  }

  function answered(entry: ResultEntry) {
    const { id, at, text, call, card, result } = entry
    const openCall = calls.get(call.id)
    if (!openCall) return
    const { step, stretch: into } = openCall
    step.state = text === 'failed' || card?.state === 'failed' ? 'failed' : 'done'
    if (card?.summary && !/^\p{Lu}/u.test(call.name)) step.text = card.summary
    if (step.state === 'failed') {
      step.detail = lineOf(card?.error?.line || result || '', 200) || undefined
    }
    const { diff } = call.args
    for (const file of Array.isArray(diff) ? diff.filter(isRecord) : []) {
      const { path, added, removed } = file
      countLines(into, String(path), { plus: Number(added) || 0, minus: Number(removed) || 0 })
    }
    into.upd = Math.max(into.upd, at)
    const target = into === stretch ? into.pictures : turns
    target.push(...pictureTurns(entry, 'mac'))

    if (card && card.made.length > 0) {
      close()
      const state = card.state === 'failed' ? 'failed' : 'done'
      const titles = card.made.map(({ title }) => title)
      add({
        id: `${id}.card`,
        at,
        by: 'mac',
        card: { line: lineOf(card.summary), state, made: titles },
      })
    } else if (card?.task) {
      close()
      // What the work is comes from its task, when the turn goes.
      add({ id: `${id}.work`, at, by: 'mac', text: '' }, { task: card.task })
    }
  }

  function noted(entry: NoteEntry) {
    const { id, at, call, result } = entry
    if (call && result === undefined) {
      close()
      const ask = n.e.asks.get(call.id)
      if (!ask) return
      const turn = askTurn(n, ask, number)
      asks.set(ask.id, turn)
      turns.push(turn)
    } else if (call) {
      const built = asks.get(call.id)
      if (!built || !('ask' in built.turn) || !built.turn.ask.answered) return
      built.turn.ask.answered.at = at
      built.upd = Math.max(built.upd, at)
    } else if (isEndNote(result)) {
      endNotes.add(result)
    } else if (wordsIn(entry)) {
      close()
      add({ id, at, by: 'mac', text: wordsIn(entry) })
    }
  }

  for (const entry of entries) {
    switch (entry.kind) {
      case 'user':
        said(entry)
        break
      case 'assistant': {
        if (!entry.text?.trim()) break
        const [next] = runSteps
        // The run’s steps before these words fold before them.
        if (!stretch && next && next.at <= entry.at) open(entry, next.at)
        close()
        add({ id: entry.id, at: entry.at, by: 'mac', text: entry.text })
        break
      }
      case 'wake':
        close()
        open(entry).steps.push({ text: entry.shown || lineOf(entry.text ?? ''), state: 'done' })
        break
      case 'call':
        called(entry)
        break
      case 'result':
        answered(entry)
        break
      case 'note':
        noted(entry)
    }
  }
  const [lastStep, lastEntry] = [runSteps.at(-1), entries.at(-1)]
  if (lastStep && lastEntry) {
    const into = open(lastEntry)
    into.upd = Math.max(into.upd, lastStep.at)
  }
  close()
  return { turns, endNotes }
}

function plainStep({ text, state, detail }: RunStep): Fold['steps'][number] {
  return present({ text, state: state === 'waiting' ? 'doing' : state, detail })
}

function isEndNote(result: string | undefined): result is EndNote {
  return result === 'failed' || result === 'stopped' || result === 'done'
}
