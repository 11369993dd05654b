import { lab } from '../state/lab.ts'

/** When each model ("model:<name>") and step ("function:<name>") was last called. */
function times(): Record<string, number> {
  return lab().h.state.get<Record<string, number>>('used', {})
}

export function usedAt(key: string): number | undefined {
  return times()[key]
}

export function noteUsed(key: string) {
  const { h, now } = lab()
  h.state.set('used', { ...times(), [key]: now() })
}
