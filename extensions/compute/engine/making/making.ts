import { present, problemOf } from '#packages/contracts'
import { keepAwake } from '../machines/keep-awake.ts'
import { settle } from '../providers/settle.ts'
import { changed, compute } from '../state/compute.ts'
import { driverHere } from '../state/driver-of.ts'
import type { MakingStep } from '../types/making.ts'

const STEPS: MakingStep[] = ['make', 'start', 'join', 'done']

/** Brings a making further, with the last words of its progress. One that failed or is gone stays. */
export function moveMaking(id: string, to: MakingStep, line?: string): void {
  const { making } = compute()
  const record = making.get(id)
  if (!record || record.failed) return
  const isBack = record.at !== 'done' && STEPS.indexOf(to) < STEPS.indexOf(record.at)
  const at = isBack ? record.at : to
  making.set(id, present({ at, line, ask: at === 'join' ? record.ask : undefined }))
  changed('machine', id)
}

/** A machine couldn’t be made, or didn’t come in. Its row stays for the person to read and remove. */
export function failMaking(id: string, error: unknown): void {
  const { e, machines, making, closed } = compute()
  const row = machines.get(id)
  const record = making.get(id)
  if (closed.aborted || !row || !record) return

  const { line, detail } = problemOf(error)
  const step = record.at === 'done' ? 'make' : record.at
  making.set(id, present({ at: record.at, line: record.line, failed: { step, said: line } }))
  e.log(`compute: ${row.name} failed at ${step}: ${line}`, detail)
  try {
    // One that the person stopped stays so.
    if (row.state !== 'stopped') machines.put({ ...row, state: 'failed' })
  } finally {
    // Told also when the disk is full: it may have failed by that.
    keepAwake()
    changed('machine', id)
    const driver = driverHere(row.provider)
    if (driver) settle(driver)
  }
}
