import type { ProgramTrigger } from '#packages/programs'
import { withWhen } from '#packages/workflow'

/** The program with this start in the place of its own; null has it run by hand. */
export function withTrigger(program: string, trigger: ProgramTrigger | null): string {
  const { source, every, webhook } = trigger ?? {}
  const fields = Object.entries({ source, every, webhook })
    .filter(([, value]) => value && String(value) !== '')
    .map(([name, value]) => `${name}: ${written(value)}`)
  return withWhen(program, fields.length > 0 ? `when({ ${fields.join(', ')} })` : undefined)
}

function written(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(written).join(', ')}]`
  if (typeof value !== 'string') return String(value)
  return `'${value.replace(/[\\']/g, '\\$&')}'`
}
