import type { TargetId } from '#packages/parts/src/design/devices.ts'

/** Lays a design’s folder out, and brings the generated files of one that is there up to date. */
export function scaffold(_dir: string, _name: string, _target: TargetId = 'desktop'): void {
  throw new Error('not here yet')
}

/** Teaches an older `src/base.css` to mirror icons; answers whether it wrote. */
export function ensureBase(_dir: string): boolean {
  throw new Error('not here yet')
}
