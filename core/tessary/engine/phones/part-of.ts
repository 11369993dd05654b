import { isRecord } from '#packages/contracts'
import type { FeatureState } from '../types/feature-state.ts'
import { uploadsOf } from './uploads.ts'

/** Which part of an upload came, as far as it can be told. */
export interface PartTold {
  part?: number
  of?: number
  last: boolean
}

/** To be asked before the part is taken. All parts but the last are as long as the first. */
export function partOf(n: FeatureState, body: unknown): PartTold {
  if (!isRecord(body)) return { last: false }
  const under = typeof body.upload === 'string' ? uploadsOf(n).get(body.upload) : undefined
  if (body.upload !== undefined && !under) return { last: false }
  const size = under?.size ?? Number(body.size)
  const length = under?.parts[0]?.length ?? base64Length(body.data)
  if (!(size > 0 && length > 0)) return { last: false }
  const part = (under?.parts.length ?? 0) + 1
  const of = Math.max(1, Math.ceil(size / length))
  return { part, of, last: part >= of }
}

function base64Length(data: unknown): number {
  return typeof data === 'string' ? Buffer.byteLength(data, 'base64') : 0
}
