import type { ProgramTrigger } from '#packages/programs'

/** The `when()` at the head of a program, after comments; a value in it may hold anything but "})". */
const WHEN =
  /^((?:\s|\/\/[^\n]*(?:\n|$))*)(const\s+[\w$]+\s*=\s*)?when\s*\(\s*\{[\s\S]*?\}\s*\)\s*;?[ \t]*\n?/

/** The program with this start in the place of its own; null takes it out. */
export function withTrigger(program: string, trigger: ProgramTrigger | null): string {
  const line = whenLine(trigger)
  const match = WHEN.exec(program)
  if (!match) return line ? `${line}\n${program}` : program
  const [whole, comments = '', name = ''] = match
  // Put together by position: an address may hold what a replacement would read as its own.
  return `${comments}${line ? `${name}${line}\n` : ''}${program.slice(whole.length)}`
}

function whenLine(trigger: ProgramTrigger | null): string {
  const { source, every, webhook } = trigger ?? {}
  const fields = Object.entries({ source, every, webhook })
    .filter(([, value]) => value && String(value) !== '')
    .map(([name, value]) => `${name}: ${written(value)}`)
  return fields.length > 0 ? `when({ ${fields.join(', ')} });` : ''
}

function written(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(written).join(', ')}]`
  if (typeof value !== 'string') return String(value)
  return `'${value.replace(/[\\']/g, '\\$&')}'`
}
