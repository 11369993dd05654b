import { notBuilt } from '../not-built.ts'

export interface EngineInfo {
  version: string
  cpus: number
  memoryMb: number
}

/** What Docker or Podman prints of itself; undefined for anything else. */
export function infoOf(printed: string): EngineInfo | undefined {
  return notBuilt('infoOf', printed)
}
