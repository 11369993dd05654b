import { API } from './api.ts'

/** The longest address of a request for pictures. */
const MAX_URL = 6_000
const SEPARATOR = '%2C'.length

export const picturesPath = (key: string, ids: string[], scale: number) =>
  `/v1/images/${key}?format=png&scale=${scale}&ids=${encodeURIComponent(ids.join(','))}`

/**
 * The ids in as few requests as addresses of that length allow: Figma counts requests for pictures
 * strictly. An id that is too long by itself gets one of its own.
 */
export function batchesOf(key: string, ids: string[], scale: number, max = MAX_URL): string[][] {
  const head = `${API}${picturesPath(key, [], scale)}`.length
  const batches: string[][] = []
  let length = 0
  for (const id of ids) {
    const cost = encodeURIComponent(id).length
    const batch = batches.at(-1)
    if (batch && length + SEPARATOR + cost <= max) {
      batch.push(id)
      length += SEPARATOR + cost
    } else {
      batches.push([id])
      length = head + cost
    }
  }
  return batches
}
