import type { AppRecord, Engine, EngineOptions, FlowMode } from '#packages/engine'
import type { HelperTap } from '#packages/helpers'

/*
 * What the start calls and that isn’t built yet, with its final types. Each goes as soon as the
 * real one is there.
 */

type NotHereYet<Service> = Service

/** The code that connects accounts. */
export const connectCode: NotHereYet<{
  /** Its own app, which mounts between the apps and the connectors. */
  servicesApp: AppRecord
  /** Made once for each engine; it fills `hooks.connections`. */
  services(e: Engine): { connected(): string[] }
  /** A service’s display name. */
  nameOf(service: string): string | undefined
  /** Takes a flow’s stand-ins for one engine, before `services`. */
  swap(e: Engine, seams: Flow['connect']): void
}> = {
  servicesApp: { id: 'services', functions: [] },
  services: () => ({ connected: () => [] }),
  nameOf: () => undefined,
  swap: () => {},
}

/** A recording, its replay, or a watched real run. */
export interface Flow {
  setting: { mode: FlowMode; dir: string; name: string }
  /** Laid over the engine’s options. */
  engine: EngineOptions
  /** The connect code’s seams. */
  connect: Record<string, unknown>
  made?(e: Engine): unknown
  /** Ends the flow and writes its report, at once. */
  stop(): unknown
}

/** What a flow may put its own stand-ins for; null puts the real one back. */
export interface FlowSeams {
  whatsapp: { use(library: unknown): void; real: unknown }
  bench: {
    use(bench: unknown): void
    real: unknown
    /** The files that one bench run made. */
    made(experiment: string, outcome: unknown): string[]
  }
  helpers: { helper: string; use(tap: HelperTap | null): void; bin: string | null }[]
  /** The files that an outside program made. */
  made(command: string, args: string[], output: string): string[]
}

export interface FlowParts {
  flowFromEnv(seams: FlowSeams): Promise<Flow | undefined>
  lab: {
    options(): Record<string, unknown>
    useLab(options: Record<string, unknown>): void
    useBenchRuns(bench: unknown): void
    realBench: unknown
    pileFor(experiment: string): string
    recordPath(pile: string, n: number): string
    outPath(pile: string, n: number): string
  }
  /** The real WhatsApp Web client library. */
  whatsapp: unknown
}

export const flowParts: NotHereYet<FlowParts> = {
  async flowFromEnv() {
    throw new Error('TESSARY_FLOW is set, but flows aren’t here yet')
  },
  lab: {
    options: () => ({}),
    useLab: () => {},
    useBenchRuns: () => {},
    realBench: undefined,
    pileFor: () => '',
    recordPath: () => '',
    outPath: () => '',
  },
  whatsapp: undefined,
}
