import type { FileDiff } from '#packages/diffs'
import type { UserEntry } from '#packages/sessions'
import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession, NoteTone, ThreadEntry } from '../types.ts'

interface Attached {
  files?: string[]
  images?: string[]
}

/** Writes a session’s thread. `n` is the turn, which entries carry as their exchange. */
export const write = {
  open(_session: CodeSession, _more: { parent?: string; helperSession?: string } = {}): void {
    notHereYet('write.open')
  },
  system(_session: CodeSession, _text: string): void {
    notHereYet('write.system')
  },
  /** With `steer` the words wait to be read. */
  user(
    _session: CodeSession,
    _n: number,
    _text: string,
    _attached: Attached,
    _more: { steer?: boolean } = {},
  ): UserEntry {
    return notHereYet('write.user')
  },
  call(_session: CodeSession, _n: number, _call: string, _tool: string, _target: string): void {
    notHereYet('write.call')
  },
  result(
    _session: CodeSession,
    _n: number,
    _step: { call: string; tool: string; state: 'done' | 'failed'; output?: string },
    _more: { diff?: FileDiff[]; exit?: number } = {},
  ): void {
    notHereYet('write.result')
  },
  said(_session: CodeSession, _n: number, _text: string, _model: string): void {
    notHereYet('write.said')
  },
  note(_session: CodeSession, _n: number, _text: string, _tone: NoteTone): void {
    notHereYet('write.note')
  },
  ask(
    _session: CodeSession,
    _n: number,
    _ask: { id: string; tool: string; title: string; step?: string },
  ): void {
    notHereYet('write.ask')
  },
  answered(
    _session: CodeSession,
    _n: number,
    _answer: { id: string; tool: string; value: string; line: string },
  ): void {
    notHereYet('write.answered')
  },
  /** Records the helper’s own session id. */
  helperSession(_session: CodeSession, _id: string): void {
    notHereYet('write.helperSession')
  },
}

/** The thread, as it grows. */
export function entriesOf(_session: string): readonly ThreadEntry[] {
  return notHereYet('entriesOf')
}
