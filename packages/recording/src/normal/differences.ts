import type { Difference } from '../types/index.ts'
import { canonical, isPlain } from './canonical.ts'

/** A longer text is told by the part around its first difference. */
const LONG_TEXT = 120
const BEFORE = 40
const WINDOW = 160

/** None when both are the same. */
export function differences(recorded: unknown, now: unknown): Difference[] {
  return differencesAt('', recorded, now)
}

function differencesAt(path: string, recorded: unknown, now: unknown): Difference[] {
  if (Array.isArray(recorded) && Array.isArray(now)) {
    const length = Math.max(recorded.length, now.length)
    return Array.from({ length }, (_, at) =>
      differencesAt(`${path}[${at}]`, recorded[at], now[at]),
    ).flat()
  }
  if (isRecord(recorded) && isRecord(now)) {
    const names = [...new Set([...Object.keys(recorded), ...Object.keys(now)])].sort()
    return names.flatMap((name) =>
      differencesAt(path ? `${path}.${name}` : name, recorded[name], now[name]),
    )
  }
  if (canonical(recorded) === canonical(now) && (recorded === undefined) === (now === undefined)) {
    return []
  }
  const place = path || '(the whole request)'
  if (typeof recorded === 'string' && typeof now === 'string') {
    if (Math.max(recorded.length, now.length) > LONG_TEXT) {
      const at = firstDifference(recorded, now)
      return [
        {
          path: `${place} (from character ${at})`,
          recorded: windowAt(recorded, at),
          now: windowAt(now, at),
        },
      ]
    }
  }
  return [{ path: place, recorded, now }]
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return isPlain(value) && !Array.isArray(value)
}

function firstDifference(recorded: string, now: string): number {
  let at = 0
  while (at < recorded.length && recorded[at] === now[at]) at++
  return at
}

function windowAt(text: string, at: number): string {
  const start = Math.max(0, at - BEFORE)
  const end = start + WINDOW
  return `${start > 0 ? '…' : ''}${text.slice(start, end)}${end < text.length ? '…' : ''}`
}
