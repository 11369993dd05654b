import { isRecord, parseJson } from '#packages/contracts'

export interface EngineInfo {
  version: string
  cpus: number
  memoryMb: number
}

/** What Docker or Podman prints of itself; undefined for anything else. */
export function infoOf(printed: string): EngineInfo | undefined {
  const info = parseJson(printed)
  if (!isRecord(info)) return undefined
  if (info.ServerVersion) return engineInfo(info.ServerVersion, info.NCPU, info.MemTotal)
  const { host, version } = info
  if (!isRecord(host) || !isRecord(version)) return undefined
  return engineInfo(version.Version, host.cpus, host.memTotal)
}

function engineInfo(version: unknown, cpus: unknown, memoryBytes: unknown): EngineInfo {
  return {
    version: String(version ?? ''),
    cpus: numberOf(cpus),
    memoryMb: Math.floor(numberOf(memoryBytes) / 2 ** 20),
  }
}

function numberOf(value: unknown) {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0
}
