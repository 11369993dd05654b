/*
 * What the engine and the desktop shell speak to every container provider in. Work fails with a
 * `TessaryError`: 400 for bad input, 409 for what can’t be done here or now, 502 for an outside
 * program or download that failed.
 */

/** A container provider of this computer. It holds nothing in memory: each call asks it anew. */
export interface ComputeDriver {
  id: ProviderId
  name: string
  /** Its machines run on this computer. */
  local: boolean
  /** Starts a program each time: keep the answer. */
  found(): Promise<DriverFound>
  /** Gets the provider into the home. */
  install?(onStep: OnStep): Promise<void>
  /** Empty where it can never run. */
  offers(): Promise<ComputeOffer[]>
  make(ask: MachineAsk, onStep: OnStep): Promise<MadeMachine>
  /**
   * Without a hand the machine’s engine makes a token that nobody knows. Throws `MachineGone`, as
   * `stop` does, when the provider no longer has the container.
   */
  start(providerId: string, hand?: Hand): Promise<void>
  stop(providerId: string): Promise<void>
  /** With its volume. One that is gone already is no failure. */
  remove(providerId: string): Promise<void>
  /** Whether it answers now; starts nothing. */
  up(): Promise<boolean>
  /** Lets the provider go when none of its machines runs; undefined when there was nothing to do. */
  idle?(options: { image: boolean }): Promise<LetGo | undefined>
  /** Undefined when the provider here is the person’s own. */
  footprint?(): Promise<{ bytes: number } | undefined>
  /** Removes the app’s own copy with all that it kept. */
  uninstall?(): Promise<{ bytes: number }>
  state(providerId: string): Promise<ContainerState>
}

export type ProviderId = 'docker' | 'apple-containers'

export type ContainerState = 'running' | 'stopped' | 'gone'

export type DriverFound =
  | {
      found: true
      version: string
      /** Which copy is used, in words. */
      how: string
      /** It is the app’s own, in the home. */
      own: boolean
    }
  | { found: false; can: 'install' | 'never'; why: string }

export interface ComputeOffer {
  id: string
  provider: ProviderId
  name: string
  sizes: ComputeSize[]
  /** The processors that its machines run on. */
  arch: string[]
  where: string
}

export interface ComputeSize {
  /** "<cpus>-<memoryMb>-<diskGb>" */
  id: string
  name: string
  cpus: number
  /** MiB, a multiple of 512. */
  memoryMb: number
  /** GiB. */
  diskGb: number
  arch: string
  note?: string
}

/** The room of this computer: logical processors, MiB, and GiB free on the home’s disk. */
export interface HostFacts {
  cpus: number
  memoryMb: number
  freeDiskGb: number
}

/** What a provider may hand out, where that is less than the computer has. */
export interface GivenRoom {
  cpus: number
  memoryMb: number
  /** Who was given that much. */
  by: string
}

export interface MachineAsk {
  name: string
  offer: string
  size: string
  image: string
  /** Anybody who may look at the container can read it: no secrets. */
  env: Record<string, string>
  hand: Hand
  /** On this computer’s loopback address. */
  port: number
  /**
   * Told the container’s name before anything of it is there: whoever is cut off meanwhile finds by it
   * what is left.
   */
  onName?(providerId: string): void
}

/** A machine’s secrets by name, one line each, which its engine reads once from a file. */
export type Hand = Record<string, string>

export interface MadeMachine {
  /** The container’s name. It begins with "tessary-". */
  providerId: string
  door: string
}

export interface LetGo {
  /** What was let go, in words. */
  said: string
  freed: number
}

/** What a long piece of work is at, in words. */
export type OnStep = (step: { line: string }) => void

/** A download that is taken only when it is this very file. */
export interface Pin {
  url: string
  /** Lower-case hexadecimal; empty while nobody has checked one, and then it isn’t fetched. */
  sha256: string
  bytes: number
  /** Its name in words. */
  what: string
}

/** 127 when it couldn’t start, 1 when a signal ended it. */
export interface RunResult {
  code: number
  stdout: string
  stderr: string
}

export interface RunOptions {
  /** Put over the clean environment. */
  env?: Record<string, string>
  /** Each line that isn’t blank, as soon as it is whole. */
  onLine?(line: string): void
  /** Milliseconds. */
  timeout?: number
}

/** Runs an outside program. It never throws. */
export type Exec = (program: string, args: string[], options?: RunOptions) => Promise<RunResult>

/** Fetches a file whole or not at all. `total` is undefined when the answer doesn’t say it. */
export type Download = (
  url: string,
  to: string,
  onBytes?: (got: number, total?: number) => void,
) => Promise<void>

/** What a driver has of the world, each with its real default. */
export interface DriverOptions {
  /** Node’s words for system and processor, and the system’s release. */
  platform?: string
  arch?: string
  release?: string
  env?: NodeJS.ProcessEnv
  /** The home that the provider’s own copy, downloads and hands lie in. */
  home?: string
  exec?: Exec
  download?: Download
  /** The computer’s room now. */
  room?(home: string): HostFacts
  now?(): number
  /** A program on the PATH. */
  find?(program: string): string | null
}

/** Apple’s signed package, and the developer team that must have signed it. */
export interface ApplePackage extends Pin {
  version: string
  team: string
}

export interface AppleOptions extends DriverOptions {
  pkg?: ApplePackage
  exists?(path: string): boolean
}
