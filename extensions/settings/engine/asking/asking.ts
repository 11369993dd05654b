import { isRecord } from '#packages/contracts'
import { changed, settings } from '../bound.ts'
import type { AskedKind, AskingPage } from '../types.ts'

const KINDS: AskedKind[] = ['send', 'post', 'delete', 'outside', 'spend']

export function asking(): AskingPage {
  const { line } = settings().e.models.ledger.limits()
  return { ...askingKept(), askAbove: line, allowed: [] }
}

/** Passes over what can’t be used. */
export function setAsking(body: Record<string, unknown>): void {
  const mode = body.mode === 'do' || body.mode === 'show' ? body.mode : undefined
  const ask = kindsIn(body.ask)
  if (!mode && Object.keys(ask).length === 0) return
  const before = askingKept()
  settings().kept.set('asking', { mode: mode ?? before.mode, ask: { ...before.ask, ...ask } })
  changed('asking')
}

function askingKept(): Pick<AskingPage, 'mode' | 'ask'> {
  const asking = settings().kept.get<unknown>('asking', {})
  const { mode, ask } = isRecord(asking) ? asking : {}
  const all = { send: true, post: true, delete: true, outside: true, spend: true }
  return { mode: mode === 'show' ? 'show' : 'do', ask: { ...all, ...kindsIn(ask) } }
}

function kindsIn(ask: unknown): Partial<AskingPage['ask']> {
  if (!isRecord(ask)) return {}
  return Object.fromEntries(
    KINDS.filter((kind) => typeof ask[kind] === 'boolean').map((kind) => [kind, ask[kind]]),
  )
}
