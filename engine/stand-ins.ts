import { type LoadWhatsapp, loadWhatsapp } from '#connectors/src'
import { type Flow, type FlowSeams, flowFromEnv } from '#packages/recording'

/*
 * What the start calls and that isn’t built yet, with its final types. Each goes as soon as the
 * real one is there.
 */

type NotHereYet<Service> = Service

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
  flowFromEnv,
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
