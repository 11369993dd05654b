import { badInput, isRecord, present, TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { LibraryItem, Segment } from '../types/item.ts'
import type { Adjustments, EditRequest } from '../types/tool.ts'
import { adjustFilter, cleanAdjust } from './adjust.ts'
import { modeIn, steadyingIn, turnIn } from './options-in.ts'

/** Seconds: a part that is shorter isn’t kept, and an end that is nearer to the video’s is its end. */
const SHORTEST = 0.05

/** The same for the editor: its fields are those of an `EditRequest`, unchecked. */
export function editRequest(
  item: LibraryItem,
  asked: Partial<Record<keyof EditRequest, unknown>>,
): EditRequest {
  const { kind, seconds, state } = item
  if (kind !== 'video' || !seconds) {
    throw badInput('Only videos that have been read in can be edited.')
  }
  if (state === 'trash') {
    throw new TessaryError(`Restore it from ${platformWords().trash} first.`, { status: 409 })
  }
  const segments = Array.isArray(asked.segments)
    ? partsIn(asked.segments, seconds)
    : [{ start: 0, end: seconds }]
  if (segments.length === 0) throw badInput('Nothing is left to keep.')

  const request: EditRequest = present({
    segments,
    rotate: turnIn(asked.rotate),
    flip: asked.flip === true,
    mute: asked.mute === true,
    stabilize: steadyingIn(asked.stabilize) ?? 'off',
    stabilizeZoom: asked.stabilizeZoom !== false,
    mode: modeIn(asked.mode),
    adjust: changing(cleanAdjust(asked.adjust)),
  })
  if (changesNothing(request, seconds)) throw badInput('Nothing to change.')
  return request
}

function partsIn(asked: unknown[], seconds: number): Segment[] {
  // Some videos are one frame.
  const shortest = Math.min(SHORTEST, seconds)
  return asked
    .flatMap((part) => {
      const { start, end } = isRecord(part) ? part : {}
      if (!Number.isFinite(start) || !Number.isFinite(end)) return []
      return { start: Math.max(0, Number(start)), end: Math.min(seconds, Number(end)) }
    })
    .filter(({ start, end }) => end - start >= shortest)
    .sort((one, other) => one.start - other.start)
}

function changing(adjust: Adjustments): Adjustments | undefined {
  return adjustFilter(adjust) === 'null' ? undefined : adjust
}

function changesNothing(request: EditRequest, seconds: number): boolean {
  const { segments, rotate, flip, mute, stabilize, adjust } = request
  const [{ start, end } = { start: 0, end: 0 }, ...others] = segments
  const isWhole = others.length === 0 && start < SHORTEST && end > seconds - SHORTEST
  return isWhole && !rotate && !flip && !mute && stabilize === 'off' && !adjust
}
