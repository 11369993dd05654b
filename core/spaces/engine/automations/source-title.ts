import type { SourceHead } from '#packages/spaces'
import { spaces } from '../bound.ts'
import { partsOf } from './source-kinds.ts'

/** The space’s own source that a trigger’s source names, if it has it. */
export function ownSource(space: string, source: string): SourceHead | undefined {
  const { kind, address } = partsOf(source)
  return spaces()
    .core.sources.list(space)
    .find((own) => own.kind === kind && own.ref === address)
}

/** A trigger’s source as people know it. */
export function sourceTitle(space: string, source: string): string {
  if (source === 'files') return spaceName(space)
  return ownSource(space, source)?.title || partsOf(source).address
}

export function spaceName(space: string): string {
  return spaces().files.spaces.get(space)?.name ?? 'the space'
}
