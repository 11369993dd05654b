import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { PictureMark, ScreenRow } from '../types/rows.ts'

/** The row’s picture for a target; `first` tells that it is the design’s first. */
export function shotOf(
  row: ScreenRow,
  target?: TargetId,
  first = target === undefined,
): PictureMark | undefined {
  return (target && row.shots?.[target]) ?? (first ? row.shot : undefined)
}

/** Why the screen didn’t draw on a target. */
export function errorOf(
  row: ScreenRow,
  target?: TargetId,
  first = target === undefined,
): string | undefined {
  return (target && row.drawErrors?.[target]) ?? (first ? row.drawError : undefined)
}

/** The key of the row’s picture while `src` is what it was taken from, else "". */
export function pictureRev(
  row: ScreenRow,
  src: string,
  target?: TargetId,
  first?: boolean,
): string {
  const shot = shotOf(row, target, first)
  return shot?.src === src ? shot.rev : ''
}

/** Why the screen doesn’t draw, while the sources are those that it was tried with. */
export function drawErrorOf(
  row: ScreenRow,
  src: string,
  target?: TargetId,
  first?: boolean,
): string | undefined {
  return shotOf(row, target, first)?.src === src ? errorOf(row, target, first) : undefined
}
