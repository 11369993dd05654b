import { type LoadWhatsapp, loadWhatsapp, type Seams } from '#connectors/src'
import type { Engine, EngineOptions, FlowMode } from '#packages/engine'
import type { HelperTap } from '#packages/helpers'

/*
 * What the start calls and that isn’t built yet, with its final types. Each goes as soon as the
 * real one is there.
 */

type NotHereYet<Service> = Service

/** A recording, its replay, or a watched real run. */
export interface Flow {
  setting: { mode: FlowMode; dir: string; name: string }
  /** Laid over the engine’s options. */
  engine: EngineOptions
  /** The connect code’s seams. */
  connect: Seams
  made?(e: Engine): unknown
  /** Ends the flow and writes its report, at once. */
  stop(): unknown
}

/** What a flow may put its own stand-ins for; null puts the real one back. */
export interface FlowSeams {
  whatsapp: { use(load: LoadWhatsapp | null): void; real: LoadWhatsapp }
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
  /** Loads the real WhatsApp library. */
  whatsapp: LoadWhatsapp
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
  whatsapp: loadWhatsapp,
}
