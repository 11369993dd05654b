import { rm } from 'node:fs/promises'
import { steering } from '#packages/agent'
import { type By, badInput, inTurn, problemOf, TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import type { Worker } from '#packages/models'
import { changed } from '../bound.ts'
import { mineOf } from '../mine/mine.ts'
import { sessionOf } from '../mine/session-of.ts'
import type { Making } from '../types/making.ts'
import type { MineRow } from '../types/mine.ts'
import { takeRead } from './follow-reads.ts'
import { idWords } from './id-words.ts'
import { keepCutOff } from './keep-words.ts'
import { idNow, type LiveTurn, liveTurns } from './live-turns.ts'
import { lookNow } from './look-now.ts'
import { makingHelpers } from './making-helpers.ts'
import { changedThread } from './milestones.ts'
import { makingPicks } from './picks.ts'
import { changeRecord, recordIn } from './record.ts'
import { picturePath, threadOf } from './thread.ts'
import { workTurn } from './work-turn.ts'
import { byOfWorker, MAKE, ROLE } from './worker.ts'

const LINE_LETTERS = 80

/** Makes the person’s extensions in the engine in hand, one turn at a time in each. */
export const makingOf = perEngine((e): Making => {
  const { runs, sessions, store } = e
  const mine = mineOf()
  const turns = liveTurns()
  const working = new Set<Promise<void>>()
  const closing = new AbortController()

  const stopHearing = mine.onRead((row, declared) => {
    const turn = turns.get(row.path)
    if (turn) void logged(turn, 'a read wasn’t taken in', takeRead(turn, declared))
  })
  function close() {
    closing.abort()
    stopHearing()
    makingHelpers().stopNow()
  }
  e.onClose(close)

  async function logged(turn: LiveTurn, what: string, work: Promise<void>) {
    try {
      await work
    } catch (error) {
      if (!closing.signal.aborted) e.log(`${turn.id}: ${what}: ${problemOf(error).line}`)
    }
  }

  const settle = (by?: By) => e.models.who.settle(ROLE, by)

  async function start(spoken: string, by?: By) {
    const words = wordsIn(spoken)
    // Refused before anything is made.
    await settle(by)
    const { id, path } = await mine.make(idWords(words), words)
    try {
      return await say(id, words, by)
    } catch (error) {
      await mine.remove(id).catch(() => {})
      // Else the next start would take it for an extension that somebody made.
      await rm(path, { recursive: true, force: true })
      throw error
    }
  }

  async function say(id: string, spoken: string, by?: By) {
    const words = wordsIn(spoken)
    const { path } = madeRow(id)
    const steered = steer(path, words)
    if (steered) return steered

    const wish = by?.helper || by?.model || by?.effort ? by : recordIn(path).by
    const worker = await settle(wish)
    // Meanwhile it may have been removed, or another turn have begun.
    const row = mine.at(path) ?? mine.row(id)
    return steer(path, words) ?? begin(row, words, { worker, effort: wish?.effort })
  }

  /** Hands the words to the turn that runs there; undefined when none does. */
  function steer(path: string, words: string) {
    const turn = turns.get(path)
    if (!turn) return undefined
    if (!turn.steering.steer(words)) {
      throw new TessaryError('It is finishing the last thing you said.', {
        fix: 'Say it again once it has finished.',
        status: 409,
      })
    }
    changedThread(turn)
    return { id: idNow(turn), steered: true as const }
  }

  function begin(
    { id, path }: MineRow,
    words: string,
    { worker, effort }: { worker: Worker; effort: By['effort'] },
  ) {
    keepCutOff(path)
    const at = store.now()
    const n = sessions.exchanges(sessionOf(path)) + 1
    changeRecord(path, (record) => {
      record.by = byOfWorker(worker, effort)
      record.opening = { n, words, at }
    })
    const turn: LiveTurn = {
      folder: path,
      id,
      n,
      run: runs.start(runOf(mine.get(id).name, id, words, worker)).id,
      at,
      steering: steering(),
      reads: inTurn(),
    }
    turns.set(path, turn)
    changedThread(turn)

    const by = { worker, signal: closing.signal }
    const work = logged(turn, 'the making turn failed', workTurn(turn, words, by))
    working.add(work)
    void work.finally(() => working.delete(work))
    return { id }
  }

  return {
    start,
    say,
    async stop(id) {
      const turn = turns.get(mine.row(id).path)
      if (!turn) throw new TessaryError('Nothing is being made in it now.', { status: 409 })
      // It ends whoever works under it.
      runs.stop(turn.run)
      changedThread(turn)
      return true
    },
    thread: (id) => threadOf(mine.row(id)),
    picks: makingPicks,
    async look(id) {
      const row = mine.row(id)
      if (row.kind === 'hand') {
        throw badInput(
          `${row.name} is written by hand in ${row.path}: its pictures would be written there.`,
          'Test it shows its screen.',
        )
      }
      const result = await lookNow(id)
      const ownId = idNow({ folder: row.path, id: row.id })
      changed('mine', ownId)
      if (result.file === undefined) return { line: result.line }
      const { n, errors } = result
      return { n, picture: picturePath(ownId, n), errors }
    },
    making: (id) => turns.has(mine.row(id).path),
    async idle() {
      while (working.size > 0) await Promise.all(working)
    },
    close,
  }

  function madeRow(id: string) {
    const row = mine.row(id)
    if (row.kind === 'made') return row
    throw badInput(
      `${row.name} is written by hand in ${row.path}.`,
      'Keep writing it there: a save reloads it.',
    )
  }
})

function wordsIn(spoken: string) {
  const words = spoken.trim()
  if (!words) throw badInput('Say what it should do.')
  return words
}

function runOf(name: string, id: string, words: string, worker: Worker) {
  const { kind, provider, model, logo } = worker
  const [line = ''] = words.split('\n', 1)
  const isHelper = kind === 'helper'
  return {
    app: 'apps',
    function: MAKE,
    origin: 'button',
    what: `Making ${name || 'an extension'}: ${line.slice(0, LINE_LETTERS)}`,
    input: { id, words },
    provider,
    model: { id: isHelper ? worker.id : model, name: worker.name, logo },
    ...(isHelper && { plan: true }),
  } as const
}
