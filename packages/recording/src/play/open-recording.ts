import { readCalls, readFlow } from '../folder/flow-files.ts'
import { verify } from '../folder/seal.ts'
import type { FlowHead, RecordedCall } from '../types/index.ts'

/** Throws when the folder isn’t as it was sealed. */
export function openRecording(
  dir: string,
  unsealed = false,
): { head: FlowHead; calls: RecordedCall[] } {
  const { ok, changed, added, missing } = unsealed
    ? { ok: true, changed: [], added: [], missing: [] }
    : verify(dir)
  if (!ok) {
    const places = [
      ...changed.map((file) => `${file} changed`),
      ...added.map((file) => `${file} added`),
      ...missing.map((file) => `${file} missing`),
    ]
    throw new Error(`This recording doesn’t match its seal: ${places.join(', ')}`)
  }
  const head = readFlow(dir)
  return { head, calls: [...readCalls(dir), ...(head.lost ?? [])].sort((a, b) => a.n - b.n) }
}
