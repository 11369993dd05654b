import type { LoadWhatsapp, Run } from '#packages/contracts'
import type { Programs } from '#packages/engine'
import type { HelperTap } from '#packages/helpers'
import type { FetchLike } from '#packages/store'

/** What a flow may put its own stand-ins for; null puts the real one back. */
export interface FlowSeams {
  whatsapp: { use(load: LoadWhatsapp | null): void; real: LoadWhatsapp }
  /** Absent where there is no Lab. */
  bench?: {
    use(bench: unknown): void
    real: unknown
    /** The files that one bench run made. */
    made(experiment: string, outcome: unknown): string[]
  }
  helpers: { helper: string; use(tap: HelperTap | null): void; bin: string | null }[]
  /** The files that an outside program made. */
  made(command: string, args: string[], output: string): string[]
}

/** The Lab’s runs, as the Lab hands them out. */
export interface FlowBench {
  file(
    experiment: string,
    file: string,
    args: string[] | undefined,
    options: BenchOptions,
  ): Promise<unknown>
  snippet(experiment: string, code: string, options: BenchOptions): Promise<unknown>
  /** The engine’s runs of a recorded day. */
  recordedRuns?(): Run[]
}

export interface BenchOptions {
  by?: unknown
  onLine?(line: string, isError: boolean): void
}

/** Programs that can tell what they would be asked for a call. */
export interface AskingPrograms extends Programs {
  asks?(command: string, args: string[]): string[]
}

/** A hand-written world: what a plays module’s `world({ home })` answers. */
export interface PlayedWorld {
  fetch?: FetchLike
  programs?: Partial<Programs>
  bench?: FlowBench
  /** By the helper’s id. */
  helperBin?: Record<string, string>
  whatsapp?: LoadWhatsapp
}

/** The accounts that programs may reach under a flow. */
export interface AllowedAccounts {
  /** An address. */
  gog?: string
  /** A login. */
  gh?: string
}
