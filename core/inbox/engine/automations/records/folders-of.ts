import type { Named } from '#packages/contracts'
import { PROGRAM } from '#packages/programs'
import type { InboxItem } from '../../types.ts'
import { gate } from './gate.ts'
import { recordsOf } from './records.ts'

/** The automations that fold into a label: those that folded these messages, or name it. */
export function foldersOf(label: string, messages: InboxItem[]): Named[] {
  const folders = new Set(messages.map(({ fold }) => fold?.by))
  const names = ["'", '"', '`'].map((mark) => `${mark}${label}${mark}`)
  return recordsOf()
    .filter((record) => {
      if (folders.has(record.id)) return true
      const program = gate().look(record).files[PROGRAM] ?? ''
      return names.some((name) => program.includes(name))
    })
    .map(({ id, title }) => ({ id, name: title }))
}
