import { count, present } from '#packages/contracts'
import { apps, changed } from '../bound.ts'
import { wordsOf } from '../changes/words-of.ts'
import type { LookPicture } from '../types/look.ts'
import type { Milestone } from '../types/making.ts'
import type { Piece } from '../types/seen.ts'
import { idNow, type LiveTurn } from './live-turns.ts'
import { changeRecord } from './record.ts'

const MOST_WHY = 140

/** Keeps that something couldn’t be made. */
export function keepFailure(turn: LiveTurn, piece: Piece, why = '') {
  const { kind, name } = piece
  keep(turn, (at, { length }) => ({
    key: `${at}-${turn.n}-f${length}`,
    did: 'failed',
    kind,
    name,
    words: wordsOf('failed', piece),
    why: why.slice(0, MOST_WHY) || undefined,
  }))
}

/** Keeps the turn’s picture of the screen. */
export function keepLook(turn: LiveTurn, { n: shot, errors }: LookPicture) {
  const look = { kind: 'look', name: 'the screen' } as const
  keep(turn, (at) => ({
    key: `${at}-${turn.n}-look`,
    did: 'made',
    ...look,
    words: wordsOf('made', look),
    why: errors.length > 0 ? `${count(errors.length, 'error')} in its console` : undefined,
    shot,
  }))
}

/** Tells the window that a turn’s thread changed. */
export function changedThread(turn: LiveTurn) {
  changed('thread', idNow(turn))
}

function keep(
  turn: LiveTurn,
  make: (at: number, before: Milestone[]) => Omit<Milestone, 'at' | 'n'>,
) {
  const at = apps().e.store.now()
  changeRecord(turn.folder, ({ milestones }) => {
    milestones.push(present({ ...make(at, milestones), at, n: turn.n }))
  })
  changedThread(turn)
}
