import { present } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import type { ThreadArgs } from '../types/thread.ts'
import type { ThreadStep } from '../types/thread-view.ts'

type AskKind = 'lab.box' | 'lab.ask' | 'lab.key'

/** What the person was asked, as its latest mark tells it. */
export type AskMark = { [Kind in AskKind]: { kind: Kind; args: ThreadArgs[Kind] } }[AskKind]

/** The step at the time of its first mark; it waits until there is an answer, or nobody to hear one. */
export function askStep(experiment: string, at: number, mark: AskMark): ThreadStep {
  const { kind, args } = mark
  const { ask } = args
  const isOpen = lab().e.asks.get(ask)?.state === 'waiting'
  if (kind === 'lab.box') {
    const { card, pressed } = args
    const waiting = isOpen && pressed === undefined
    return present<ThreadStep>({ kind: 'box', at, ask, card, waiting, pressed })
  }
  if (kind === 'lab.ask') {
    const { question, options = [], answer } = args
    const waiting = isOpen && answer === undefined
    return present<ThreadStep>({ kind: 'ask', at, ask, question, options, waiting, answer })
  }
  const { name, about, site, kept: isKept } = args
  const waiting = isOpen && isKept === undefined
  const paste = `/lab/experiments/${experiment}/keys/${name}`
  return present<ThreadStep>({
    kind: 'key',
    at,
    ask,
    name,
    about,
    site,
    waiting,
    kept: isKept,
    paste,
  })
}
